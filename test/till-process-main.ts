// The child side of `startTillProcess`.
import { messageOf } from '@shared/values';
import { sql } from '../src/main/database/sql';
import { stopSyncTimers } from './linked-till';
import { startTill } from './till';
import type { TillRequest } from './till-process';

// Without this, a till could outlive a test run that ended without stopping it.
process.on('disconnect', () => process.exit());

const RealDate = Date;
let clockShift = 0;
// Shifts only the current time: a date built from given parts stays as it is. With a shift of
// 3,600,000, `new Date()` is an hour ahead.
globalThis.Date = class extends RealDate {
  constructor(...parts: []) {
    if (parts.length > 0) super(...parts);
    else super(RealDate.now() + clockShift);
  }
  static override now = () => RealDate.now() + clockShift;
} as DateConstructor;

const [userData, stepsPath, ...flags] = process.argv.slice(2);
const till = await startTill({ userData });
if (flags.includes('--no-sync-timers')) stopSyncTimers();
const steps = stepsPath ? await import(stepsPath) : {};
steps.start?.(till);
const methods = {
  ask: till.ask,
  query: (text: string) => sql(text).all(),
  shiftClock(ms: number) {
    clockShift = ms;
  },
  call: (name: string, args: unknown[]) => steps[name](...args),
};

process.on('message', async ({ id, method, args }: TillRequest) => {
  try {
    process.send?.({ id, data: await Reflect.apply(methods[method], null, args) });
  } catch (error) {
    process.send?.({ id, error: messageOf(error) });
  }
});
// Sent once the listener above is in place, so no request gets lost. The parent numbers its
// requests from 1, which leaves 0 free.
process.send?.({ id: 0 });
