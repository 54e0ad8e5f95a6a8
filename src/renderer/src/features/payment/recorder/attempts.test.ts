// Open payments outlive a power cut, a locked till and a change of business.
import type { StoredAttempt } from '@shared/routes/attempts';
import { expect, it, vi } from 'vitest';
import { useApp } from '../../../state';
import { useCart } from '../../cart/cart';
import { parkTicket } from '../../cart/park';
import { startSale } from '../card/card-sale';
import {
  attempt,
  attempts,
  choose,
  connectTerminal,
  end,
  failOnce,
  lockTill,
  orderOf,
  present,
  sent,
  terminal,
  till,
  toastTitles,
  tokens,
} from '../payment.fixture';
import { resumePayments } from '../resume';
import { dropAttempt } from './attempts';

connectTerminal();

/**
 * Reads the database, not the window's list. An ended payment keeps its row with a null `attempt`,
 * which tells it apart from one that was never stored.
 */
const storedAttempt = async () => (await till.ask('attempts:list', null, tokens.cashier)).at(-1);

/** What a power cut leaves of the window. Its local storage had not reached the disk. */
function forgetWindow(): void {
  // Raising the flag empties the list and clears its storage key. Without that, the next load for
  // the same business would return early and read nothing. The flag is lowered again because,
  // while it is up, any change to the app state would clear a newly loaded list.
  useApp.setState({ needsBusinessChoice: true });
  useApp.setState({ needsBusinessChoice: false });
}

it('stores a sale before its amount is sent, and forgets it once it is recorded', async () => {
  const ticket = await choose('card');
  const approve = await present(ticket);
  expect(await storedAttempt()).toMatchObject({ attempt: { state: 'charging', ticket: {} } });
  await approve();
  // Polled because `dropAttempt` doesn't wait for its write to the database.
  await expect.poll(storedAttempt).toMatchObject({ attempt: null });
  forgetWindow();
  await resumePayments();
  expect(attempts()).toEqual([]);
});

it('sends no amount that could not be stored', async () => {
  const ticket = await choose('card');
  failOnce('attempts:save');
  await startSale(ticket);
  expect(sent).not.toContain('terminal:sale');
  expect(attempts()).toEqual([]);
});

it('records an approval although it can no longer be stored', async () => {
  const ticket = await choose('card');
  const approve = await present(ticket);
  // Set only now, so the save before the charge succeeds and a later one fails. `updateAttempt`
  // just logs that failure, and the recording goes on.
  failOnce('attempts:save');
  await approve();
  expect(await orderOf(ticket)).toMatchObject({ status: 'paid' });
});

// PayPal needs a saved ticket, so its stage supplies one. The sale itself goes to the terminal in
// both cases.
it.each([
  ['an unsaved', 'card'],
  ['a saved', 'paypal'],
] as const)('parks %s ticket and asks about its card after a power cut', async (_, stage) => {
  const ticket = await choose(stage);
  const sale = startSale(ticket);
  await terminal.nextRequest();
  end();
  useCart.getState().clear();
  // Comes before the unplugging: with the list empty, `updateAttempt` finds nothing to change, so
  // the failing sale can't tidy up what the power cut left.
  forgetWindow();
  terminal.unplug();
  await sale;
  await resumePayments();
  const { orderNo } = (await orderOf(ticket)) ?? {};
  expect(attempt()).toMatchObject({ state: 'unconfirmed', ticket: { payable: 20, orderNo } });
  expect(await orderOf(ticket)).toMatchObject({ status: 'held', total: 20 });
  // The list is shared by the tests in this module, so an open attempt would carry over into the
  // next one.
  dropAttempt(attempt()?.id ?? '');
});

it('knows the number that a ticket gets when it is parked during its payment', async () => {
  const ticket = await choose('card');
  const respond = await present(ticket);
  end();
  // Saving the ticket gives the cart its number, and the cart subscription copies that into the
  // running attempt.
  await parkTicket();
  const order = await orderOf(ticket);
  expect(attempts()).toMatchObject([{ ticket: { orderNo: order?.orderNo } }]);
  await respond({ status: 'declined' });
});

it('believes the newer of the two stored copies', async () => {
  const ticket = await choose('card');
  const stored = (id: string, revision: number, state: string | null) => ({
    id,
    revision,
    attempt: state && { id, revision, ticket, method: 'card', state },
  });
  // The database failed after the first sale was approved. The power failed after the second ended.
  const rows = [stored('a', 1, 'charging'), stored('b', 1, null)];
  // For `a`, local revision 2 beats stored 1, so `unrecorded` wins. For `b`, local 0 loses to
  // stored 1, whose null attempt is filtered out, so `b` disappears.
  const local = [stored('a', 2, 'unrecorded'), stored('b', 0, 'charging')];
  for (const row of rows) await till.ask('attempts:save', row as StoredAttempt, tokens.cashier);
  const text = JSON.stringify(local.map((copy) => copy.attempt));
  // Answers for whichever key is asked, and swallows writes so that the merged list isn't kept.
  vi.stubGlobal('localStorage', { getItem: () => text, setItem: () => {} });
  forgetWindow();
  await resumePayments();
  // Comes before the expectation, so that a failing one doesn't leave the stub in place.
  vi.unstubAllGlobals();
  expect(attempts()).toMatchObject([{ id: 'a', state: 'unrecorded' }]);
  dropAttempt('a');
});

it('records a card that was approved on a locked till once a cashier signs in', async () => {
  const ticket = await choose('card');
  const approve = await present(ticket);
  end();
  const unlock = lockTill();
  await approve();
  // The title of the warning for a recording refused with an error code. The attempt stays
  // `unrecorded`, with its payment stored for the next sign-in.
  expect(toastTitles()).toEqual(['Card payment of $20.00 taken.']);
  expect(await storedAttempt()).toMatchObject({ attempt: { payment: { reference: 'A7' } } });
  unlock();
  await resumePayments();
  expect(await orderOf(ticket)).toMatchObject({ status: 'paid', payments: [{ amount: 20 }] });
  expect(attempts()).toEqual([]);
});

it('lets nobody but a cashier add a stored payment', async () => {
  const forged = { id: 'forged', revision: 1, attempt: { ticket: {} } };
  // Carries no cashier token, unlike the other calls here. The refusal shows only in what is
  // stored afterwards.
  await till.ask('attempts:save', forged);
  expect((await storedAttempt())?.id).not.toBe('forged');
});
