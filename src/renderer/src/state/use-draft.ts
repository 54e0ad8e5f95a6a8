// The values of a form: the stored record, overlaid with the fields that the user has edited.
import { useCallback, useState } from 'react';
import { create } from 'zustand';
import type { FieldChange } from '../ui';
import { useApp } from './store';

type TextKey<Values> = {
  [Key in keyof Values]: string extends Values[Key] ? Key : never;
}[keyof Values];

export interface DraftOptions {
  /** The record being edited. A different id discards the edits. */
  id?: string | number | null;
  /** For a dialog that stays mounted. Opening it discards the edits. */
  open?: boolean;
  /**
   * Keeps the edits while the form is off the screen, also during a lock: under this name, for the
   * user who made them and their business, in memory only.
   */
  keptAs?: string;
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

/** The edits of drafts with `keptAs`, by business, user and name. */
const useKeptEdits = create<Record<string, object | undefined>>(() => ({}));

const useKey = (name?: string): string =>
  useApp(({ shopId, user }) => `${shopId} ${user?.id} ${name}`);

/** Returns a function that reads the edits left in the draft with this `keptAs`. */
export function useKept<Values extends object>(): (name: string) => Partial<Values> {
  const prefix = useKey('');
  const all = useKeptEdits();
  return (name) => all[prefix + name] ?? {};
}

function useEdits<Edits extends object>(keptAs?: string) {
  const own = useState({} as Edits);
  const key = useKey(keptAs);
  const kept = useKeptEdits((all) => all[key]) as Edits | undefined;
  const setKept = useCallback(
    (change: (edits: Edits) => Edits) =>
      useKeptEdits.setState((all) => ({ [key]: change((all[key] ?? {}) as Edits) })),
    [key],
  );
  return keptAs ? ([kept ?? ({} as Edits), setKept] as const) : own;
}

/** `stored` may be rebuilt on every render; its changes reach only the unedited fields. */
export function useDraft<Values extends object>(
  stored: Values,
  { id, open = true, keptAs }: DraftOptions = {},
): Draft<Values> {
  const [edits, setEdits] = useEdits<Partial<Values>>(keptAs);
  const [shown, setShown] = useState({ id, open });
  if (shown.id !== id || shown.open !== open) {
    setShown({ id, open });
    // A closing dialog keeps its text during the exit animation.
    if (open) setEdits(() => ({}));
  }

  const set = useCallback(
    (changes: Partial<Values>) => {
      setEdits((edits) => ({ ...edits, ...changes }));
    },
    [setEdits],
  );
  const markSaved = useCallback(
    (sent: Partial<Values>) => {
      setEdits((edits) => {
        const unsaved = { ...edits };
        for (const key in sent) if (Object.is(sent[key], edits[key])) delete unsaved[key];
        return unsaved;
      });
    },
    [setEdits],
  );
  const reset = useCallback(() => setEdits(() => ({})), [setEdits]);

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
