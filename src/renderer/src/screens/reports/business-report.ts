// The printed business report, which a manager signs after counting the drawer.
import type { ReportSection } from '@shared/routes/print';
import type { StaffRow } from '@shared/routes/reports';
import { billsSection, gstPdfSections, periodText } from '../../features/reports';
import { joinFacts, money, num } from '../../lib/format';
import { DRAWER_NOTE, type Figures } from './figures';

/**
 * Room to write by hand on the printed page.
 */
const BLANK = '_'.repeat(16);

/**
 * Voids and refunds appear only when there are some: 14 bills, no voids and one refund print "14
 * bills" and "1 refunds", with no word of voids. The rank follows the order of the rows, as on the
 * staff tab.
 */
const staffLine = (row: StaffRow, index: number): string =>
  joinFacts(
    `${index + 1}. ${row.name}`,
    `${row.bills} bills`,
    `${num(row.items)} items`,
    `${row.stockChanges} stock updates`,
    `${row.otherActions} other actions`,
    row.voids !== 0 && `${row.voids} voids`,
    row.refunds !== 0 && `${row.refunds} refunds`,
  );

/**
 * The page passes its loaded figures as they are and adds these three from its own state and the
 * settings.
 */
interface ReportInput extends Figures {
  periodLabel: string;
  branch: string | undefined;
  taxLabel: string | undefined;
}

/**
 * Waits for the bills, which are fetched here and not part of the figures. If that fails, the
 * whole report fails; no shorter one is returned.
 */
export async function businessReport(input: ReportInput) {
  const { z, gst, staff, periodLabel, branch, taxLabel = 'Tax' } = input;
  // The name is looked up among the loaded branches; with no branch chosen, or an id not found
  // there, it reads "All branches".
  const branchName = z.branches.find(({ id }) => id === branch)?.name ?? 'All branches';
  // Sections print in this order. Without GST figures their sections drop out, while the staff
  // heading stays with no rows under it. Discounts and refunds are negated to read as deductions.
  // The bills use the dates in z, so they cover the same period as the totals above them.
  const sections: ReportSection[] = [
    {
      heading: `Sales summary · ${periodLabel}`,
      rows: [
        ['Period', periodText(z)],
        ...(z.branches.length > 1 ? [['Branch', branchName] as const] : []),
        ['Gross sales', money(z.grossSales)],
        ['Discounts (already off gross sales)', money(-z.discounts)],
        ['Refunds', money(-z.refunds)],
        ['Net sales', money(z.netSales)],
        [taxLabel, money(z.tax)],
        ['Gratuities', money(z.tips)],
        ['Service charge', money(z.serviceCharge)],
        ['Receipts', String(z.orderCount)],
        ['Average ticket', money(z.avgTicket)],
        ['Voided tickets', String(z.voids)],
      ],
    },
    ...(gst ? gstPdfSections(gst) : []),
    {
      heading: 'Tenders',
      rows: z.byMethod.map(({ method, count, amount }) => [`${method} (${count})`, money(amount)]),
    },
    {
      heading: 'Staff: who did the most work',
      rows: staff?.staff.map((row, index) => [staffLine(row, index), money(row.sales)]) ?? [],
    },
    {
      heading: 'By category',
      rows: z.byCategory.map(({ category, qty, amount }) => [
        `${category} (${num(qty)} sold)`,
        money(amount),
      ]),
    },
    {
      heading: 'Drawer reconciliation',
      rows: [
        ['Expected cash in drawer', money(z.cashExpected)],
        [DRAWER_NOTE, ''],
        ['Counted', BLANK],
        ['Variance', BLANK],
        ['Manager signature', BLANK],
      ],
    },
    await billsSection({ from: z.from, to: z.to, branch }, () => true),
  ];
  return { title: `Business report — ${periodLabel}`, sections, branch };
}
