// Housekeeping rules that both processes need: who may do what, and the cleaning checklist.
import type { Role } from './roles';
import { MANAGERS } from './roles';
import type { Checklist } from './routes/housekeeping';
import { isRecord } from './values';

const RECEPTION: readonly Role[] = ['cashier', ...MANAGERS];
const WORKERS: readonly Role[] = [...RECEPTION, 'room_service', 'waitress'];

/** Reception assigns tasks, approves rooms and hands found property back. */
export const isReception = (role: Role | undefined) => RECEPTION.some((each) => each === role);

/** Whether the role may use housekeeping at all, and be assigned a task. */
export const isWorker = (role: Role | undefined) => WORKERS.some((each) => each === role);

export const CLEANING_CHECKS = [
  'Linen changed',
  'Bathroom cleaned',
  'Surfaces cleaned',
  'Supplies replenished',
] as const;

/** Returns exactly the known checks; each is done only if the value holds `true` for it. */
export const cleanChecklist = (value: unknown): Checklist =>
  Object.fromEntries(
    CLEANING_CHECKS.map((check) => [check, isRecord(value) && value[check] === true]),
  );

export const isChecklistDone = (checklist: Checklist): boolean =>
  CLEANING_CHECKS.every((check) => checklist[check]);

export const MAX_NOTE_CHARS = 500;
export const MAX_CLAIMANT_CHARS = 150;
