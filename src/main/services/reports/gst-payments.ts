// Records the shop's payments to the tax office. All branches share one list.
import { dayString, isDay } from '@shared/days';
import { INVALID_NUMBER, isAmount, r2 } from '@shared/money';
import type { GstPayment, GstPaymentInput } from '@shared/routes/gst';
import type { Period } from '@shared/routes/reports';
import { textOrNull, trimmed } from '@shared/values';
import { sql, transaction } from '../../database/sql';
import { audit } from '../core/audit';
import { newId } from '../core/new-id';

/** `clauses` follows `FROM gst_payments g`. */
const selectPayments = (clauses: string, ...values: unknown[]): GstPayment[] =>
  sql<GstPayment>(
    `SELECT g.id, g.paid_on AS paidOn, g.period_from AS periodFrom, g.period_to AS periodTo, g.cgst,
       g.sgst, g.igst, round(g.cgst + g.sgst + g.igst, 2) AS total, g.reference, g.note,
       u.name AS "by", g.created_at AS at
     FROM gst_payments g LEFT JOIN users u ON u.id = g.user_id ${clauses}`,
  ).all(...values);

function requirePayment(id: string): GstPayment {
  const [payment] = selectPayments('WHERE g.id = ?', id);
  if (!payment) throw new Error('That GST payment was already removed.');
  return payment;
}

/** The day paid stands in for a missing end, so the two can come in either order. */
const PERIOD_ENDS = 'coalesce(g.period_from, g.paid_on), coalesce(g.period_to, g.paid_on)';

export const gstPaymentsFor = ({ from, to }: Period): GstPayment[] =>
  selectPayments(
    `WHERE max(${PERIOD_ENDS}) >= ? AND min(${PERIOD_ENDS}) <= ?
     ORDER BY g.paid_on DESC, g.created_at DESC, g.rowid DESC`,
    dayString(from),
    dayString(to),
  );

export const gstPaidToDate = (): number =>
  sql<{ paid: number }>('SELECT total(cgst + sgst + igst) AS paid FROM gst_payments').get()?.paid ??
  0;

function cleanDay(value: unknown): string | null {
  const day = trimmed(value).slice(0, 10);
  return isDay(day) ? day : null;
}

function cleanAmount(value: unknown, label: string): number {
  const amount = Number(value ?? 0);
  if (!Number.isFinite(amount) || amount < 0) throw new Error(`${label} must be zero or more.`);
  return r2(amount);
}

function cleanGstPayment(input: Partial<GstPaymentInput>): Required<GstPaymentInput> {
  const paidOn = cleanDay(input.paidOn);
  if (!paidOn) throw new Error('Enter the date you paid.');
  const cgst = cleanAmount(input.cgst, 'CGST');
  const sgst = cleanAmount(input.sgst, 'SGST');
  const igst = cleanAmount(input.igst, 'IGST');
  if (cgst + sgst + igst <= 0) throw new Error('Enter the amount you paid.');
  if (!isAmount(cgst + sgst + igst)) throw new Error(INVALID_NUMBER);
  const periodFrom = cleanDay(input.periodFrom);
  const periodTo = cleanDay(input.periodTo);
  if (periodFrom && periodTo && periodFrom > periodTo) {
    throw new Error('The period starts after it ends.');
  }
  const reference = textOrNull(input.reference, 120);
  return {
    paidOn,
    periodFrom,
    periodTo,
    cgst,
    sgst,
    igst,
    reference,
    note: textOrNull(input.note, 255),
  };
}

export function recordGstPayment(input: Partial<GstPaymentInput>, userId: string): GstPayment {
  const payment = cleanGstPayment(input);
  const id = newId();
  return transaction(() => {
    sql(
      `INSERT INTO gst_payments (id, paid_on, period_from, period_to, cgst, sgst, igst, reference,
         note, user_id, created_at)
       VALUES (@id, @paidOn, @periodFrom, @periodTo, @cgst, @sgst, @igst, @reference, @note, @userId,
         @now)`,
    ).run({ ...payment, id, userId, now: Date.now() });
    audit(userId, 'gst.payment_recorded', 'gst_payment', id, payment);
    return requirePayment(id);
  });
}

export function deleteGstPayment(paymentId: unknown, userId: string): void {
  transaction(() => {
    const { id, paidOn, cgst, sgst, igst } = requirePayment(trimmed(paymentId));
    sql('DELETE FROM gst_payments WHERE id = ?').run(id);
    audit(userId, 'gst.payment_removed', 'gst_payment', id, { paidOn, cgst, sgst, igst });
  });
}
