// Tells a manager what settling a conflict will do, before it is done.
import { describeGivenBack } from '@shared/given-back';
import { isStayCharge } from '@shared/kitchen';
import { round3 } from '@shared/numbers';
import type { LiveChange, LiveConflict, LiveRow } from '@shared/routes/live';
import { settleBill } from '@shared/settle-bill';
import { parseJson, recordsOf, textOf } from '@shared/values';
import { money } from '../../lib/format';
import type { ConfirmRequest } from '../../state/dialogs';

/** The bill's lines without room charges, which are no goods and are added again by themselves. */
const goodsOf = ({ rows }: LiveChange): LiveRow[] =>
  (rows.order_items ?? []).filter(
    (line) => !line.voided && !isStayCharge({ productId: String(line.product_id) }),
  );

/**
 * Only the names are read, so options are compared by name and a different price alone isn't
 * reported.
 */
const optionsOf = ({ modifiers }: LiveRow = {}): string[] =>
  recordsOf(parseJson(textOf(modifiers))).map(({ name }) => String(name));

/** What only `other` has, in words. */
function missingItems(kept: LiveChange, other: LiveChange): string {
  // Built from the unfiltered lines, so an item voided in the kept copy still counts as present
  // and the manager isn't told to ring it up again.
  const present = new Map(kept.rows.order_items?.map((line) => [line.id, line]));
  const items = goodsOf(other).flatMap((line) => {
    const { id, name, qty } = line;
    const options = optionsOf(line);
    const same = present.get(id ?? null);
    if (!same) {
      const item = qty === 1 ? `${name}` : `${qty} × ${name}`;
      return [options.length > 0 ? `${item} (${options.join(', ')})` : item];
    }
    // Rounded because fractions leave noise: 0.3 - 0.1 comes out as 0.19999999999999998. If the
    // kept copy has as many or more, nothing is reported.
    const extra = round3(Number(qty) - Number(same.qty));
    const keptOptions = optionsOf(same);
    return [
      ...(extra > 0 ? [`${extra} more ${name}`] : []),
      ...options.filter((one) => !keptOptions.includes(one)).map((one) => `${one} on ${name}`),
    ];
  });
  return items.join(', ');
}

/**
 * Empty for a record that isn't a table or has no booking, which drops the sentence about the
 * guest.
 */
function bookedGuest({ rows }: LiveChange): string {
  const { booking_name: name, booking_phone: phone } = rows.tables?.[0] ?? {};
  return [name, phone].filter(Boolean).join(', ');
}

export interface SettleQuestion extends ConfirmRequest {
  /** The button that asks the question. */
  button: string;
}

/**
 * The choice comes from settleBill, and everything here only puts its result into words. Nothing
 * is written, so asking the question and then cancelling leaves both copies as they were.
 */
export function settleQuestion({ local, remote, isSaleKnown }: LiveConflict): SettleQuestion {
  const bill = settleBill(local, remote, isSaleKnown);
  // Without a bill result this is true, so the shared copy wins unless settleBill says outright to
  // keep the local one.
  const isShared = !bill?.keepsLocal;
  const other = isShared ? 'this till' : 'the shared copy';
  // The kept copy goes first, so the list names what would be lost with the other one.
  const missing = isShared ? missingItems(remote, local) : missingItems(local, remote);
  const guest = bookedGuest(local);
  // A bill with only room charges moved no stock, so it gets no advice to correct it.
  const bookedTwice = goodsOf(local).length > 0 && bill?.stockBookedTwice;
  const back = describeGivenBack(bill?.toGiveBack ?? [], money);
  const collect = describeGivenBack(bill?.toCollect ?? [], money);
  // Each fact is a sentence or a falsy value, and the filter at the end drops the latter. The
  // order is the order of reading: which copy stays, then the money, then what to enter again,
  // then the stock.
  const facts = [
    isShared
      ? "The shared copy takes the place of this till's, which is archived."
      : "This till's bill stays, because it is further on.",
    bill?.added.length && `It also gets the payments and refunds that only ${other} has.`,
    bill?.isClosing && 'The payments of both cover the bill, so it is closed as paid.',
    back &&
      `Give back ${back}: ${bill?.status === 'void' ? 'the bill is void' : 'the bill is overpaid'}.`,
    collect && `Collect ${collect} again: it was given back when the bill was voided.`,
    bill?.refundedTooMuch &&
      `Both tills refunded it, and together ${money(bill.refundedTooMuch)} too much: ask for that back.`,
    missing && bill?.status !== 'void' && `Ring up again what only ${other} has: ${missing}.`,
    guest &&
      guest !== bookedGuest(remote) &&
      `Only this till has the booking of ${guest}. Book them in again.`,
    bookedTwice === 'sale' &&
      'Both tills took its goods off stock, so correct the stock afterwards.',
    bookedTwice === 'return' &&
      'Both tills put its goods back in stock, so correct the stock afterwards.',
  ];
  // The labels follow the same choice as the first sentence, so the button, title and message
  // can't name different copies.
  return {
    button: isShared ? 'Use shared version' : "Keep this till's bill",
    title: isShared ? 'Use the shared version?' : "Keep this till's bill?",
    message: facts.filter(Boolean).join(' '),
    confirmLabel: isShared ? 'Archive local copy and use shared' : 'Keep this bill',
  };
}
