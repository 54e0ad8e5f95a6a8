// A form that never submits to the browser, which would reload the window and end its session.
import type { ComponentProps } from 'react';

export function Form({ onSubmit, ...props }: ComponentProps<'form'>) {
  return (
    <form
      {...props}
      onSubmit={(event) => {
        event.preventDefault();
        onSubmit?.(event);
      }}
    />
  );
}
