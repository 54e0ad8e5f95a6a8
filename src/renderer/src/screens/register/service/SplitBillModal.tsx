// Settles one ticket in several payments: by seat, evenly, or in amounts of the guests' choosing.
import { BALANCE_TOLERANCE, r2 } from '@shared/money';
import { useState } from 'react';
import { useCart } from '../../../features/cart/cart';
import { PaymentModal } from '../../../features/payment';
import { money } from '../../../lib/format';
import { useApp, useDraft } from '../../../state';
import { Badge, Button, EmptyState, Modal, Notice, Segmented } from '../../../ui';
import { CustomShare, Progress, ShareTiles } from './share-parts';
import { chargeLeft, evenShares, remainingOf, type Share, seatShares } from './shares';
import { type SplitBillProps, useSplitBill } from './use-split-bill';

const STRATEGIES = [
  { value: 'seat', label: 'By seat' },
  { value: 'even', label: 'Split evenly' },
  { value: 'custom', label: 'Custom amount' },
] as const;

const WAYS = [2, 3, 4, 5, 6, 8].map((value) => ({ value, label: value }));

export function SplitBillModal(props: SplitBillProps) {
  const { open, onClose } = props;
  const { order, busy, share, take, checkShare, closeShare, onSettled } = useSplitBill(props);
  // Kept between openings, unlike what was chosen for the last party.
  const [strategy, setStrategy] = useState<(typeof STRATEGIES)[number]['value']>('seat');
  const form = useDraft({ ways: null as number | null, amount: '' }, { open });
  const lines = useCart((cart) => cart.lines);
  const guests = useCart((cart) => cart.guests);
  const tableLabel = useCart((cart) => cart.tableLabel);
  const cartTotal = useCart((cart) => cart.totals.total);
  const cartPaid = useCart((cart) => cart.paid);
  const settings = useApp((app) => app.settings);

  const payments = order?.payments ?? [];
  const total = order?.total ?? cartTotal;
  const remaining = order ? remainingOf(order) : r2(Math.max(0, cartTotal - cartPaid));
  const isSettled = remaining <= BALANCE_TOLERANCE;
  const isLocked = busy || isSettled;
  const ways = form.values.ways ?? Math.max(2, guests);
  const shares =
    strategy === 'even' ? evenShares(total, payments, ways) : seatShares(lines, settings);
  const serviceCharge = order?.serviceCharge ?? 0;
  const left =
    strategy === 'seat' ? chargeLeft(shares, payments, { serviceCharge, remaining }) : null;
  const charge = (next: Share) =>
    take({ ...next, amount: Math.min(next.amount, remaining) }, remaining);

  return (
    <>
      <Modal
        open={open && !share}
        onClose={onClose}
        size="lg"
        icon="split"
        title="Split the bill"
        subtitle={
          order ? `Receipt ${order.orderNo} · ${tableLabel ?? 'Table'}` : 'Preparing the bill…'
        }
        badge={
          <Badge tone={isSettled ? 'brand' : 'warn'}>
            {isSettled ? 'Fully settled' : `${money(remaining)} outstanding`}
          </Badge>
        }
        footer={
          <>
            <p className="flex-1 text-xs text-muted">
              Table total <span className="block text-xl font-bold text-ink">{money(total)}</span>
            </p>
            <Button onClick={onClose}>Close</Button>
            <Button
              size="lg"
              variant="primary"
              icon="card"
              className="max-sm:w-full max-sm:px-3"
              disabled={busy}
              onClick={() => charge({ label: 'Remaining balance', amount: remaining })}
            >
              {isSettled ? 'Finish the sale' : `Charge the remaining ${money(remaining)}`}
            </Button>
          </>
        }
      >
        <div className="flex min-h-84 flex-col gap-4 flat:min-h-80 flat:gap-2.5">
          <Segmented
            block
            aria-label="How to split"
            className="max-sm:*:flex-auto max-sm:*:px-1.5 max-sm:*:text-xs"
            value={strategy}
            onChange={setStrategy}
            options={STRATEGIES}
          />
          <Progress total={total} payments={payments} />
          {left && (
            <Notice title="Every seat has paid.">
              {left === 'all'
                ? `The ${money(remaining)} outstanding is the service charge.`
                : `The ${money(remaining)} outstanding includes the service charge of ${money(serviceCharge)}.`}
            </Notice>
          )}
          {strategy === 'even' && (
            <div className="flex flex-wrap items-center gap-x-3 gap-y-1.5">
              <span className="font-semibold text-muted">Split between</span>
              <Segmented
                aria-label="Split between"
                value={ways}
                onChange={(ways) => form.set({ ways })}
                options={WAYS}
              />
            </div>
          )}
          {strategy === 'custom' ? (
            <CustomShare
              value={form.values.amount}
              onChange={(amount) => form.set({ amount })}
              remaining={remaining}
              disabled={isLocked}
              onTake={charge}
            />
          ) : shares.length > 0 ? (
            <ShareTiles shares={shares} payments={payments} disabled={isLocked} onTake={charge} />
          ) : (
            <EmptyState
              className="py-2!"
              icon="chair"
              title="No items are assigned to a seat yet."
              detail="Tap a line on the ticket to give it a seat, or split evenly instead."
            />
          )}
        </div>
      </Modal>
      <PaymentModal
        open={share !== null}
        seat={share?.seat}
        // With nothing left to charge, the whole ticket is closed instead of a share.
        amountOverride={share?.amount || undefined}
        tenderMeta={{ share: share?.label }}
        prepare={checkShare}
        onClose={closeShare}
        onPaid={onSettled}
      />
    </>
  );
}
