// The clinic's records and routes. The vendor server keeps the records; the till only relays.
import type { Call } from './call';

export type VisitStatus =
  'waiting' | 'with_doctor' | 'admitted' | 'to_bill' | 'billing' | 'closed' | 'cancelled';

export interface ClinicDoctor {
  id: string;
  name: string;
}

export interface ClinicPatient {
  id: string;
  name: string;
  /** Whole years. */
  age: number | null;
  sex: 'male' | 'female' | 'other';
  phone: string | null;
  address: string | null;
}

/** Something used or done during the visit, and charged for. */
export interface GivenItem {
  productId: string;
  name: string;
  qty: number;
  unitPrice?: number;
  taxRate: number;
  dose?: string;
  /** Who recorded it. Set by the server. */
  by?: string;
  /** Set by the ward page, so that the server can recognise a retry. */
  entryId?: string;
}

export interface PrescriptionLine {
  name: string;
  dose?: string;
  frequency?: string;
  days?: number;
}

export interface VisitNotes {
  complaint: string;
  diagnosis: string;
  notes: string;
  /** Each value as typed, keyed by its label ("BP", "Pulse"). */
  vitals: Record<string, string>;
  given: GivenItem[];
  prescription: PrescriptionLine[];
}

export interface ClinicVisit extends VisitNotes {
  id: string;
  /** Raised by every change. The server refuses notes and a bill that build on an older one. */
  revision?: number;
  tokenNo: number | string;
  tokenDay: string;
  status: VisitStatus;
  patient: ClinicPatient;
  doctorName: string;
  entryAt: number;
  admittedAt?: number | null;
  bedLabel?: string | null;
  /** The consultation fee. */
  fee?: number | null;
  /** The number of the visit's bill. On a visit that is ready to bill, of one that was voided. */
  orderNo?: string | null;
}

export interface ClinicBed {
  id: string;
  ward: string;
  name: string;
  /** Per day. */
  rate: number;
  visitId?: string | null;
}

export interface ClinicBillDraft {
  lines: {
    productId: string;
    name: string;
    qty: number;
    unitPrice: number;
    taxRate?: number;
    note?: string;
  }[];
  customerName: string;
  note: string;
}

export interface VisitRegistration {
  /** null for a new patient. */
  patientId: string | null;
  patient: Omit<ClinicPatient, 'id'>;
  doctorId: string;
  fee: number;
  complaint: string;
}

export interface ClinicRoutes {
  'clinic:doctors': Call<null, ClinicDoctor[]>;
  'clinic:searchPatients': Call<{ term: string }, ClinicPatient[]>;
  'clinic:history': Call<{ patientId: string }, ClinicVisit[]>;
  'clinic:register': Call<VisitRegistration, ClinicVisit>;
  'clinic:board': Call<null, ClinicVisit[]>;
  'clinic:billDraft': Call<{ id: string }, ClinicBillDraft>;
  'clinic:attachBill': Call<
    { id: string; orderId: string; orderNo: string; revision?: number },
    object
  >;
  'clinic:cancel': Call<{ id: string }, object>;
  /** Without `doctorId`, the signed-in doctor's own queue. */
  'clinic:queue': Call<{ doctorId?: string }, ClinicVisit[]>;
  /** Without `id`, calls the next token. Returns null when nobody is waiting. */
  'clinic:call': Call<{ id?: string; doctorId?: string }, ClinicVisit | null>;
  'clinic:saveNotes': Call<{ id: string; notes: VisitNotes; revision?: number }, ClinicVisit>;
  'clinic:toBilling': Call<{ id: string }, object>;
  'clinic:admit': Call<{ id: string; bedId: string }, ClinicVisit>;
  'clinic:addGiven': Call<{ id: string; item: GivenItem }, object>;
  'clinic:beds': Call<null, ClinicBed[]>;
  'clinic:saveBed': Call<Pick<ClinicBed, 'ward' | 'name' | 'rate'>, ClinicBed[]>;
  'clinic:deleteBed': Call<{ id: string }, ClinicBed[]>;
}
