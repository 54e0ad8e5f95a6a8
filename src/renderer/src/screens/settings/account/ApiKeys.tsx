// The website's secret keys: listing, adding, editing, replacing and removing them.
import type { ApiKey, ApiKeyInput } from '@shared/routes/website';
import { useState } from 'react';
import { api } from '../../../lib/api';
import { dateTime, toTimestamp } from '../../../lib/format';
import { confirm, useDraft } from '../../../state';
import { Button, FormButtons, Input, Subsection } from '../../../ui';
import { Ticks } from './Ticks';
import type { AccessProps } from './use-api-access';

/**
 * Draws one box per key in the access record and swaps a box, or the add button, for the same form
 * while the user is typing. Changes go out through the `run` in the props, which `useApiAccess`
 * builds to store the returned record, so the list redraws from `status` and keeps no copy of its
 * own. The form edits a draft and closes only when the save resolves to true. Replacing and
 * removing ask for confirmation before they call `run`.
 */
const SCOPE_LABEL: Partial<Record<string, string>> = {
  'catalogue:read': 'Read products, categories and branches',
  'customers:read': 'Read customers',
  'customers:write': 'Add customers',
  'orders:read': 'Read orders and sales',
  'orders:write': 'Create orders',
  'payments:write': 'Record payments',
  'invoices:send': 'Send and download invoices',
  'webhooks:manage': 'Manage webhooks',
};

/**
 * A scope that has no label is shown by its raw id instead of vanishing: 'orders:read' gives 'Read
 * orders and sales', while an unlisted 'stock:read' stays 'stock:read'.
 */
const scopeLabel = (scope: string) => SCOPE_LABEL[scope] ?? scope;

const BOX = 'flex flex-col gap-3 rounded-field border border-line p-3.5';

/**
 * Only the choice between the add button and an empty form is kept here. The form's `onSave`
 * returns the promise of `run`, so a failed request leaves the form open with what was typed.
 */
export function ApiKeys(props: AccessProps) {
  const { status, busy, run } = props;
  const [isAdding, setAdding] = useState(false);
  return (
    <Subsection title="Secret keys" className="text-sm">
      {status.keys.map((key) => (
        <KeyBox key={key.id} apiKey={key} {...props} />
      ))}
      {isAdding ? (
        <KeyForm
          {...props}
          onClose={() => setAdding(false)}
          onSave={(input) => run(() => api.settings.createApiKey(input))}
        />
      ) : (
        <Button
          size="sm"
          icon="plus"
          className="self-start"
          disabled={busy}
          onClick={() => setAdding(true)}
        >
          Add another key
        </Button>
      )}
    </Subsection>
  );
}

function KeyBox({ apiKey, ...props }: AccessProps & { apiKey: ApiKey }) {
  const { status, busy, run } = props;
  // A key with `expiresAt` is already on its way out: its box shows when it stops working and
  // Replace is disabled, while Edit and Remove stay available.
  const { id, label, hint, scopes, branches, expiresAt } = apiKey;
  // Held per box, so several keys can be open for editing at once. The list keys each box by the
  // key's id, which keeps this state with its key when `status` is replaced.
  const [isEditing, setEditing] = useState(false);

  async function replace() {
    const isConfirmed = await confirm({
      title: `Replace ${label}?`,
      message:
        'You get a new secret key with the same access. The old key keeps working for 24 hours, so you can update your website without any downtime.',
      confirmLabel: 'Replace key',
    });
    // No `done` text is passed, so there is no toast here. If the response carries a secret,
    // `useApiAccess` puts that on show instead.
    if (isConfirmed) await run(() => api.settings.replaceApiKey(id));
  }

  async function remove() {
    const isConfirmed = await confirm({
      title: `Remove ${label}?`,
      message: 'This key stops working immediately. Anything still using it will not connect.',
      confirmLabel: 'Remove key',
      tone: 'danger',
    });
    // The removed key's box disappears once the response, which no longer lists it, replaces
    // `status`; nothing is taken out of the list by hand.
    if (isConfirmed) await run(() => api.settings.revokeApiKey(id), 'Key removed.');
  }

  // The form is mounted only while editing, so each opening starts a new draft from the key's
  // current values and Cancel simply throws the draft away.
  if (isEditing) {
    return (
      <KeyForm
        {...props}
        initial={{ label, scopes, branches }}
        onClose={() => setEditing(false)}
        onSave={(input) =>
          run(() => api.settings.updateApiKey({ keyId: id, ...input }), 'Key updated.')
        }
      />
    );
  }
  // An id with no matching branch is shown as it is: with only 'b1' known as 'Main', ['b1', 'b9']
  // reads 'Main, b9'. An empty list joins to an empty string, which the markup turns into 'All
  // branches'.
  const branchNames = branches.map(
    (branchId) => status.branches.find((branch) => branch.branchId === branchId)?.name ?? branchId,
  );
  return (
    <div className={BOX}>
      <div className="wrap-anywhere">
        <b>{label}</b>
        <p className="text-xs text-muted">
          Ends in {hint} · {branchNames.join(', ') || 'All branches'}
          {expiresAt && (
            <span className="font-semibold text-warn">
              {` · Stops working ${dateTime(toTimestamp(expiresAt))}`}
            </span>
          )}
        </p>
        <p className="mt-1 text-xs text-muted">{scopes.map(scopeLabel).join(' · ')}</p>
      </div>
      <div className="flex gap-2">
        <Button size="sm" disabled={busy} onClick={() => setEditing(true)}>
          Edit
        </Button>
        <Button size="sm" disabled={busy || Boolean(expiresAt)} onClick={replace}>
          Replace
        </Button>
        <Button size="sm" variant="danger" className="ml-auto" disabled={busy} onClick={remove}>
          Remove
        </Button>
      </div>
    </div>
  );
}

interface KeyFormProps extends AccessProps {
  /** Absent for a new key, which starts with every scope. */
  initial?: ApiKeyInput;
  /**
   * Called on Cancel and after a successful save; the owner then stops rendering the form, which
   * drops the draft.
   */
  onClose: () => void;
  /** Resolves to whether it was saved; the form closes only then. */
  onSave: (input: ApiKeyInput) => Promise<boolean>;
}

function KeyForm({ status, busy, initial, onClose, onSave }: KeyFormProps) {
  // A new key starts with every scope ticked and no branch, and no branch means all of them. The
  // branch ticks are hidden when the shop has one branch or none, but the draft's `branches` are
  // still sent unchanged. An empty scope list is different: it disables Save.
  const form = useDraft<ApiKeyInput>(
    initial ?? { label: '', scopes: status.apiScopes, branches: [] },
  );
  const { scopes, branches } = form.values;
  return (
    <div className={BOX}>
      <Input
        autoFocus
        label="Key name"
        placeholder="e.g. Website"
        maxLength={80}
        {...form.field('label')}
      />
      <Ticks
        legend="This key can"
        options={status.apiScopes.map((id) => ({ id, name: scopeLabel(id) }))}
        value={scopes}
        onChange={(scopes) => form.set({ scopes })}
      />
      {status.branches.length > 1 && (
        <Ticks
          legend="Only these branches (leave empty for all)"
          options={status.branches.map(({ branchId, name }) => ({ id: branchId, name }))}
          value={branches}
          onChange={(branches) => form.set({ branches })}
        />
      )}
      <div className="flex justify-end gap-2.5">
        <FormButtons
          onCancel={onClose}
          loading={busy}
          disabled={scopes.length === 0}
          onClick={async () => (await onSave(form.values)) && onClose()}
        >
          Save
        </FormButtons>
      </div>
    </div>
  );
}
