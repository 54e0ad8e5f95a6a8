// Reads "1.250,00" as 1250: of two different marks in a number, the last is the decimal sign.
import type { InputEvent } from 'react';
import { writeValue } from './scanner';

/** The number in the form that `Number` reads. */
export function plainNumber(text: string): string {
  const isComma = text.lastIndexOf(',') > text.lastIndexOf('.');
  return isComma ? text.replaceAll('.', '').replace(',', '.') : text.replaceAll(',', '');
}

/** The value of a number field whose decimal sign was typed. It can't hold "1250." */
const wholeParts = new WeakMap<HTMLInputElement, string>();

/** For a number field, which takes the first mark of "1.250," for the decimal sign. */
export function readDecimalSign(event: InputEvent<HTMLInputElement>): void {
  const { currentTarget: field, data } = event;
  const { value } = field;
  if (/[.,].*[.,]/.test(data)) writeValue(field, plainNumber(data));
  else if (/^[.,]$/.test(data) && /\.\d{3}$/.test(value)) {
    const whole = value.replace('.', '');
    writeValue(field, whole);
    wholeParts.set(field, whole);
  } else if (/^\d$/.test(data) && wholeParts.get(field) === value) {
    writeValue(field, `${value}.${data}`);
  } else return;
  event.preventDefault();
}
