// Small components shared by the payment stages.
import { describeGivenBack, type MethodAmount } from '@shared/given-back';
import type { ReactNode } from 'react';
import { money } from '../../lib/format';
import { Button, type ButtonProps, Icon, Spinner } from '../../ui';
import type { Ticket } from './recorder/ticket';

/** A stage that charges a ticket. Its screen learns of the payment through `useRecorded`. */
export interface StageProps {
  ticket: Ticket;
  onBack: () => void;
}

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

interface GiveBackPanelProps {
  /** Names the amount if it is all cash. */
  label: string;
  rows: readonly MethodAmount[];
}

/** Says by which method the money goes back, since the till sends nothing to a terminal or gateway. */
export function GiveBackPanel({ label, rows }: GiveBackPanelProps) {
  const [first] = rows;
  if (!first) return null;
  if (rows.length === 1 && first.method === 'cash') {
    return <ChangePanel label={label} amount={first.amount} />;
  }
  return (
    <p className="rounded-tile bg-brand-soft px-6 py-5 text-3xl leading-snug font-extrabold text-balance text-brand-ink">
      Give back {describeGivenBack(rows, money)}
    </p>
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

export function BackButton({ children = 'Back', ...rest }: ButtonProps) {
  return (
    <Button size="lg" icon="chevronLeft" className="px-5!" {...rest}>
      {children}
    </Button>
  );
}

export function StatusLine({ children }: { children?: ReactNode }) {
  return (
    <p role="status" className="flex items-center gap-2.5 text-base font-semibold text-brand-ink">
      <Spinner size={18} />
      {children}
    </p>
  );
}

export function Waiting({ children }: { children?: ReactNode }) {
  return (
    <div className="grid min-h-88 place-items-center">
      <StatusLine>{children}</StatusLine>
    </div>
  );
}

/** Brand marks are drawn for white, in both themes. */
export function BrandPlate({ children }: { children: ReactNode }) {
  return (
    <span className="grid shrink-0 place-items-center rounded-field border border-line bg-paper px-3 py-2">
      {children}
    </span>
  );
}

export interface QrLayoutProps {
  code: ReactNode;
  mark: ReactNode;
  title: string;
  text: string;
  amount: number;
  /** Shown opposite the amount's label. */
  detail?: string;
  children: ReactNode;
}

/** A code for the customer to scan, with the amount and the cashier's controls beside it. */
export function QrLayout({ code, mark, title, text, amount, detail, children }: QrLayoutProps) {
  return (
    <div className="grid grid-cols-[auto_minmax(0,1fr)] gap-8 narrow:grid-cols-1">
      <div className="flex flex-col items-center gap-2">{code}</div>
      <div className="flex min-w-0 flex-col gap-3.5">
        <div>
          <div className="flex items-center gap-3">
            <BrandPlate>{mark}</BrandPlate>
            <h3 className="text-xl font-bold text-ink">{title}</h3>
          </div>
          <p className="mt-2 leading-relaxed wrap-anywhere text-muted">{text}</p>
        </div>
        <div className="rounded-card border border-line bg-raised px-5 py-3">
          <p className="flex justify-between gap-4 text-sm text-muted">
            <span>Amount</span>
            <span>{detail}</span>
          </p>
          <Amount value={amount} size={44} />
        </div>
        {children}
      </div>
    </div>
  );
}
