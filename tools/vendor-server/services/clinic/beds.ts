// The wards' beds, and admitting a patient to one.
import { hasRole } from '@shared/roles';
import type { ClinicBed } from '@shared/routes/clinic';
import { recordOf } from '@shared/values';
import { amountField, HttpError, textField } from '../../http';
import type { ShopContext } from '../../router';
import { newId } from '../../secrets';
import { moveVisit, requireVisit, selectVisits, type Visit } from './visits';

export const BED_TABLES = `
  CREATE TABLE IF NOT EXISTS clinic_beds (
    id TEXT PRIMARY KEY, shop_id TEXT NOT NULL REFERENCES shops ON DELETE CASCADE,
    ward TEXT NOT NULL COLLATE NOCASE, name TEXT NOT NULL COLLATE NOCASE, rate REAL NOT NULL,
    UNIQUE (shop_id, ward, name));`;

export function listBeds(context: ShopContext): ClinicBed[] {
  const admitted = selectVisits(context, `status = 'admitted'`);
  return context.db
    .all<ClinicBed>(
      'SELECT id, ward, name, rate FROM clinic_beds WHERE shop_id = ? ORDER BY rowid',
      context.shop.id,
    )
    .map((bed) => ({ ...bed, visitId: admitted.find(({ bedId }) => bedId === bed.id)?.id }));
}

function assertIsManager({ body }: ShopContext): void {
  if (!hasRole(textField(recordOf(body.user).role), 'manager')) {
    throw new HttpError(403, 'Only a manager can change the beds.');
  }
}

export function saveBed(context: ShopContext): ClinicBed[] {
  const { db, shop, body } = context;
  assertIsManager(context);
  const typedWard = textField(body.ward);
  const name = textField(body.name);
  if (!typedWard || !name) throw new HttpError(400, 'Name the ward and the bed.');
  // A ward is only the name that its beds share, so "general" joins "General".
  const ward =
    db.get<{ ward: string }>(
      'SELECT ward FROM clinic_beds WHERE shop_id = ? AND ward = ?',
      shop.id,
      typedWard,
    )?.ward ?? typedWard;
  const added = db.run(
    'INSERT INTO clinic_beds VALUES (?, ?, ?, ?, ?) ON CONFLICT DO NOTHING',
    ...[newId(), shop.id, ward, name, amountField(body.rate, 'The daily rate')],
  );
  if (!added) throw new HttpError(409, `${ward} already has a bed named ${name}.`);
  return listBeds(context);
}

export function deleteBed(context: ShopContext): ClinicBed[] {
  assertIsManager(context);
  const bed = listBeds(context).find(({ id }) => id === context.body.id);
  if (bed?.visitId) throw new HttpError(409, `A patient is in ${bed.name}. Discharge them first.`);
  if (bed) context.db.run('DELETE FROM clinic_beds WHERE id = ?', bed.id);
  return listBeds(context);
}

export function admit(context: ShopContext): Visit {
  const visit = requireVisit(context);
  const bed = listBeds(context).find(({ id }) => id === context.body.bedId);
  if (!bed) throw new HttpError(404, 'That bed has been removed. Choose another.');
  if (bed.visitId && bed.visitId !== visit.id) {
    throw new HttpError(409, `${bed.name} has just been taken. Choose another bed.`);
  }
  return moveVisit(context, visit, 'admitted', {
    admittedAt: Date.now(),
    bedId: bed.id,
    bedLabel: `${bed.ward} · ${bed.name}`,
    bedRate: bed.rate,
  });
}
