// Deactivating or deleting a staff account, each after a confirmation.

import type { User } from '@shared/routes/staff';
import { plural } from '@shared/words';
import { api } from '../../lib/api';
import { confirm, toast, useAction } from '../../state';
import { Button } from '../../ui';

/**
 * Resolves to true only once the server has deactivated the account, and to false if the question
 * is declined. A failed request rejects instead, so neither the success toast nor `onRemoved`
 * follows.
 */
async function deactivateAccount({ id, name }: User): Promise<boolean> {
  const confirmed = await confirm({
    title: `Deactivate ${name}?`,
    message: 'They will no longer be able to sign in. Their past receipts are unaffected.',
    confirmLabel: 'Deactivate',
    tone: 'danger',
  });
  if (!confirmed) return false;
  await api.staff.deactivate(id);
  toast.success('Account deactivated.');
  return true;
}

/**
 * Fetches the receipt count before asking. If that request fails, the question never opens and
 * nothing is deleted.
 */
async function deleteAccount({ id, name }: User): Promise<boolean> {
  // Without the count, the question would wrongly say that no receipt names this account.
  const { orders } = await api.staff.footprint(id);
  // With 0 orders the question says that nothing else changes. From 1 order upwards it gives the
  // count and warns that those receipts lose the name of whoever served them.
  const history =
    orders > 0
      ? `${name} is named on ${plural(orders, 'past receipt')}. Those receipts stay, but they will no longer show who served them.`
      : 'This account has never rung anything up, so nothing else changes.';
  const confirmed = await confirm({
    title: `Delete ${name} permanently?`,
    message: `${history} Deactivating instead keeps the name on your records and simply stops them signing in.`,
    confirmLabel: 'Delete permanently',
    tone: 'danger',
  });
  if (!confirmed) return false;
  await api.staff.remove(id);
  toast.success(`${name} deleted.`);
  return true;
}

export function RemoveButtons({ user, onRemoved }: { user: User; onRemoved: () => void }) {
  // A declined question also ends the action normally, with false, so the result has to be tested
  // before the parent is told that the account has gone.
  const onDone = (isRemoved: boolean) => isRemoved && onRemoved();
  // Two separate actions, so that each button shows its own loading state and failure message.
  const deactivate = useAction(deactivateAccount, { failure: 'Could not deactivate.', onDone });
  const remove = useAction(deleteAccount, { failure: 'Could not delete that account.', onDone });
  return (
    <>
      {user.active === 1 && (
        <Button
          variant="danger"
          icon="lock"
          loading={deactivate.busy}
          onClick={() => deactivate.run(user)}
        >
          Deactivate
        </Button>
      )}
      <Button variant="danger" icon="trash" loading={remove.busy} onClick={() => remove.run(user)}>
        Delete
      </Button>
    </>
  );
}
