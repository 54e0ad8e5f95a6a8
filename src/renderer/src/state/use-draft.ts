// The values of a form: the stored record, overlaid with the fields that the user has edited.
import { useCallback, useState } from 'react';
import type { FieldChange } from '../ui';

type TextKey<Values> = {
  [Key in keyof Values]: string extends Values[Key] ? Key : never;
}[keyof Values];

export interface DraftOptions {
  /** The record being edited. A different id discards the edits. */
  id?: string | number | null;
  /** For a dialog that stays mounted. Opening it discards the edits. */
  open?: boolean;
}

export interface Draft<Values> {
  values: Values;
  /** Only the fields edited since the last save. */
  edits: Partial<Values>;
  isDirty: boolean;
  set: (changes: Partial<Values>) => void;
  /** Props for a text control: `<Input label="Name" {...form.field('name')} />`. */
  field: (key: TextKey<Values>) => { value: string; onChange: (event: FieldChange) => void };
  /**
   * Call with the `values` that were sent, once `stored` reflects the save. Those fields follow
   * `stored` again, except any that the user changed while the request was running.
   */
  markSaved: (sent: Partial<Values>) => void;
  reset: () => void;
}

/** `stored` may be rebuilt on every render; its changes reach only the unedited fields. */
export function useDraft<Values extends object>(
  stored: Values,
  { id, open = true }: DraftOptions = {},
): Draft<Values> {
  const [edits, setEdits] = useState<Partial<Values>>({});
  const [shown, setShown] = useState({ id, open });
  if (shown.id !== id || shown.open !== open) {
    setShown({ id, open });
    // A closing dialog keeps its text during the exit animation.
    if (open) setEdits({});
  }

  const set = useCallback((changes: Partial<Values>) => {
    setEdits((edits) => ({ ...edits, ...changes }));
  }, []);
  const markSaved = useCallback((sent: Partial<Values>) => {
    setEdits((edits) => {
      const unsaved = { ...edits };
      for (const key in sent) if (Object.is(sent[key], edits[key])) delete unsaved[key];
      return unsaved;
    });
  }, []);
  const reset = useCallback(() => setEdits({}), []);

  const values = { ...stored, ...edits };
  return {
    values,
    edits,
    isDirty: Object.keys(edits).length > 0,
    set,
    field: (key) => ({
      value: String(values[key] ?? ''),
      onChange: ({ target }) => set({ [key]: target.value } as Partial<Values>),
    }),
    markSaved,
    reset,
  };
}
