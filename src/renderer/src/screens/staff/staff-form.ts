// The staff editor's fields, and the requests that are built from them.
import type { Role } from '@shared/roles';
import type { Branch } from '@shared/routes/branches';
import type { StaffInput, StaffPatch, User } from '@shared/routes/staff';
import { EMPTY_PIN, type PinEntry } from './NewPinPad';

export interface StaffForm {
  name: string;
  role: Role;
  branch: string;
  ageGroup: string;
  email: string;
  phone: string;
  photo: string | null;
  /** Null keeps the stored PIN. */
  pin: PinEntry | null;
  password: string;
  shift: string;
  rate: string;
}

export function toForm(user: User | null, branches: readonly Branch[]): StaffForm {
  // Some accounts store their branch's name instead of its id.
  const stored = user?.branch || 'primary';
  return {
    name: user?.name ?? '',
    role: user?.role ?? 'cashier',
    branch: branches.find(({ id, name }) => id === stored || name === stored)?.id ?? stored,
    ageGroup: user?.ageGroup ?? 'not_provided',
    email: '',
    phone: '',
    photo: user?.photo ?? null,
    pin: user ? null : EMPTY_PIN,
    password: '',
    shift: user?.shift ?? '',
    rate: user ? String(user.hourlyRate) : '',
  };
}

/** The stored e-mail, phone and password are never shown, so an empty field leaves them alone. */
const commonFields = (form: StaffForm) => ({
  name: form.name.trim(),
  ageGroup: form.ageGroup,
  email: form.email.trim() || undefined,
  phone: form.phone.trim() || undefined,
  password: form.password || undefined,
  photo: form.photo,
  shift: form.shift.trim() || null,
  hourlyRate: Math.max(0, Number(form.rate) || 0),
});

export const toInput = (form: StaffForm): StaffInput => ({
  ...commonFields(form),
  role: form.role,
  branch: form.branch,
  pin: form.pin?.first ?? '',
});

/** Only what was edited: another till may have changed the rest meanwhile, such as the role. */
export function toPatch(form: StaffForm, stored: StaffForm): StaffPatch {
  const fieldsOf = (of: StaffForm): StaffPatch => ({
    ...commonFields(of),
    role: of.role,
    branch: of.branch,
    pin: of.pin?.first,
  });
  const before = new Map(Object.entries(fieldsOf(stored)));
  const edited = Object.entries(fieldsOf(form)).filter(([key, value]) => value !== before.get(key));
  return Object.fromEntries(edited);
}
