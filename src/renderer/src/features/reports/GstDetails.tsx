// The lower half of the full GST panel: tax by rate and month, and the recorded payments.
import type { GstPayment, GstRateRow, GstReport } from '@shared/routes/gst';
import { api } from '../../lib/api';
import { joinFacts, money } from '../../lib/format';
import { confirm, toast, useAction, useApp } from '../../state';
import { type Column, DataTable, IconButton, Subsection, TitleCell } from '../../ui';
import { halvesText, paymentFacts } from './gst-text';

/**
 * Defined outside the component, so the table gets the same array on every render. The Total
 * column prints the report's own tax figure; nothing here adds the two halves.
 */
const RATE_COLUMNS: Column<GstRateRow>[] = [
  { header: 'Rate', cell: ({ ratePct }) => `${ratePct}%`, className: 'min-w-20!' },
  { header: 'Taxable', numeric: true, cell: ({ taxable }) => money(taxable) },
  { header: 'CGST', numeric: true, cell: ({ cgst }) => money(cgst) },
  { header: 'SGST', numeric: true, cell: ({ sgst }) => money(sgst) },
  { header: 'Total', numeric: true, cell: ({ tax }) => money(tax), className: 'font-bold' },
];

/**
 * Holds no copy of the report: a removed payment leaves the list when the host, told through
 * onChanged, passes a new report. The month block needs at least two months, while an empty rate
 * list or payment list gets a sentence in its place.
 */
export function GstDetails({ report, onChanged }: { report: GstReport; onChanged: () => unknown }) {
  const { byRate, byMonth, payments } = report;
  return (
    <div className="grid items-start gap-6 border-t border-line pt-4 xl:grid-cols-2">
      <div className="flex min-w-0 flex-col gap-5">
        <Subsection title="By rate">
          {byRate.length === 0 ? (
            <p className="text-muted">No taxed sales in these dates.</p>
          ) : (
            <DataTable
              label="By rate"
              columns={RATE_COLUMNS}
              rows={byRate}
              rowKey={({ ratePct }) => ratePct}
            />
          )}
        </Subsection>
        {byMonth.length > 1 && (
          <Subsection title="By month">
            {byMonth.map((row) => (
              <p key={row.month} className="flex justify-between gap-4">
                <span className="shrink-0 font-semibold">{row.month}</span>
                <span className="text-right text-muted">
                  {halvesText(row)} · <b className="text-ink">{money(row.tax)}</b>
                </span>
              </p>
            ))}
          </Subsection>
        )}
      </div>
      <Subsection title="Payments recorded for these dates">
        {payments.length === 0 && (
          <p className="text-muted">
            No {report.taxLabel} payments recorded yet. Record one each time you pay, and the panel
            works out what is left.
          </p>
        )}
        {payments.map((payment) => (
          <PaymentRow key={payment.id} payment={payment} onRemoved={onChanged} />
        ))}
      </Subsection>
    </div>
  );
}

function PaymentRow({ payment, onRemoved }: { payment: GstPayment; onRemoved: () => unknown }) {
  // The match is exact, so a manager who may record a payment in GstPanel gets no remove button
  // here. Without a signed-in user the role is undefined and the button stays hidden too.
  const isOwner = useApp(({ user }) => user?.role === 'owner');
  const { period, amounts, origin } = paymentFacts(payment);
  // Amounts come first on screen, then the period, then reference and person. The printed report
  // builds its own order from the same three parts.
  const detail = joinFacts(amounts, period, origin);
  // Defining the action sends nothing; the request goes out when askToRemove calls run. The
  // button's loading state therefore belongs to the request and not to the question before it.
  const remove = useAction(() => api.reports.removeGstPayment(payment.id), {
    failure: 'Could not remove the payment.',
    onDone() {
      toast.success('Payment removed.');
      // The host's result is returned rather than dropped, so a promise from its reload reaches
      // useAction.
      return onRemoved();
    },
  });

  async function askToRemove() {
    // The amount and the date paid are repeated in the question, so that the owner can tell which
    // of several similar rows is about to go.
    const isConfirmed = await confirm({
      title: 'Remove this GST payment?',
      message: `${money(payment.total)} paid on ${payment.paidOn} comes off the paid total.`,
      confirmLabel: 'Remove',
      tone: 'danger',
    });
    // Declining ends here without a request or a message.
    if (isConfirmed) await remove.run();
  }

  // The payment's note appears just in the hover title, which adds it to the visible detail line.
  return (
    <div className="flex items-center gap-3 rounded-field border border-line px-3.5 py-2.5">
      <div title={joinFacts(detail, payment.note)} className="min-w-0 flex-1">
        <TitleCell
          title={
            <>
              {money(payment.total)}{' '}
              <span className="font-normal text-muted">paid {payment.paidOn}</span>
            </>
          }
          detail={<span className="whitespace-normal wrap-anywhere">{detail}</span>}
        />
      </div>
      {isOwner && (
        <IconButton
          size="sm"
          variant="plain"
          icon="trash"
          label="Remove this payment"
          loading={remove.busy}
          onClick={askToRemove}
        />
      )}
    </div>
  );
}
