// A clinic's patients, and its doctors.
import type { ClinicDoctor, ClinicPatient } from '@shared/routes/clinic';
import { digitsOf, recordOf } from '@shared/values';
import type { VendorDb } from '../../db';
import { HttpError, textField } from '../../http';
import type { ShopContext } from '../../router';
import { newId } from '../../secrets';
import { getStaff } from '../staff';

export const PATIENT_TABLES = `
  CREATE TABLE IF NOT EXISTS clinic_patients (
    id TEXT PRIMARY KEY, shop_id TEXT NOT NULL REFERENCES shops ON DELETE CASCADE,
    name TEXT NOT NULL, age INTEGER, sex TEXT NOT NULL, phone TEXT, address TEXT,
    phone_digits TEXT NOT NULL);`;

const SELECT = 'SELECT id, name, age, sex, phone, address FROM clinic_patients';
const MAX_MATCHES = 8;

/** The active staff with the doctor role, as the tills last reported them. */
export const listDoctors = ({ db, shop }: ShopContext): ClinicDoctor[] =>
  getStaff(db, shop.id)
    .users.filter(({ role, active }) => role === 'doctor' && active)
    .map(({ id, name }) => ({ id: textField(id), name: textField(name) }))
    .sort((a, b) => a.name.localeCompare(b.name));

export function requirePatient(db: VendorDb, shopId: string, id: string): ClinicPatient {
  const patient = db.get<ClinicPatient>(`${SELECT} WHERE shop_id = ? AND id = ?`, shopId, id);
  if (!patient) throw new HttpError(404, 'This clinic has no such patient.');
  return patient;
}

/** Matches part of the name, or of the phone number however it is spaced. */
export function searchPatients({ db, shop, body }: ShopContext): ClinicPatient[] {
  const term = textField(body.term);
  const digits = digitsOf(term);
  return db.all(
    `${SELECT} WHERE shop_id = ? AND (instr(lower(name), lower(?)) OR instr(phone_digits, ?))
     ORDER BY name COLLATE NOCASE LIMIT ${MAX_MATCHES}`,
    shop.id,
    term || null,
    digits.length >= 4 ? digits : null,
  );
}

export function readPatient(value: unknown): Omit<ClinicPatient, 'id'> {
  const { name, age = null, sex, phone, address } = recordOf(value);
  if (!textField(name)) throw new HttpError(400, "Enter the patient's name.");
  if (age !== null && (typeof age !== 'number' || age < 0 || age > 130)) {
    throw new HttpError(400, 'The age must be between 0 and 130.');
  }
  return {
    name: textField(name),
    age: age === null ? null : Math.floor(age),
    sex: sex === 'male' || sex === 'female' ? sex : 'other',
    phone: textField(phone) || null,
    address: textField(address) || null,
  };
}

/** Updates a returning patient, or adds one when `patientId` is empty. Returns the id. */
export function savePatient(
  { db, shop }: ShopContext,
  patientId: string,
  { name, age, sex, phone, address }: Omit<ClinicPatient, 'id'>,
): string {
  const id = patientId ? requirePatient(db, shop.id, patientId).id : newId();
  db.run(
    `INSERT INTO clinic_patients VALUES (?, ?, ?, ?, ?, ?, ?, ?)
     ON CONFLICT (id) DO UPDATE SET name = excluded.name, age = excluded.age, sex = excluded.sex,
       phone = excluded.phone, address = excluded.address, phone_digits = excluded.phone_digits`,
    ...[id, shop.id, name, age, sex, phone, address, digitsOf(phone ?? '')],
  );
  return id;
}
