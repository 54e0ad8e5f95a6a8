/*
 * Checks the sentences a manager reads before settling a conflict, by building two copies of a
 * record and comparing the message that comes back. The real bill settlement runs underneath, so
 * the amounts and the choice of copy are tested along with the wording. Most expectations quote
 * whole sentences or anchor on the end of the message, so a change to the text or to the order of
 * the facts shows up here. Each case builds its own copies from small helpers and shares no
 * changing state with the others.
 */
import type { LiveChange, LiveRow } from '@shared/routes/live';
import { expect, it } from 'vitest';
import { settleQuestion } from './settle-question';

/**
 * Builds an order of 100 that is neither closed nor credited unless `order` says otherwise. An
 * item's id is its name, so "Tea" in two copies is the same line, and only its quantity or options
 * can differ.
 */
const copy = (
  order: LiveRow,
  items: Record<string, number>,
  payments: LiveRow[] = [],
): LiveChange => ({
  entity: 'orders',
  id: 'o',
  revision: 1,
  rows: {
    orders: [{ total: 100, tip: 0, credited_at: null, closed_at: null, ...order }],
    order_items: Object.entries(items).map(([name, qty]) => ({
      id: name,
      name,
      qty,
      product_id: name,
      voided: 0,
    })),
    payments,
  },
});
/**
 * It has no id on purpose. Each payment gets one where it is used, because the id decides whether
 * two copies hold the same payment or two separate ones.
 */
const card = { method: 'card', amount: 100, tip: 0, status: 'captured' };
const ask = (local: LiveChange, remote: LiveChange, isSaleKnown = false) =>
  settleQuestion({ entity: 'orders', id: 'o', generation: 1, isSaleKnown, local, remote });

// Three pairs are asked: two where this till's guest differs from the shared one, and one where
// both match. Omar has no phone, so no comma follows his name. With equal bookings the message
// ends at "archived." and the split finds no second part, hence undefined.
it('names the guest whose booking only this till has', () => {
  const room = (booking_name: string, booking_phone: string | null): LiveChange => ({
    entity: 'tables',
    id: '101',
    revision: 1,
    rows: { tables: [{ id: '101', booking_name, booking_phone }] },
  });
  const [lena, omar] = [room('Lena Hart', '555 0101'), room('Omar', null)];
  const bookings = [ask(lena, omar), ask(omar, lena), ask(omar, omar)].map(
    ({ message }) => message?.split('archived. ')[1],
  );
  expect(bookings).toEqual([
    'Only this till has the booking of Lena Hart, 555 0101. Book them in again.',
    'Only this till has the booking of Omar. Book them in again.',
    undefined,
  ]);
});

// Each till took 100 by card for the same bill of 100. Together that is 200, so 100 goes back.
it('tells what happens to the money and the items of both copies', () => {
  const ours = copy({ status: 'paid', closed_at: 1 }, { Tea: 1 }, [{ ...card, id: 'a' }]);
  const theirs = copy({ status: 'paid', closed_at: 2 }, { Tea: 1 }, [{ ...card, id: 'b' }]);
  expect(ask(ours, theirs).message).toBe(
    "The shared copy takes the place of this till's, which is archived. It also gets the payments and refunds that only this till has. Give back $100.00 by card: the bill is overpaid. Both tills took its goods off stock, so correct the stock afterwards.",
  );
  // With the sale already known, the stock sentence must go. It must also stay away for a bill of
  // nothing but room nights, which are no goods.
  expect(ask(ours, theirs, true).message).not.toContain('stock');
  const room = (closed_at: number) => copy({ status: 'paid', closed_at }, { 'stay:nights': 1 });
  expect(ask(room(1), room(2)).message).not.toContain('stock');
  // The paid bill here is further on than the open one, so it is kept. Tea is 3 against 1, which
  // gives "2 more Tea"; Cake is missing with a quantity of 1 and needs no number, while Bun shows
  // its 2.
  expect(ask(ours, copy({ status: 'open' }, { Tea: 3, Cake: 1, Bun: 2 }))).toMatchObject({
    button: "Keep this till's bill",
    title: "Keep this till's bill?",
    message:
      "This till's bill stays, because it is further on. Ring up again what only the shared copy has: 2 more Tea, Cake, 2 × Bun.",
  });
});

// Both bills have the same Wash line, so only options are compared: Priority is in both and isn't
// mentioned. When the kept bill has no such line, the whole item is named with all its options in
// brackets.
it('names the options that only the other copy has', () => {
  const wash = (status: string, ...options: string[]) => {
    const bill = copy({ status }, { Wash: 1 });
    for (const line of bill.rows.order_items ?? []) {
      line.modifiers = JSON.stringify(options.map((name) => ({ name })));
    }
    return bill;
  };
  const suv = wash('open', 'SUV', 'Tyre shine', 'Priority');
  expect(ask(wash('paid', 'Sedan', 'Priority'), suv).message).toMatch(
    /shared copy has: SUV on Wash, Tyre shine on Wash\.$/,
  );
  expect(ask(copy({ status: 'paid' }, {}), suv).message).toMatch(
    /has: Wash \(SUV, Tyre shine, Priority\)\.$/,
  );
});

// Two payments of 50 under different ids add up to the total of 100, so the bill closes.
it('tells that halves taken by two tills close the bill, and what both refunded too much', () => {
  const half = { ...card, amount: 50 };
  const tea = { Tea: 1 };
  const tendering = (id: string) => copy({ status: 'tendering' }, tea, [{ ...half, id }]);
  expect(ask(tendering('a'), tendering('b')).message).toMatch(
    /The payments of both cover the bill, so it is closed as paid\.$/,
  );

  // Both copies share the payment "paid" of 100, and each has its own refund of 100. Together 200
  // was given back for 100 taken, which is 100 too much.
  const refund = { ...card, amount: -100, status: 'refunded', meta: '{"restock":true}' };
  const refunded = (id: string) =>
    copy({ status: 'refunded', closed_at: 1 }, tea, [
      { ...card, id: 'paid' },
      { ...refund, id },
    ]);
  expect(ask(refunded('a'), refunded('b')).message).toMatch(
    /only this till has\. Both tills refunded it, and together \$100\.00 too much: ask for that back\. Both tills put its goods back in stock, so correct the stock afterwards\.$/,
  );
});
