// Staff accounts and branches in the form in which a business's tills share them.
import { type Json, textOf } from '@shared/values';
import { flag, nullableText, numberOrZero } from '../vendor/fields';
import { pictureName } from '../vendor/files';

/** The order of the fields is part of the fingerprint. Sign-in counters and locks stay local. */
export const staffRow = (row: Json) => ({
  id: textOf(row.id),
  name: textOf(row.name),
  role: nullableText(row.role) ?? 'cashier',
  pin_hash: textOf(row.pin_hash),
  pin_salt: textOf(row.pin_salt),
  password_hash: nullableText(row.password_hash),
  password_salt: nullableText(row.password_salt),
  email: nullableText(row.email),
  phone: nullableText(row.phone),
  // The owner's photo travels with the pulse.
  photo: row.role === 'owner' ? null : pictureName(row.photo),
  shift: nullableText(row.shift),
  hourly_rate: numberOrZero(row.hourly_rate),
  branch: nullableText(row.branch),
  active: flag(row.active),
  must_change: flag(row.must_change),
  created_at: numberOrZero(row.created_at),
});

export const branchRow = (row: Json) => ({
  id: textOf(row.id),
  name: textOf(row.name),
  created_at: numberOrZero(row.created_at),
});

export type WireStaff = ReturnType<typeof staffRow>;
export type WireBranch = ReturnType<typeof branchRow>;
