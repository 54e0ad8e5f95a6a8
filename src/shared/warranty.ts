// Warranty and guarantee terms: validation, storage format, end date and printed text.
import { iso, isoDay, MONTH_NAMES } from './days';

const MAX_QTY_BY_UNIT = { day: 36_500, month: 1200, year: 100 } as const;

export interface WarrantyTerm {
  kind: 'warranty' | 'guarantee';
  qty: number;
  unit: keyof typeof MAX_QTY_BY_UNIT;
}

/** Builds a term from raw input, or returns null if it is invalid. Accepts "Months" for "month". */
export function cleanWarranty(kind: unknown, qty: unknown, unit: unknown): WarrantyTerm | null {
  const name = String(kind ?? '').toLowerCase();
  const per = String(unit ?? '')
    .toLowerCase()
    .replace(/s$/, '');
  const count = Math.floor(Number(qty));
  if (name !== 'warranty' && name !== 'guarantee') return null;
  if (per !== 'day' && per !== 'month' && per !== 'year') return null;
  if (!(count > 0)) return null;
  return { kind: name, qty: Math.min(count, MAX_QTY_BY_UNIT[per]), unit: per };
}

/** Serialises a term for storage on an order line: "warranty:1:year". */
export function packWarranty(term: WarrantyTerm | null): string | null {
  return term && `${term.kind}:${term.qty}:${term.unit}`;
}

export function unpackWarranty(packed: string | null | undefined): WarrantyTerm | null {
  const [kind, qty, unit] = (packed ?? '').split(':');
  return cleanWarranty(kind, qty, unit);
}

/** "6 months guarantee" */
export function warrantyText({ kind, qty, unit }: WarrantyTerm): string {
  return `${qty} ${unit}${qty === 1 ? '' : 's'} ${kind}`;
}

/** Returns the last covered day as "YYYY-MM-DD". */
export function warrantyEnds({ qty, unit }: WarrantyTerm, soldAt: number): string {
  if (unit === 'day') return isoDay(qty, soldAt);
  const sold = new Date(soldAt);
  const month = sold.getMonth() + (unit === 'year' ? qty * 12 : qty);
  const lastOfMonth = new Date(sold.getFullYear(), month + 1, 0).getDate();
  const day = Math.min(sold.getDate(), lastOfMonth);
  return iso(sold.getFullYear(), month, day);
}

/** Formats "2026-02-14" as "14 Feb 2026". */
function longDay(day: string): string {
  const [year, month, date] = day.split('-');
  return `${Number(date)} ${MONTH_NAMES[Number(month) - 1]?.slice(0, 3)} ${year}`;
}

/** The warranty text printed under an item on the bill. */
export function warrantyLine(term: WarrantyTerm, soldAt: number): string {
  return `${warrantyText(term)} · valid until ${longDay(warrantyEnds(term, soldAt))}`;
}
