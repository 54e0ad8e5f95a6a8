// The GST report in words, for the panel and for printed reports.
import type { GstPayment, GstReport } from '@shared/routes/gst';
import type { ReportSection } from '@shared/routes/print';
import { joinFacts, money } from '../../lib/format';

/**
 * Asks for just the two halves, so the paid and due totals, a month's row and a single payment can
 * all be passed as they are.
 */
export const halvesText = ({ cgst, sgst }: { cgst: number; sgst: number }): string =>
  `CGST ${money(cgst)} · SGST ${money(sgst)}`;

/** The facts about a payment, each empty when it doesn't apply. */
export function paymentFacts(payment: GstPayment) {
  const { periodFrom, periodTo, igst, reference, by } = payment;
  // One known end is enough for a period: with no start it reads "for … to" and the end date, and
  // with neither it is empty. IGST is named when it isn't 0, since most of the text is about the
  // halves.
  return {
    period: periodFrom || periodTo ? `for ${periodFrom ?? '…'} to ${periodTo ?? '…'}` : '',
    amounts: joinFacts(halvesText(payment), igst !== 0 && `IGST ${money(igst)}`),
    origin: joinFacts(reference, by && `by ${by}`),
  };
}

export function gstPdfSections(report: GstReport): ReportSection[] {
  const { taxLabel: label, taxNumber, due } = report;
  // The rate and payment sections are returned even without rows, because usePdfExport drops empty
  // ones. The registration row is left out when there is no number. For a rate of 5 the line names
  // 2.5% for each half, but the amounts beside it come from the report. An overpaid period keeps
  // its negative sign here, unlike in the panel.
  return [
    {
      heading: `${label} summary`,
      rows: [
        ...(taxNumber ? [['Registration', taxNumber] as const] : []),
        ['Bills', String(report.bills)],
        ['Taxable sales (before tax)', money(report.taxableSales)],
        [`${label} collected`, money(report.tax)],
        ['CGST collected', money(report.cgst)],
        ['SGST collected', money(report.sgst)],
        ['Tax given back on refunds', money(report.refundedTax)],
        ['Paid for this period', money(report.paid.total)],
        ['Still to pay for this period', money(due.total)],
        ['CGST still to pay', money(due.cgst)],
        ['SGST still to pay', money(due.sgst)],
        ['Owed to date (all time)', money(report.owedToDate)],
      ],
    },
    {
      heading: `${label} by rate`,
      rows: report.byRate.map(({ ratePct, taxable, cgst, sgst, tax }) => [
        `${ratePct}% on ${money(taxable)} · CGST ${ratePct / 2}% ${money(cgst)} · SGST ${ratePct / 2}% ${money(sgst)}`,
        money(tax),
      ]),
    },
    {
      heading: `${label} payments recorded`,
      rows: report.payments.map((payment) => {
        const { period, amounts, origin } = paymentFacts(payment);
        // The payment date leads because the row has no separate title as on screen. The payment's
        // note isn't printed.
        return [joinFacts(payment.paidOn, period, amounts, origin), money(payment.total)];
      }),
    },
  ];
}
