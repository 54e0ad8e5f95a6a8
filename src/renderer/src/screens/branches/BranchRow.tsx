// One branch, with its rename form and its deletion.
import type { Branch } from '@shared/routes/branches';
import { plural } from '@shared/words';
import { useState } from 'react';
import { api } from '../../lib/api';
import { confirm, emitBranchRenamed, toast, useAction, useApp } from '../../state';
import { Button, Form, Icon, Input } from '../../ui';

export const MAX_NAME_LENGTH = 160;

/** Returns false if the owner declined. Throws if something still depends on the branch. */
async function deleteBranch({ id, name }: Branch): Promise<boolean> {
  // The check comes before the question, so the owner is not asked to confirm a deletion that is
  // blocked, and the message can say how many products lose their counted stock.
  const { blockers, stockItems } = await api.branches.deleteCheck(id);
  if (blockers.length > 0) throw new Error(blockers.join(' '));
  const stockNote =
    stockItems > 0
      ? ` The stock counted here for ${plural(stockItems, 'product')} will be cleared.`
      : '';
  const confirmed = await confirm({
    title: `Delete ${name}?`,
    message: `This removes the branch from every till. Past sales stay in your reports.${stockNote}`,
    confirmLabel: 'Delete branch',
    tone: 'danger',
  });
  if (confirmed) await api.branches.delete(id);
  return confirmed;
}

/**
 * Shows the name and its buttons while `typed` is null, and the form otherwise. An empty string
 * still counts as editing, so clearing the field does not close the form.
 */
export function BranchRow(props: { branch: Branch; onChanged: () => Promise<void> }) {
  const { branch, onChanged } = props;
  /** The name being typed; null while the row is not being edited. */
  const [typed, setTyped] = useState<string | null>(null);
  // Outer spaces are dropped and inner runs become one space: "  Main   Street " is sent as "Main
  // Street". Text of spaces alone becomes empty, which disables Save.
  const newName = typed?.trim().replace(/\s+/g, ' ') ?? '';

  const rename = useAction(() => api.branches.rename(branch.id, newName), {
    async onDone({ id, name }) {
      emitBranchRenamed(id, name);
      // Awaited before the form closes, because the row then shows `branch.name` from its props,
      // which stays the old name until the parent passes a new one.
      await onChanged();
      // Somebody may have typed on.
      setTyped((now) => (now === typed ? null : now));
      toast.success('Branch renamed.');
      // The main branch's name is a setting.
      await useApp.getState().refreshSettings();
    },
  });
  const remove = useAction(() => deleteBranch(branch), {
    async onDone(isDeleted) {
      // Declining is a normal result, not an error: nothing was deleted, so there is nothing to
      // reload or announce.
      if (!isDeleted) return;
      await onChanged();
      toast.success('Branch deleted.');
    },
  });

  // The branch with the id `primary` gets no Delete button. Rename is disabled while either
  // request runs, which also covers a form closed with Escape before its rename has finished.
  return (
    <li className="rounded-field border border-line bg-raised px-3.5 py-3">
      {typed === null ? (
        <div className="flex min-h-9 items-center gap-2.5">
          <Icon name="pin" size={18} className="text-muted" />
          <span className="min-w-0 flex-1 font-semibold wrap-anywhere">{branch.name}</span>
          <Button
            size="sm"
            icon="pencil"
            aria-label={`Rename ${branch.name}`}
            disabled={remove.busy || rename.busy}
            onClick={() => setTyped(branch.name)}
          >
            Rename
          </Button>
          {branch.id !== 'primary' && (
            <Button
              size="sm"
              variant="danger"
              icon="trash"
              aria-label={`Delete ${branch.name}`}
              loading={remove.busy}
              onClick={remove.run}
            >
              Delete
            </Button>
          )}
        </div>
      ) : (
        <Form
          className="flex flex-wrap items-end gap-2.5 [&>button]:mb-0.5"
          onSubmit={() => {
            // An unchanged name closes the form without a request, even if only spaces were added
            // around it. An empty name does neither, so submitting it leaves the form open.
            if (newName === branch.name) setTyped(null);
            else if (newName) void rename.run();
          }}
        >
          <Input
            id={`branch-${branch.id}`}
            label="Branch name"
            maxLength={MAX_NAME_LENGTH}
            autoComplete="off"
            autoFocus
            data-scan="refuse"
            className="flex-[1_1_12rem]"
            value={typed}
            onKeyDown={({ key }) => key === 'Escape' && setTyped(null)}
            onChange={({ target }) => setTyped(target.value)}
          />
          <Button type="submit" variant="primary" disabled={!newName} loading={rename.busy}>
            Save
          </Button>
          <Button disabled={rename.busy} onClick={() => setTyped(null)}>
            Cancel
          </Button>
        </Form>
      )}
    </li>
  );
}
