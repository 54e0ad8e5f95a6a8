// Gives out order numbers: the date and a running number that starts again each day, 260305-0001.
// Each till counts in a block of its own, because tills that sell at once can't ask each other.
import { randomInt } from 'node:crypto';
import { dayString, isoDay } from '@shared/days';
import { recordOf } from '@shared/values';
import type Database from 'better-sqlite3';
import { sql } from '../../database/sql';
import { RESTORED_SHOP_KEY, readStored, writeStored } from '../core/settings';

const BLOCK_KEY = 'internal:receiptBlock';
const BLOCK_SIZE = 1000;
/** The numbers of later tills have six digits: 457001 is the first of one of these blocks. */
const BLOCKS = Array.from({ length: 900 }, (_, index) => (100 + index) * BLOCK_SIZE);
/** The business's first till counts from 1. */
const FIRST_TILL = { start: 0, end: 20_000 };
/** A block is free again when it hasn't been used for so long, as after a computer was replaced. */
const KEEP_DAYS = 30;

const RUNNING_NUMBER = 'CAST(substr(order_no, 8) AS INTEGER)';

const dayPrefix = (day: string): string => `${day.slice(2).replaceAll('-', '')}-`;

const blockFrom = (start: number) => ({ start, end: start + BLOCK_SIZE });

/** At random, because tills that haven't synced yet would all find the same one to be the next. */
function chooseBlock(now: number) {
  const used = sql<number>(
    `SELECT DISTINCT ${RUNNING_NUMBER} / ${BLOCK_SIZE} * ${BLOCK_SIZE} FROM orders WHERE order_no > ?`,
  )
    .pluck()
    .all(dayPrefix(isoDay(-KEEP_DAYS, now)));
  const free = BLOCKS.filter((start) => !used.includes(start));
  const choice = free.length > 0 ? free : BLOCKS;
  const start = choice[randomInt(choice.length)] as number;
  writeStored(BLOCK_KEY, { start, chosenAt: now });
  return blockFrom(start);
}

function getBlock(now: number) {
  const { start } = recordOf(readStored(BLOCK_KEY));
  if (typeof start === 'number') return blockFrom(start);
  return readStored(RESTORED_SHOP_KEY) === undefined ? FIRST_TILL : chooseBlock(now);
}

/**
 * Two tills that hadn't synced can still have chosen the same block: the later one gives it up. Call
 * this for each bill that arrives from another till.
 */
export function leaveSharedBlock(orderNo: string, createdAt: number, db: Database.Database): void {
  const { start, chosenAt } = recordOf(readStored(BLOCK_KEY, db));
  const isInBlock =
    Math.floor(Number.parseInt(orderNo.slice(7), 10) / BLOCK_SIZE) * BLOCK_SIZE === start;
  if (isInBlock && createdAt < Number(chosenAt)) {
    sql('DELETE FROM settings WHERE key = ?', db).run(BLOCK_KEY);
  }
}

export function nextOrderNo(now: number): string {
  const day = dayPrefix(dayString(now));
  const highest = sql<number | null>(
    `SELECT MAX(number) FROM (SELECT ${RUNNING_NUMBER} AS number FROM orders
       WHERE order_no >= ? AND order_no < ?) WHERE number BETWEEN ? AND ?`,
  ).pluck();
  for (let block = getBlock(now); ; block = chooseBlock(now)) {
    const last = highest.get(`${day}0`, `${day}:`, block.start, block.end) ?? block.start;
    if (last + 1 < block.end) return day + String(last + 1).padStart(4, '0');
  }
}
