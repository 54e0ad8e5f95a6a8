// Small components shared by the payment stages.
import type { ReactNode } from 'react';
import { money } from '../../lib/format';
import { cx, Icon } from '../../ui';

export function Heading({ children, note }: { children: ReactNode; note?: string }) {
  return (
    <h3 className="text-sm font-semibold text-ink">
      {children}
      {note && <span className="font-normal text-muted">{note}</span>}
    </h3>
  );
}

/** Shrinks to fit its container, because a clipped amount reads as a different amount. */
export function Amount({ value, size }: { value: number; size: number }) {
  const text = money(value);
  const fontSize = `min(${size}px, ${Math.round(150 / text.length)}cqw)`;
  return (
    <span className="@container block w-full">
      <span
        style={{ fontSize, lineHeight: `${Math.round(size * 1.15)}px` }}
        className="block font-extrabold tracking-tight whitespace-nowrap"
      >
        {text}
      </span>
    </span>
  );
}

/** Large enough to be read across the counter. */
export function ChangePanel({ label, amount }: { label: string; amount: number }) {
  return (
    <div className="rounded-tile bg-brand-soft px-6 py-4 text-brand-ink">
      <p className="text-base font-semibold">{label}</p>
      <Amount value={amount} size={72} />
    </div>
  );
}

export function Unrecorded({ amount }: { amount: number }) {
  return (
    <p
      role="alert"
      className="flex items-start gap-3 rounded-card bg-danger-soft px-5 py-4 text-base font-semibold text-danger"
    >
      <Icon name="warning" size={20} className="mt-0.5" />
      <span className="text-balance">
        {money(amount)} was taken and is not recorded yet. Try again.
      </span>
    </p>
  );
}

export interface RowProps {
  label: string;
  value: string;
  tone?: 'muted' | 'good';
}

export function Row({ label, value, tone = 'muted' }: RowProps) {
  return (
    <div
      className={cx(
        'flex justify-between gap-4 leading-7',
        tone === 'good' ? 'font-semibold text-brand-ink' : 'text-muted',
      )}
    >
      <dt>{label}</dt>
      <dd>{value}</dd>
    </div>
  );
}
