// The design being edited, and saving, undoing and restoring it.
import { normalizeTemplate, type ReceiptTemplate } from '@shared/receipt/template';
import { isSameJson } from '@shared/values';
import { useState } from 'react';
import { api } from '../../../lib/api';
import { confirm, toast, useAction, useApp } from '../../../state';

export interface DesignProps {
  template: ReceiptTemplate;
  onChange: (template: ReceiptTemplate) => void;
}

/**
 * `saved` is the last stored design and `template` the one on screen. They are compared by
 * content, so an edit that is typed back leaves nothing to save.
 */
export function useDesign(initial: ReceiptTemplate) {
  const [saved, setSaved] = useState(initial);
  const [template, setTemplate] = useState(initial);

  /** Shows the stored design, unless `replaced` was edited again while the request was running. */
  async function applyStored(response: ReceiptTemplate, replaced: ReceiptTemplate) {
    // Edits create new objects, so the identity check below notices one made during the request
    // and keeps it on screen. It then counts as unsaved against the new `saved`.
    const stored = normalizeTemplate(response);
    setSaved(stored);
    setTemplate((current) => (current === replaced ? stored : current));
    await useApp.getState().patchSettings({ receiptTemplate: stored });
  }

  // The same `template` is sent and passed on as `replaced`, which is what makes that check work.
  const save = useAction(
    async () => applyStored(await api.print.saveTemplate(template), template),
    {
      failure: 'Could not save the design.',
      onDone: () =>
        toast.success('Bill design saved.', 'Every receipt from now on prints this way.'),
    },
  );
  const reset = useAction(async () => applyStored(await api.print.resetTemplate(), template), {
    onDone: () => toast.success('Original design restored.'),
  });

  async function restore() {
    const isConfirmed = await confirm({
      title: 'Restore the original design?',
      message:
        'Your wording, colours and switches go back to the design this software shipped with.',
      confirmLabel: 'Restore',
      tone: 'danger',
    });
    if (isConfirmed) await reset.run();
  }

  return {
    template,
    setTemplate,
    isChanged: !isSameJson(template, saved),
    save,
    // Goes back to the last stored design, which after a save or a restore is no longer `initial`.
    undo: () => setTemplate(saved),
    restore,
  };
}
