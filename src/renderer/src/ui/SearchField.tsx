// The search box of a list, with a button to clear it.
import { useRef } from 'react';
import { IconButton } from './Button';
import { cx } from './cx';
import { Input, type InputProps } from './fields';

export interface SearchFieldProps extends Omit<InputProps, 'value' | 'onChange' | 'ref'> {
  value: string;
  onChange: (text: string) => void;
  /** Also the field's accessible name. */
  placeholder: string;
}

/** In a toolbar it takes the width that the other controls leave. */
export function SearchField({ value, onChange, className, ...rest }: SearchFieldProps) {
  const input = useRef<HTMLInputElement>(null);
  const clear = () => {
    onChange('');
    input.current?.focus();
  };
  return (
    <Input
      ref={input}
      type="search"
      icon="search"
      aria-label={rest.placeholder}
      autoComplete="off"
      enterKeyHint="search"
      {...rest}
      value={value}
      onChange={({ target }) => onChange(target.value)}
      className={cx('[[data-toolbar]>&]:flex-[1_1_16rem] [&_input]:text-ellipsis', className)}
      suffix={
        value && (
          <IconButton
            icon="x"
            size="sm"
            variant="plain"
            label="Clear search"
            className="-mr-2"
            onClick={clear}
          />
        )
      }
    />
  );
}
