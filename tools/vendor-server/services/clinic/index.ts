// The clinic: registering visits, the day's board and each doctor's queue, and all its routes.
import { dayStart, todayIso } from '@shared/days';
import { recordOf } from '@shared/values';
import { amountField, HttpError, textField } from '../../http';
import { type Service, type ShopContext, shopRoute } from '../../router';
import { newId } from '../../secrets';
import { admit, BED_TABLES, deleteBed, listBeds, saveBed } from './beds';
import { attachBill, billDraft, followBills } from './bills';
import { addGiven, saveNotes } from './notes';
import { listDoctors, PATIENT_TABLES, readPatient, savePatient, searchPatients } from './patients';
import {
  moveVisit,
  requireVisit,
  saveVisit,
  selectVisits,
  VISIT_TABLES,
  type Visit,
} from './visits';

/** The same registration within this time is a retry after a lost response. */
const RETRY_MS = 120_000;

function register(context: ShopContext): Visit {
  const { body } = context;
  const doctor = listDoctors(context).find(({ id }) => id === body.doctorId);
  if (!doctor) throw new HttpError(400, 'Choose one of the clinic’s doctors.');
  const details = readPatient(body.patient);
  const fee = amountField(body.fee, 'The consultation fee');
  const complaint = textField(body.complaint);
  const now = Date.now();
  const today = selectVisits(context, 'token_day = ?', todayIso());

  const first = today.find(
    ({ patient: { id: _, ...patient }, ...visit }) =>
      visit.status === 'waiting' &&
      now - visit.entryAt < RETRY_MS &&
      JSON.stringify([patient, visit.doctorId, visit.fee, visit.complaint]) ===
        JSON.stringify([details, doctor.id, fee, complaint]),
  );
  if (first) return first;

  return saveVisit(context, {
    id: newId(),
    tokenNo: today.length + 1,
    tokenDay: todayIso(),
    status: 'waiting',
    patient: { id: savePatient(context, textField(body.patientId), details), ...details },
    doctorId: doctor.id,
    doctorName: doctor.name,
    entryAt: now,
    changedAt: now,
    fee,
    complaint,
    diagnosis: '',
    notes: '',
    vitals: {},
    given: [],
    prescription: [],
  });
}

/** Every unfinished visit however old, so that none is lost at midnight, and those ended today. */
function board(context: ShopContext): Visit[] {
  followBills(context);
  return selectVisits(
    context,
    `status IN ('waiting', 'with_doctor', 'admitted', 'to_bill', 'billing')
     OR (status IN ('closed', 'cancelled') AND changed_at >= ?)`,
    dayStart(todayIso()),
  );
}

const QUEUE_ORDER = ['with_doctor', 'waiting', 'admitted', 'to_bill', 'billing', 'closed'];

/** A doctor always gets their own queue; anybody else names the doctor. */
function queue(context: ShopContext): Visit[] {
  const user = recordOf(context.body.user);
  const doctorId = textField(user.role === 'doctor' ? user.id : context.body.doctorId);
  if (!doctorId) throw new HttpError(400, 'Choose the doctor.');
  const visits = board(context).filter((visit) => visit.doctorId === doctorId);
  return QUEUE_ORDER.flatMap((status) => visits.filter((visit) => visit.status === status));
}

/** Without an id, calls today's next token: an earlier day's has the same number as one of today's. */
function call(context: ShopContext): Visit | null {
  const id = textField(context.body.id);
  const today = todayIso();
  const visit = queue(context).find((entry) =>
    id ? entry.id === id : entry.status === 'waiting' && entry.tokenDay === today,
  );
  if (id && !visit) throw new HttpError(409, 'That patient is no longer in this doctor’s queue.');
  return visit ? moveVisit(context, visit, 'with_doctor') : null;
}

const history = (context: ShopContext): Visit[] =>
  selectVisits(
    context,
    `patient_id = ? AND status <> 'cancelled'`,
    textField(context.body.patientId),
  ).reverse();

const ACTIONS: Record<string, (context: ShopContext) => unknown> = {
  addGiven,
  admit,
  attachBill,
  beds: listBeds,
  billDraft,
  board,
  call,
  cancel: (context) => moveVisit(context, requireVisit(context), 'cancelled'),
  deleteBed,
  doctors: listDoctors,
  history,
  queue,
  register,
  saveBed,
  saveNotes,
  searchPatients,
  toBilling: (context) =>
    moveVisit(context, requireVisit(context), 'to_bill', { dischargedAt: Date.now() }),
};

export const clinic: Service = {
  tables: PATIENT_TABLES + VISIT_TABLES + BED_TABLES,
  routes: Object.entries(ACTIONS).map(([action, handler]) =>
    shopRoute(`POST /v1/shop/clinic/${action}`, handler),
  ),
};
