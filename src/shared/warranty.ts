// Warranty and guarantee terms: how long a product is covered, in words and as a date.
import { iso, isoDay, MONTH_NAMES } from './days';

const MOST = { day: 36_500, month: 1200, year: 100 } as const;

export interface WarrantyTerm {
  kind: 'warranty' | 'guarantee';
  qty: number;
  unit: keyof typeof MOST;
}

/** The term that these values name, or null when they name none. Accepts "Months" for "month". */
export function cleanWarranty(kind: unknown, qty: unknown, unit: unknown): WarrantyTerm | null {
  const name = String(kind ?? '').toLowerCase();
  const per = String(unit ?? '')
    .toLowerCase()
    .replace(/s$/, '');
  const count = Math.floor(Number(qty));
  if (name !== 'warranty' && name !== 'guarantee') return null;
  if (per !== 'day' && per !== 'month' && per !== 'year') return null;
  if (!(count > 0)) return null;
  return { kind: name, qty: Math.min(count, MOST[per]), unit: per };
}

/** The form in which an order line keeps the term it was sold with. */
export function packWarranty(term: WarrantyTerm | null): string | null {
  return term && `${term.kind}:${term.qty}:${term.unit}`;
}

export function unpackWarranty(packed: string | null | undefined): WarrantyTerm | null {
  const [kind, qty, unit] = (packed ?? '').split(':');
  return cleanWarranty(kind, qty, unit);
}

/** "6 months guarantee" */
function warrantyText({ kind, qty, unit }: WarrantyTerm): string {
  return `${qty} ${unit}${qty === 1 ? '' : 's'} ${kind}`;
}

/** The last day covered, YYYY-MM-DD, for a sale at `soldAt`. */
export function warrantyEnds({ qty, unit }: WarrantyTerm, soldAt: number): string {
  if (unit === 'day') return isoDay(qty, soldAt);
  const sold = new Date(soldAt);
  const month = sold.getMonth() + (unit === 'year' ? qty * 12 : qty);
  const lastOfMonth = new Date(sold.getFullYear(), month + 1, 0).getDate();
  const day = Math.min(sold.getDate(), lastOfMonth);
  return iso(sold.getFullYear(), month, day);
}

/** "2026-02-14" as "14 Feb 2026". */
function longDay(day: string): string {
  const [year, month, date] = day.split('-');
  return `${Number(date)} ${MONTH_NAMES[Number(month) - 1]?.slice(0, 3)} ${year}`;
}

/** What a bill prints under the line. */
export function warrantyLine(term: WarrantyTerm, soldAt: number): string {
  return `${warrantyText(term)} · valid until ${longDay(warrantyEnds(term, soldAt))}`;
}
