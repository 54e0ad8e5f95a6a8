// Gives out order numbers: the date and a running number that starts again each day, 260305-0001.
// Each till counts in a block of its own, because tills that sell at once can't ask each other.
import { dayString } from '@shared/days';
import { sql } from '../../database/sql';
import { RESTORED_SHOP_KEY, readStored, writeStored } from '../core/settings';

const BLOCK_KEY = 'internal:receiptBlock';
const BLOCK_SIZE = 10_000;
/** The business's first till counts below this. */
const FIRST_BLOCK = 20_000;

/** The highest running number of the order numbers that begin with `prefix` and go on with a digit. */
function highestNumber(prefix: string, condition = 'TRUE'): number {
  // Cast to integers, because as text "10000" sorts before "9999".
  const row = sql<{ highest: number | null }>(
    `SELECT MAX(CAST(substr(order_no, 8) AS INTEGER)) AS highest FROM orders
     WHERE order_no >= ? AND order_no < ? AND ${condition}`,
  ).get(`${prefix}0`, `${prefix}:`);
  return row?.highest ?? 0;
}

/** Comparing text is cheaper than casting twice: five digits from 20000 on belong to other tills. */
const IS_BELOW_BLOCKS = `(substr(order_no, 8, 1) < '2' OR length(order_no) = 11)`;

/**
 * A till that was set up from the owner's account takes the first block above all numbers that it
 * knows, at its first sale. Two tills that do so before they have synced can still get the same one.
 */
function getBlock(): number {
  const stored = readStored(BLOCK_KEY);
  if (typeof stored === 'number') return stored;
  if (readStored(RESTORED_SHOP_KEY) === undefined) return 0;
  const above = (Math.floor(highestNumber('') / BLOCK_SIZE) + 1) * BLOCK_SIZE;
  const block = Math.max(FIRST_BLOCK, above);
  writeStored(BLOCK_KEY, block);
  return block;
}

export function nextOrderNo(now: number): string {
  const day = `${dayString(now).slice(2).replaceAll('-', '')}-`;
  const block = getBlock();
  // The block's first digits. Shorter numbers that begin with them are lower, so they don't count.
  const highest =
    block === 0 ? highestNumber(day, IS_BELOW_BLOCKS) : highestNumber(day + block / BLOCK_SIZE);
  return day + String(Math.max(highest, block) + 1).padStart(4, '0');
}
