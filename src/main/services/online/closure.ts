// Closing the shop's online account. The vendor server sets the date; the till deletes nothing.
import type { ResponseOf } from '@shared/routes';
import type { ClosureStatus } from '@shared/routes/vendor';
import { type Json, textOf, trimmed } from '@shared/values';
import { audit } from '../core/audit';
import { pinBusiness } from '../core/pin-business';
import { creditSummary } from '../sales/credit';
import { vendorCredentials } from '../vendor/link';
import { requireSuccess, sendAsTill } from '../vendor/requests';

/** As long as the network itself waits: giving up early would hide a closure that did go through. */
const TIMEOUT_MS = 300_000;

const NO_CLOSURE = {
  scheduled: false,
  effectiveAt: null,
  closedAt: null,
  wouldCloseAt: null,
  email: '',
};

async function post(action: string, body: object = {}): Promise<Json> {
  const business = pinBusiness();
  const request = { ...body, pendingBills: creditSummary().count };
  const { json } = await requireSuccess(sendAsTill(`/v1/closure/${action}`, request, TIMEOUT_MS), {
    notLinked:
      'This till is not connected to an online account, so there is no account to delete here.',
    unreachable: 'Could not reach the Pelluvo server. Deleting the account needs the internet.',
  });
  business.assertOpen();
  return json ?? {};
}

const toStatus = (fields: Json, available = true): ClosureStatus => ({
  ...NO_CLOSURE,
  ...fields,
  available,
  pendingBills: creditSummary().count,
});

export async function closureStatus(): Promise<ClosureStatus> {
  return vendorCredentials() ? toStatus(await post('status')) : toStatus({ blockers: [] }, false);
}

/** The server e-mails the code to the owner; the till never sees it. */
export async function requestCode(userId: string): Promise<ResponseOf<'closure:request'>> {
  const response = await post('request');
  const throttled = Boolean(response.throttled);
  audit(userId, 'account.deletion_code_requested', 'account', null, { throttled });
  return { ...response, sentTo: textOf(response.sentTo) };
}

export async function confirmClosure(code: unknown, userId: string): Promise<ClosureStatus> {
  const status = toStatus(await post('confirm', { code: trimmed(code) }));
  audit(userId, 'account.deletion_scheduled', 'account', null, { effectiveAt: status.effectiveAt });
  return status;
}

export async function cancelClosure(userId: string): Promise<ClosureStatus> {
  const status = toStatus(await post('cancel'));
  audit(userId, 'account.deletion_cancelled', 'account', null, {});
  return status;
}
