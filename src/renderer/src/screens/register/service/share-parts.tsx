// The parts of the split bill: its progress, the tiles of the shares, and the custom amount.
import { r2 } from '@shared/money';
import type { Payment } from '@shared/routes/orders';
import { digitsOf } from '@shared/values';
import { plural } from '@shared/words';
import { money } from '../../../lib/format';
import { Badge, Button, cx, Form, Icon, Input, Meter, Panel } from '../../../ui';
import { paidForShare, paidOf, type Share } from './shares';

export function Progress({ total, payments }: { total: number; payments: readonly Payment[] }) {
  const paid = paidOf(payments);
  return (
    <Panel dense>
      <p className="flex flex-wrap justify-between gap-x-3 font-semibold">
        <span className="text-muted">Settlement progress</span>
        {money(paid)} of {money(total)}
      </p>
      <Meter fraction={total > 0 ? paid / total : 0} />
      <div className="flex flex-wrap gap-1.5 empty:hidden">
        {payments.map(({ id, meta, method, amount }) => (
          <Badge key={id} icon="check">
            {String(meta.share ?? method)} · {money(amount)}
          </Badge>
        ))}
      </div>
    </Panel>
  );
}

interface TakeProps {
  disabled: boolean;
  onTake: (share: Share) => void;
}

interface ShareTilesProps extends TakeProps {
  shares: readonly Share[];
  payments: readonly Payment[];
}

export function ShareTiles({ shares, payments, disabled, onTake }: ShareTilesProps) {
  return (
    <ul aria-label="Shares" className="grid grid-cols-2 gap-3 md:grid-cols-4">
      {shares.map((share) => {
        const { label, amount, lines } = share;
        const paid = paidForShare(payments, label);
        const isPaid = paid !== null;
        return (
          <li key={label}>
            <button
              type="button"
              disabled={disabled || isPaid || amount <= 0}
              onClick={() => onTake(share)}
              className={cx(
                'control press flex size-full flex-col gap-1 rounded-card border p-3.5 text-left',
                isPaid
                  ? 'border-brand bg-brand-soft opacity-100!'
                  : 'border-line shadow-card hover:border-brand',
              )}
            >
              <span className="mb-1 flex w-full items-center justify-between">
                <span
                  className={cx(
                    'grid size-9 place-items-center rounded-full text-base font-bold',
                    isPaid ? 'bg-brand text-on-brand' : 'bg-brand-soft text-brand-ink',
                  )}
                >
                  {isPaid ? <Icon name="check" size={18} strokeWidth={2.6} /> : digitsOf(label)}
                </span>
                <Badge tone={isPaid ? 'brand' : 'muted'}>{isPaid ? 'Paid' : 'Pending'}</Badge>
              </span>
              <span className="flex w-full flex-wrap items-baseline justify-between gap-x-2 font-semibold">
                {label}{' '}
                {lines && (
                  <span className="text-xs font-normal text-muted">{plural(lines, 'item')}</span>
                )}
              </span>
              <span className="text-2xl font-bold wrap-anywhere">{money(paid ?? amount)}</span>
            </button>
          </li>
        );
      })}
    </ul>
  );
}

interface CustomShareProps extends TakeProps {
  value: string;
  onChange: (text: string) => void;
  remaining: number;
}

export function CustomShare({ value, onChange, remaining, disabled, onTake }: CustomShareProps) {
  const amount = r2(Number(value) || 0);
  return (
    <Form
      noValidate
      // Side by side in short windows, so that "Take" is in view.
      className="mx-auto flex w-full max-w-md flex-col gap-3 md:flat:grid md:flat:max-w-none md:flat:grid-cols-2 md:flat:gap-x-6 md:flat:*:first:row-span-2"
      onSubmit={() => onTake({ label: `Custom ${money(amount)}`, amount })}
    >
      <Input
        label="Amount for this guest"
        type="number"
        inputMode="decimal"
        step={0.01}
        min={0}
        max={remaining}
        suffix={money(remaining)}
        hint={`Anything up to the outstanding ${money(remaining)}.`}
        value={value}
        onChange={({ target }) => onChange(target.value)}
        data-autofocus
      />
      <div className="grid grid-cols-4 gap-2">
        {[25, 50, 75, 100].map((percent) => (
          <Button key={percent} onClick={() => onChange(((remaining * percent) / 100).toFixed(2))}>
            {percent === 100 ? 'All' : `${percent}%`}
          </Button>
        ))}
      </div>
      <Button
        block
        type="submit"
        variant="primary"
        className="h-12"
        disabled={disabled || amount <= 0}
      >
        Take {money(amount)}
      </Button>
    </Form>
  );
}
