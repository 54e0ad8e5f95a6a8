// Reads "12,50" as 12.5 and "1.250,00" as 1250 in every language. Only "1,250" depends on it.
import { LOCALE } from '@shared/locale';
import type { InputEvent } from 'react';
import { writeValue } from './scanner';

const DECIMAL_SIGN = (1.5).toLocaleString(LOCALE).charAt(1);

/** "1,250" and "12,50,000", but not "0,125". */
const GROUPED = /^-?[1-9]\d*(,\d{2,3})*,\d{3}$/;

const isGrouped = (text: string): boolean => DECIMAL_SIGN !== ',' && GROUPED.test(text);

/** The number in the form that `Number` reads. Of two different marks, the last is the decimal sign. */
export function plainNumber(text: string): string {
  const isComma = text.lastIndexOf(',') > text.lastIndexOf('.') && !isGrouped(text);
  return isComma ? text.replaceAll('.', '').replace(',', '.') : text.replaceAll(',', '');
}

/** The value of a number field at the time a comma was typed, in place of which it got a decimal sign. */
const wholeParts = new WeakMap<HTMLInputElement, string>();

/** For a number field, which ignores the other language's decimal sign, and any second mark. */
export function readDecimalSign(event: InputEvent<HTMLInputElement>): void {
  const { currentTarget: field, data } = event;
  // What is selected will be replaced.
  const value = getSelection()?.toString() ? '' : field.value;
  const whole = wholeParts.get(field);
  const [, decimals] = value.split('.');
  const hasComma = decimals !== undefined && value === `${whole}.${decimals}`;
  if (/[.,]./.test(data)) {
    writeValue(field, plainNumber(data));
  } else if (/^[.,]$/.test(data)) {
    const hasGroups = decimals?.length === 3 || (hasComma && data === ',');
    const digits = hasGroups ? value.replace('.', '') : value;
    if (hasGroups) writeValue(field, digits);
    if (data === ',' && (!hasGroups || hasComma)) wholeParts.set(field, digits);
    else wholeParts.delete(field);
    document.execCommand('insertText', false, DECIMAL_SIGN);
  } else if (/^\d$/.test(data) && hasComma && isGrouped(`${whole},${decimals}${data}`)) {
    writeValue(field, value.replace('.', '') + data);
  } else return;
  event.preventDefault();
}
