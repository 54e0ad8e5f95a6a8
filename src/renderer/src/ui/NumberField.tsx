// A number field for a value that is held as a number instead of text.
import { useState } from 'react';
import { Input, type InputProps } from './fields';

export interface NumberFieldProps extends Omit<InputProps, 'value' | 'onChange' | 'type'> {
  /** 0 shows as an empty field. */
  value: number | undefined;
  onChange: (value: number) => void;
}

export function NumberField({ value = 0, onChange, ...rest }: NumberFieldProps) {
  // Keeps what was typed, or "0.0" would be cleared on the way to "0.05".
  const [text, setText] = useState('');
  return (
    <Input
      type="number"
      inputMode="decimal"
      min={0}
      {...rest}
      value={Number(text) === value ? text : value || ''}
      onChange={({ target }) => {
        setText(target.value);
        onChange(Number(target.value));
      }}
    />
  );
}
