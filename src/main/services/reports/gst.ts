// The GST report: tax collected by rate and month, net of refunds, against what was paid.
import { dayString } from '@shared/days';
import { BALANCE_TOLERANCE, r2 } from '@shared/money';
import { sumOf } from '@shared/numbers';
import type { GstReport, SplitTax } from '@shared/routes/gst';
import type { ReportQuery } from '@shared/routes/reports';
import type { Settings } from '@shared/routes/settings';
import { taxOn } from '@shared/tax';
import { sql } from '../../database/sql';
import { getSettings } from '../core/settings';
import { chargedTaxLines } from '../sales/charged-tax';
import { taxNumberLabel } from '../sales/totals';
import { aggregate, branchClause, DATED_BILLS, type Scope, SOLD, scopeOf } from './bills';
import { gstPaidToDate, gstPaymentsFor } from './gst-payments';
import { ratio, Tally } from './sums';

/**
 * Each bill in scope is read with its lines, its tax is lowered by the share refunded, and what is
 * left is added up by month and by rate. `gstReport` takes its total tax from the months, sets the
 * payments for the period against it, and adds a balance that ignores the period and comes from a
 * separate query. Sums stay unrounded while bills are being added and are rounded for the report.
 */
type BillFigures = Record<'at' | 'subtotal' | 'discount' | 'tax' | 'total' | 'refunded', number>;
/**
 * The order must match the `json_array` in `billsFor`. The last field is null for a line without a
 * product, since products are left-joined.
 */
type StoredLine = [amount: number, taxRate: number, taxInclusive: 0 | 1 | null];

/** `lines` is a JSON list of `StoredLine`. A refund belongs to its bill, whenever it was given. */
const billsFor = (scope: Scope) =>
  sql<BillFigures & { lines: string }>(
    `SELECT o.at, o.subtotal, o.discount, o.tax, o.total,
       (SELECT -total(amount) FROM payments WHERE order_id = o.id AND amount < 0) AS refunded,
       (SELECT json_group_array(json_array(i.line_total, i.tax_rate, p.tax_inclusive))
        FROM order_items i LEFT JOIN products p ON p.id = i.product_id
        WHERE i.order_id = o.id AND i.voided = 0) AS lines
     FROM ${DATED_BILLS}`,
  ).iterate(scope);

/** The bill's discount lowers each of its lines in proportion. */
function taxedLines({ lines, ...bill }: BillFigures & { lines: string }, settings: Settings) {
  const items = (JSON.parse(lines) as StoredLine[]).map(([lineTotal, taxRate, taxInclusive]) => ({
    lineTotal,
    taxRate,
    taxInclusive,
  }));
  // The discount is measured against the sum of the lines: 102.50 off lines of 100 and 105 is a
  // half.
  const discounted = ratio(
    bill.discount,
    sumOf(items, ({ lineTotal }) => lineTotal),
  );
  // A discount above the sum of the lines must not turn the taxable amounts negative.
  const chargedShare = Math.max(0, 1 - discounted);
  // Only `net` is lowered by the discount. `tax` stays at full price because it serves as a
  // weight, and scaling each line alike would not change the shares. A line of 105 that includes
  // 5% has a tax of 5 and, at half price, a net of 50.
  return chargedTaxLines(bill, items, settings).map(({ amount, ratePct, inclusive }) => {
    const tax = taxOn(amount, ratePct, inclusive);
    return { ratePct, tax, net: (inclusive ? amount - tax : amount) * chargedShare };
  });
}

/** The tax is what each bill charged; its lines only decide how that is shared among the rates. */
function gstByRate(scope: Scope, settings: Settings) {
  const rates = new Tally((ratePct: number) => ({ ratePct, taxable: 0, tax: 0 }));
  const months = new Tally((month: string) => ({ month, tax: 0 }));
  let bills = 0;
  let refundedTax = 0;
  for (const bill of billsFor(scope)) {
    // Refunds may exceed the bill: 22 given back on 11 would leave a share of −1, so it stops at
    // 0.
    const keptShare = Math.max(0, 1 - ratio(bill.refunded, bill.total));
    const keptTax = bill.tax * keptShare;
    bills++;
    refundedTax += bill.tax - keptTax;
    // The month is the bill's own, so a later refund lowers the month of the sale.
    months.of(dayString(bill.at).slice(0, 7)).tax += keptTax;

    const lines = taxedLines(bill, settings);
    const linesTax = sumOf(lines, ({ tax }) => tax);
    for (const { ratePct, tax, net } of lines) {
      const rate = rates.of(ratePct);
      rate.taxable += net * keptShare;
      // With line taxes of 10 and 5 and 7.50 kept, the rates get 5 and 2.50. Dividing the bill's
      // own tax this way keeps the rows in step with what was charged, even where line rounding
      // differs.
      rate.tax += ratio(tax, linesTax) * keptTax;
    }
  }
  return { bills, refundedTax, rates: rates.rows(), months: months.rows() };
}

/**
 * No date limits either sum, so the result covers sales outside the report's period too. Refunds
 * are grouped by bill before the cap of 1 is applied; capping each payment by itself would let two
 * refunds of 11 on a bill of 11 count twice.
 */
function taxCollectedToDate(scope: Scope): number {
  // Two tills may each have refunded the same bill, and together more than it came to.
  const { charged, refunded } = aggregate<{ charged: number; refunded: number }>(
    `SELECT (SELECT total(o.tax) FROM orders o WHERE ${SOLD} AND ${branchClause}) AS charged,
       (SELECT total(min(amount / total, 1) * tax) FROM
         (SELECT -sum(p.amount) AS amount, o.total, o.tax
          FROM payments p CROSS JOIN orders o ON o.id = p.order_id
          WHERE p.amount < 0 AND o.total > 0 AND ${SOLD} AND ${branchClause}
          GROUP BY o.id)) AS refunded`,
    scope,
  );
  return charged - refunded;
}

/** SGST takes the remainder, so the halves always add up to the rounded tax. */
function halve(amount: number): SplitTax {
  // For 16.61, half is 8.305, so CGST is 8.31 and SGST the remaining 8.30. Rounding both halves by
  // themselves would give 16.62.
  const tax = r2(amount);
  const cgst = r2(amount / 2);
  return { tax, cgst, sgst: r2(tax - cgst) };
}

export function gstReport(query: ReportQuery): GstReport {
  const scope = scopeOf(query, query.branch);
  const settings = getSettings();
  const { bills, refundedTax, rates, months } = gstByRate(scope, settings);
  // The months hold each bill's kept tax as charged, without passing through the line shares, so
  // the total does not depend on how the rates were divided.
  const { tax, cgst, sgst } = halve(r2(sumOf(months, (month) => month.tax)));
  const payments = gstPaymentsFor(scope);
  const sumPaid = (part: keyof GstReport['paid']) =>
    r2(sumOf(payments, (payment) => payment[part]));
  const paid = {
    cgst: sumPaid('cgst'),
    sgst: sumPaid('sgst'),
    igst: sumPaid('igst'),
    total: sumPaid('total'),
  };
  const numberLabel = taxNumberLabel(settings.taxNumberLabel, settings.currency);
  // A rate whose bills were refunded in full drops out of `byRate`, but a 0% rate with sales stays
  // because the larger of taxable and tax is tested. IGST lowers only the total due, so the CGST
  // and SGST dues need not add up to it. A negative due means more was paid than collected.
  return {
    from: query.from,
    to: query.to,
    split: settings.taxSplit === 'cgst_sgst',
    taxLabel: settings.taxLabel || 'GST',
    taxNumber: settings.taxNumber ? `${numberLabel} ${settings.taxNumber}` : '',
    bills,
    taxableSales: r2(sumOf(rates, ({ taxable }) => taxable)),
    tax,
    cgst,
    sgst,
    refundedTax: r2(refundedTax),
    byRate: rates
      .filter((rate) => Math.max(rate.taxable, rate.tax) > BALANCE_TOLERANCE)
      .sort((a, b) => a.ratePct - b.ratePct)
      .map((rate) => ({
        ratePct: rate.ratePct,
        taxable: r2(rate.taxable),
        ...halve(r2(rate.tax)),
      })),
    byMonth: months
      .sort((a, b) => a.month.localeCompare(b.month))
      .map(({ month, tax }) => ({ month, ...halve(tax) })),
    payments,
    paid,
    due: { cgst: r2(cgst - paid.cgst), sgst: r2(sgst - paid.sgst), total: r2(tax - paid.total) },
    owedToDate: r2(taxCollectedToDate(scope) - gstPaidToDate()),
  };
}
