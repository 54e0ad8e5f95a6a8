// How visits and patients are worded on the clinic's three pages.

import type { ClinicPatient, ClinicVisit, VisitStatus } from '@shared/routes/clinic';
import { joinFacts } from '../../lib/format';
import type { BadgeTone } from '../../ui';

export const POLL_MS = 10_000;

export const VITALS = ['BP', 'Pulse', 'Temp', 'SpO2', 'Weight'];

export const CLINIC_STATUS_LABEL: Record<VisitStatus, string> = {
  waiting: 'Waiting',
  with_doctor: 'With the doctor',
  admitted: 'Admitted',
  to_bill: 'Ready to bill',
  billing: 'Bill open',
  closed: 'Paid',
  cancelled: 'Cancelled',
};

export const TONE: Record<VisitStatus, BadgeTone> = {
  waiting: 'warn',
  with_doctor: 'info',
  admitted: 'brand',
  to_bill: 'danger',
  billing: 'info',
  closed: 'success',
  cancelled: 'muted',
};

const SEX: Record<ClinicPatient['sex'], string> = { male: 'M', female: 'F', other: '—' };

export const DISCHARGE_MESSAGE = 'The bed is freed and the bill, with bed days, goes to reception.';

export const patientLine = ({ patient }: Pick<ClinicVisit, 'patient'>): string =>
  joinFacts(patient.name, patient.age?.toString(), SEX[patient.sex]);

/** "12 min", "2 h 5 min". Empty without a time. */
export function since(time: number | null | undefined): string {
  if (!time) return '';
  const minutes = Math.max(0, Math.round((Date.now() - time) / 60_000));
  return minutes < 60 ? `${minutes} min` : `${Math.floor(minutes / 60)} h ${minutes % 60} min`;
}
