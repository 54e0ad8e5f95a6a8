// A drop-down that can turn into a text box for adding a choice.
import { useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useAddition } from '../../../state';
import { Button, cx, Form, Input, type InputProps, Select, type SelectProps } from '../../../ui';

interface CreatableSelectProps {
  label: string;
  options: SelectProps['options'];
  value: string;
  onChange: (value: string) => void;
  note?: string;
  /** The last option, which opens the text box. */
  createOption: { value: string; label: string };
  /** Its label is also the text of the link that opens it. */
  textBox: Pick<InputProps, 'label' | 'hint' | 'placeholder' | 'maxLength' | 'icon'>;
  /** Returns whether the choice was added, which closes the text box. */
  onCreate: (name: string) => boolean | Promise<boolean>;
  busy?: boolean;
}

export function CreatableSelect(props: CreatableSelectProps) {
  const { label, options, value, onChange, note, createOption, textBox, onCreate, busy } = props;
  /** Null while the drop-down shows. */
  const [text, setText] = useState<string | null>(null);
  const select = useRef<HTMLSelectElement>(null);

  function close() {
    flushSync(() => setText(null));
    select.current?.focus();
  }
  const name = text?.trim() ?? '';
  /** Also awaited by the editor's "Save", which may be pressed right after "Add". */
  const adding = useRef<Promise<boolean>>(null);
  async function create(): Promise<boolean> {
    adding.current ??= Promise.resolve(onCreate(name));
    const isCreated = await adding.current;
    adding.current = null;
    if (isCreated) close();
    return isCreated;
  }
  useAddition({ text: name, add: create });

  if (text === null) {
    return (
      <div className={cx('flex flex-col gap-1.5', !note && '-mb-4')}>
        <Select
          ref={select}
          label={label}
          options={[...options, createOption]}
          value={value}
          onChange={({ target }) =>
            target.value === createOption.value ? setText('') : onChange(target.value)
          }
        />
        <div className="flex items-start justify-between gap-4 text-xs leading-snug">
          <p className="text-muted">{note}</p>
          <button
            type="button"
            onClick={() => setText('')}
            className="control reach shrink-0 rounded-sm font-semibold text-brand-ink hover:underline"
          >
            {textBox.label}
          </button>
        </div>
      </div>
    );
  }
  return (
    <Form className="flex items-start gap-2" onSubmit={() => name && create()}>
      <Input
        {...textBox}
        autoFocus
        data-scan="refuse"
        className="flex-1"
        readOnly={busy}
        value={text}
        onChange={({ target }) => setText(target.value)}
      />
      <Button type="submit" variant="primary" className="mt-6" disabled={!name} loading={busy}>
        Add
      </Button>
      <Button data-escape className="mt-6" disabled={busy} onClick={close}>
        Cancel
      </Button>
    </Form>
  );
}
