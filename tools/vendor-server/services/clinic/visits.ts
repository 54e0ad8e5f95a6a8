// How visits are stored and read, and which step may follow which.
import type { ClinicVisit, VisitStatus } from '@shared/routes/clinic';
import { HttpError, textField } from '../../http';
import type { ShopContext } from '../../router';
import { requirePatient } from './patients';

export const VISIT_TABLES = `
  CREATE TABLE IF NOT EXISTS clinic_visits (
    id TEXT PRIMARY KEY, shop_id TEXT NOT NULL REFERENCES shops ON DELETE CASCADE,
    patient_id TEXT NOT NULL, doctor_id TEXT NOT NULL, token_day TEXT NOT NULL,
    status TEXT NOT NULL, changed_at INTEGER NOT NULL, json TEXT NOT NULL);
  CREATE INDEX IF NOT EXISTS clinic_visits_day ON clinic_visits (shop_id, token_day);
  CREATE INDEX IF NOT EXISTS clinic_visits_status ON clinic_visits (shop_id, status, changed_at);
  CREATE INDEX IF NOT EXISTS clinic_visits_patient ON clinic_visits (patient_id);`;

export interface Visit extends ClinicVisit {
  doctorId: string;
  /** When the status last changed. */
  changedAt: number;
  bedId?: string;
  /** Fixed at admission, so that the bill survives the bed's removal. */
  bedRate?: number;
  dischargedAt?: number;
  orderId?: string;
}

/** Lists the shop's visits that meet an SQL condition, oldest first. */
export function selectVisits(
  { db, shop }: ShopContext,
  condition: string,
  ...values: (string | number)[]
): Visit[] {
  return db
    .all<{ patientId: string; json: string }>(
      `SELECT patient_id AS patientId, json FROM clinic_visits
       WHERE shop_id = ? AND (${condition}) ORDER BY rowid`,
      shop.id,
      ...values,
    )
    .map(({ patientId, json }) => ({
      ...JSON.parse(json),
      patient: requirePatient(db, shop.id, patientId),
    }));
}

export function saveVisit({ db, shop }: ShopContext, changed: Visit): Visit {
  const visit = { ...changed, revision: (changed.revision ?? 0) + 1 };
  const { patient, ...stored } = visit;
  db.run(
    `INSERT INTO clinic_visits VALUES (?, ?, ?, ?, ?, ?, ?, ?) ON CONFLICT (id) DO UPDATE SET
       status = excluded.status, changed_at = excluded.changed_at, json = excluded.json`,
    ...[visit.id, shop.id, patient.id, visit.doctorId, visit.tokenDay, visit.status],
    visit.changedAt,
    JSON.stringify(stored),
  );
  return visit;
}

/** The visit that the request names in `id`. */
export function requireVisit(context: ShopContext): Visit {
  const [visit] = selectVisits(context, 'id = ?', textField(context.body.id));
  if (!visit) throw new HttpError(404, 'This clinic has no such visit.');
  return visit;
}

const STATE_OF: Record<VisitStatus, string> = {
  waiting: 'is still waiting for the doctor',
  with_doctor: 'is with the doctor',
  admitted: 'is already admitted',
  to_bill: 'has already been sent to reception',
  billing: 'already has a bill open at the till',
  closed: 'has already paid',
  cancelled: 'is no longer waiting: the visit was cancelled',
};

export function assertStatus({ status, patient }: Visit, ...allowed: VisitStatus[]): void {
  if (!allowed.includes(status)) throw new HttpError(409, `${patient.name} ${STATE_OF[status]}.`);
}

/** Refuses a change that builds on an older visit: it would undo what a colleague has saved. */
export function assertLatest({ body }: ShopContext, { patient, revision }: Visit): void {
  if (body.revision === undefined || body.revision === revision) return;
  throw new HttpError(409, `A colleague has just changed the visit of ${patient.name}. Try again.`);
}

/** The statuses from which a till may move a visit to each status. */
const STEPS = {
  cancelled: ['waiting'],
  with_doctor: ['waiting'],
  admitted: ['with_doctor'],
  to_bill: ['with_doctor', 'admitted'],
  billing: ['to_bill'],
} satisfies Partial<Record<VisitStatus, VisitStatus[]>>;

/** A step that was already taken succeeds again, for a till that lost the first response. */
export function moveVisit(
  context: ShopContext,
  visit: Visit,
  status: keyof typeof STEPS,
  changes: Partial<Visit> = {},
): Visit {
  const isRepeat =
    visit.status === status &&
    (changes.bedId ?? visit.bedId) === visit.bedId &&
    (changes.orderId ?? visit.orderId) === visit.orderId;
  if (isRepeat) return visit;
  assertStatus(visit, ...STEPS[status]);
  assertLatest(context, visit);
  return saveVisit(context, { ...visit, ...changes, status, changedAt: Date.now() });
}
