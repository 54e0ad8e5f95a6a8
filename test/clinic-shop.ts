// Test fixture: a linked clinic whose staff the practice server knows.
import type { VisitRegistration } from '@shared/routes/clinic';
import { ASHA, openBusiness } from './online';
import { signIn } from './shop';
import type { TestTill } from './till';

export const CLINIC_STAFF = {
  doctor: { name: 'Dr Meera Rao', role: 'doctor', pin: '5151' },
  locum: { name: 'Dr Tom Vale', role: 'doctor', pin: '5252' },
  nurse: { name: 'Nina Cole', role: 'nurse', pin: '6161' },
  cashier: { name: 'Sam Reed', role: 'cashier', pin: '7171' },
} as const;

type Member = keyof typeof CLINIC_STAFF;

/**
 * Creates each member with the owner's token, then signs them in by the id that creation returned,
 * so tests can act as any of them.
 */
export async function openClinic(till: TestTill) {
  await till.ask('account:signup', ASHA);
  const { token: owner } = await openBusiness(till, 'Riverside Clinic', 'clinic');
  // Starts empty: the cast becomes true only once the loop has filled in each member.
  const staff = {} as Record<Member, { id: string; token: string }>;
  for (const member of Object.keys(CLINIC_STAFF) as Member[]) {
    const { id } = await till.ask('staff:create', CLINIC_STAFF[member], owner);
    staff[member] = { id, token: await signIn(till, CLINIC_STAFF[member].pin, id) };
  }
  // Twice, because the first call may join a round that began before the staff were added.
  await till.ask('catalog:syncNow', null, owner);
  await till.ask('catalog:syncNow', null, owner);

  // `changes` replaces whole top-level fields, so a changed `patient` must be complete: passing
  // only a phone number would drop the name and age. Without changes, the visit goes to `doctor`
  // at a fee of 250, registered with the cashier's token.
  const register = (name: string, changes: Partial<VisitRegistration> = {}) => {
    const patient = { name, age: 34, sex: 'female', phone: null, address: null } as const;
    const visit = { patientId: null, patient, doctorId: staff.doctor.id, fee: 250, complaint: '' };
    return till.ask('clinic:register', { ...visit, ...changes }, staff.cashier.token);
  };
  return { owner, ...staff, register };
}
