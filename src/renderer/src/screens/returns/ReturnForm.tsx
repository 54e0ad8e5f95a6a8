// Records one returned product: why it came back, what was refunded and what the shop lost.
import { r2 } from '@shared/money';
import type { Product } from '@shared/routes/catalog';
import type { SoldGoods } from '@shared/routes/returns';
import { useLayoutEffect, useRef } from 'react';
import { api } from '../../lib/api';
import { shownBranch } from '../../lib/client';
import { money, num } from '../../lib/format';
import { toast, useAction, useDraft, useLoad } from '../../state';
import { Button, FormButtons, Input, Panel, Select, SwitchRow } from '../../ui';
import { ChosenProduct, ProductSearch } from './ProductChoice';

/**
 * The chosen text itself is saved as the reason. The entries of `SPOILED` are compared with these
 * strings, so a change of wording has to be made in both lists.
 */
const RETURN_REASONS = [
  'Damaged or faulty',
  'Wrong item given',
  'Expired',
  'Warranty or guarantee claim',
  'Customer changed their mind',
  'Other',
];

/** Goods returned for these reasons can't usually be sold again. */
const SPOILED = ['Damaged or faulty', 'Expired', 'Warranty or guarantee claim'];

/**
 * The default reason is one of `SPOILED`, which is why `restocked` starts as false; change the two
 * together. Quantity, refund and loss are kept as typed text and become numbers only when used.
 */
const BLANK = {
  product: null as Product | null,
  quantity: '1',
  reason: 'Damaged or faulty',
  restocked: false,
  /** Null until typed over: the figure then follows the product and the quantity. */
  refund: null as string | null,
  loss: null as string | null,
  customer: '',
  receipt: '',
  note: '',
};

/**
 * What to give back for them: what they cost on the receipt, unless it has been given back already,
 * or today's price with the tax added on top.
 */
async function readPrice(product: Product, qty: number, receiptNo: string) {
  const { id, name, price, taxRate, taxInclusive } = product;
  // Keeps three cases apart for `refundHint`: undefined when no receipt number was given, null
  // when the receipt lacks the product, and otherwise the sale. The first two both fall through to
  // today's price.
  const sold = receiptNo ? await api.returns.soldGoods(id, receiptNo) : undefined;
  if (sold) {
    // A return doesn't lower what is owed, so these are refunded once the bill has been paid.
    const left = sold.owed > 0 ? 0 : Math.max(0, sold.total - sold.givenBack);
    // The refund is capped by what is left of the receipt. With 10 paid each, 3 returned, a total
    // of 30 and 15 already given back, `left` is 15, so the refund is 15 and not 30. While
    // anything is owed, `left` is 0 and so is the refund.
    return { sold, refund: r2(Math.min(sold.paidEach * qty, left)) };
  }
  const line = { productId: id, name, qty, unitPrice: price, taxRate, taxInclusive };
  return { sold, refund: (await api.orders.totals({ lines: [line] })).total };
}

/** `sold` is null if the receipt doesn't show the product, and undefined without a receipt. */
function refundHint(sold: SoldGoods | null | undefined, qty: number): string {
  // Null has to be told from undefined here: only null means that a receipt was searched in vain.
  // Without a receipt the function runs on to the general hint at the end.
  if (sold === null) return 'Not found on that receipt: this is today’s price.';
  if (sold && sold.owed > 0) {
    // Worked out again from the quantity, because `readPrice` gives 0 while money is owed. At
    // 12.50 paid each, 2 items make the hint say 25.00, though the refund field shows 0.
    const refund = money(r2(sold.paidEach * qty));
    return `Collect the ${money(sold.owed)} still owed first, then refund ${refund} under Receipts.`;
  }
  return sold && sold.givenBack > 0
    ? `${money(sold.givenBack)} of this receipt was already given back.`
    : 'Leave as it is if the customer got the full price back.';
}

/**
 * `step: 'any'` lets the browser accept fractions, such as 0.5 of a unit or an amount with cents.
 */
const NUMBER_FIELD = { type: 'number', min: 0, step: 'any' };

/**
 * The draft holds only what the user entered. Refund and loss stay null until typed over, and the
 * figures shown for them are derived on each render from the product, the quantity and the
 * receipt. Changing the product sets both back to null, so that amounts typed for one product
 * aren't carried over to the next.
 */
export function ReturnForm({ onCancel, onSaved }: { onCancel: () => void; onSaved: () => void }) {
  const { values, set, field } = useDraft(BLANK);
  const { product, reason } = values;
  const quantityField = useRef<HTMLInputElement>(null);
  // Choosing a product removes the search field, and the focus drops to the body with it. That is
  // the sign that the user hasn't moved on to another field, so the focus may go to the quantity.
  useLayoutEffect(() => {
    // A scanned product can be found late, when another field is being filled in already.
    if (product && document.activeElement === document.body) quantityField.current?.focus();
  }, [product]);
  // Blank or unreadable text counts as 0, which keeps the save button disabled.
  const qty = Number(values.quantity) || 0;
  const receiptNo = values.receipt.trim();
  // Loads again when the product, the quantity or the receipt number changes, since each of them
  // can alter the refund. Without a product there is nothing to price and the result is null.
  const price = useLoad(
    async () => (product ? readPrice(product, qty, receiptNo) : null),
    [product?.id, qty, receiptNo],
  ).data;
  // Only null falls back to the loaded price. A field that the user has emptied is an empty
  // string, so it stays empty instead of refilling, and is saved as 0.
  const refund = values.refund ?? String(price?.refund ?? 0);
  // By a refund of the whole receipt.
  const isBack = price?.sold?.restocked === true;
  // Overrides the switch without changing the draft, so the user's own choice is back as soon as
  // the receipt number no longer points to a restocked sale.
  const restocked = values.restocked && !isBack;
  // The suggested loss is the cost of goods that can't be sold again: 3 items at a cost of 4.20
  // give 12.60. It is 0 when they go back into stock now or already did through a refund. Flipping
  // the stock switch clears a typed loss, so this suggestion applies again.
  const loss = values.loss ?? String(product && !restocked && !isBack ? r2(product.cost * qty) : 0);

  // An untouched refund is read again on saving instead of taken from the screen, because the
  // shown price may still be loading or belong to the previous quantity. If that reading fails,
  // nothing is recorded. A typed refund needs no such request.
  const save = useAction(
    async (product: Product) =>
      api.returns.record({
        // First, because reading the price takes a moment.
        ...shownBranch(),
        productId: product.id,
        qty,
        reason,
        restocked,
        refund:
          values.refund === null
            ? (await readPrice(product, qty, receiptNo)).refund
            : Number(refund) || 0,
        loss: Number(loss) || 0,
        customerName: values.customer.trim() || null,
        receiptNo: receiptNo || null,
        note: values.note.trim() || null,
      }),
    {
      failure: 'The return was not saved.',
      // Takes the product from the arguments that the save was started with. Stock is reported as
      // raised only for a product whose stock is tracked, even if the switch was on.
      onDone(_, { name, unit, trackStock }) {
        toast.success(
          'Return recorded.',
          restocked && trackStock
            ? `${num(qty)} ${unit} of ${name} went back into stock.`
            : `${name} was not put back into stock.`,
        );
        onSaved();
      },
    },
  );

  return (
    <Panel
      title="Record a return"
      aside={
        <Button data-escape size="sm" variant="plain" icon="arrowLeft" onClick={onCancel}>
          Back to the list
        </Button>
      }
    >
      {product ? (
        <ChosenProduct
          product={product}
          onChange={() => set({ product: null, refund: null, loss: null })}
        />
      ) : (
        <ProductSearch onChoose={(product) => set({ product })} />
      )}
      <div className="grid items-start gap-x-4 gap-y-3 md:grid-cols-3">
        <Input
          ref={quantityField}
          label="Quantity returned"
          onFocus={({ target }) => target.select()}
          {...NUMBER_FIELD}
          suffix={product?.unit}
          {...field('quantity')}
        />
        <Select
          label="Reason"
          options={RETURN_REASONS.map((value) => ({ value, label: value }))}
          value={reason}
          onChange={({ target }) =>
            set({ reason: target.value, restocked: !SPOILED.includes(target.value) })
          }
        />
        <SwitchRow
          label="Put back into stock"
          hint={isBack ? 'A refund already returned it.' : 'It can be sold again'}
          className="self-end bg-surface"
          disabled={isBack}
          checked={restocked}
          onChange={(restocked) => set({ restocked, loss: null })}
        />
        <Input
          label="Refund given to the customer"
          hint={refundHint(price?.sold, qty)}
          {...NUMBER_FIELD}
          {...field('refund')}
          value={refund}
        />
        <Input
          label="Loss to the shop"
          hint={
            restocked || isBack
              ? 'Nothing is lost when it goes back on the shelf.'
              : 'What the shop paid for it, unless the dealer replaces it.'
          }
          {...NUMBER_FIELD}
          {...field('loss')}
          value={loss}
        />
        <Input label="Customer (optional)" maxLength={160} {...field('customer')} />
        <Input label="Receipt number (optional)" maxLength={40} {...field('receipt')} />
        <Input
          label="Note (optional)"
          maxLength={500}
          className="md:col-span-2"
          {...field('note')}
        />
      </div>
      <footer className="flex justify-end gap-2.5">
        <FormButtons
          onCancel={onCancel}
          icon="check"
          disabled={!product || qty <= 0}
          loading={save.busy}
          onClick={() => product && save.run(product)}
        >
          Save return
        </FormButtons>
      </footer>
    </Panel>
  );
}
