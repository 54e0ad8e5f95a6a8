// Gives out order numbers: the date and a running number that starts again each day, 260305-0001.
// Each till counts in a block of its own, because tills that sell at once can't ask each other.
import { dayString } from '@shared/days';
import { sql } from '../../database/sql';
import { RESTORED_SHOP_KEY, readStored, writeStored } from '../core/settings';

const BLOCK_KEY = 'internal:receiptBlock';
const BLOCK_SIZE = 10_000;
/** The business's first till counts below this. */
const FIRST_BLOCK = 20_000;

/** The highest running number from `first` to `last`, of the order numbers between two texts. */
function highestNumber(from: string, to: string, first: number, last: number): number | null {
  // Cast to integers, because as text "10000" sorts before "9999".
  const running = 'CAST(substr(order_no, 8) AS INTEGER)';
  const row = sql<{ highest: number | null }>(
    `SELECT MAX(${running}) AS highest FROM orders
     WHERE order_no >= ? AND order_no < ? AND ${running} BETWEEN ? AND ?`,
  ).get(from, to, first, last);
  return row?.highest ?? null;
}

/**
 * A till that was set up from the owner's account takes the first block above all numbers that it
 * knows, at its first sale. Two tills that do so before they have synced can still get the same one.
 */
function getBlock(): number {
  const stored = readStored(BLOCK_KEY);
  if (typeof stored === 'number') return stored;
  if (readStored(RESTORED_SHOP_KEY) === undefined) return 0;
  const highest = highestNumber('0', ':', 0, Number.MAX_SAFE_INTEGER) ?? 0;
  const above = (Math.floor(highest / BLOCK_SIZE) + 1) * BLOCK_SIZE;
  const block = Math.max(FIRST_BLOCK, above);
  writeStored(BLOCK_KEY, block);
  return block;
}

export function nextOrderNo(now: number): string {
  const day = dayString(now).slice(2).replaceAll('-', '');
  const block = getBlock();
  const last = block === 0 ? FIRST_BLOCK - 1 : block + BLOCK_SIZE - 1;
  const highest = highestNumber(`${day}-`, `${day}-:`, block, last) ?? block;
  return `${day}-${String(highest + 1).padStart(4, '0')}`;
}
