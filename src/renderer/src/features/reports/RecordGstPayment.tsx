// Records a tax payment, proposing the report's period and what is due for it.
import { dayString, todayIso } from '@shared/days';
import { BALANCE_TOLERANCE } from '@shared/money';
import type { GstReport } from '@shared/routes/gst';
import { useId } from 'react';
import { api } from '../../lib/api';
import { money } from '../../lib/format';
import { toast, useAction, useDraft } from '../../state';
import { Badge, Form, FormButtons, Input, Modal } from '../../ui';

/**
 * The const assertion keeps 'number' and 'decimal' as literal types instead of plain strings. The
 * inputs spread this before their field props, so a field's own props win if both set the same
 * one.
 */
const AMOUNT = { type: 'number', inputMode: 'decimal', step: 0.01, min: 0 } as const;

interface RecordGstPaymentProps {
  open: boolean;
  report: GstReport;
  onClose: () => void;
  /**
   * Called after a successful save; the host is expected to close the dialog in it.
   */
  onDone: () => unknown;
}

export function RecordGstPayment({ open, report, onClose, onDone }: RecordGstPaymentProps) {
  const formId = useId();
  // With 90 open on each half and 180 in total, both fields start at 90.00. After an IGST payment
  // of 180 the total is 0, and both start blank although the halves still read 90.
  const { due } = report;
  // IGST settles the total without lowering either half, so a half can be open with nothing due.
  const propose = (half: number) =>
    due.total > BALANCE_TOLERANCE && half > 0 ? half.toFixed(2) : '';
  // These are proposals that the user can overwrite. The report's bounds pass through dayString
  // because a date input takes a plain day, and IGST is left for the user to fill in.
  const { values, field } = useDraft(
    {
      paidOn: todayIso(),
      periodFrom: dayString(report.from),
      periodTo: dayString(report.to),
      cgst: propose(due.cgst),
      sgst: propose(due.sgst),
      igst: '',
      reference: '',
      note: '',
    },
    { open },
  );
  // The overrides must follow the spread, or the raw text would win. A cleared period date is sent
  // as null, which paymentFacts later prints as an ellipsis, and a blank or unreadable amount
  // counts as 0.
  const payment = {
    ...values,
    periodFrom: values.periodFrom || null,
    periodTo: values.periodTo || null,
    cgst: Number(values.cgst) || 0,
    sgst: Number(values.sgst) || 0,
    igst: Number(values.igst) || 0,
  };
  // Worked out again on every render, so the button text follows the typing: 90, 90 and a blank
  // IGST give 180.
  const total = payment.cgst + payment.sgst + payment.igst;
  // The period dates may be empty, but the payment date may not. One half or IGST alone is enough
  // for a positive total.
  const canSave = open && total > 0 && values.paidOn !== '';

  const save = useAction(() => api.reports.recordGstPayment(payment), {
    failure: 'Could not record the payment.',
    onDone() {
      toast.success(`${money(total)} GST payment recorded.`);
      // onClose isn't called here: GstPanel closes the dialog in its onDone and then loads the
      // report again.
      return onDone();
    },
  });

  // The dialog can't be dismissed while the request runs, so its outcome is reported with the form
  // still in view.
  return (
    <Modal
      open={open}
      onClose={onClose}
      dismissible={!save.busy}
      icon="cash"
      title="Record a GST payment"
      subtitle="What you paid to the government, so the reports know what is left"
      footer={
        <FormButtons onCancel={onClose} form={formId} disabled={!canSave} loading={save.busy}>
          {total > 0 ? `Save ${money(total)}` : 'Save'}
        </FormButtons>
      }
    >
      <Form
        id={formId}
        noValidate
        className="grid gap-3"
        onSubmit={() => {
          // The same condition disables the Save button; testing it here as well covers a submit
          // that doesn't come from the button.
          if (canSave) void save.run();
        }}
      >
        <div className="grid gap-3 sm:grid-cols-3">
          <Input label="Paid on" type="date" {...field('paidOn')} />
          <Input label="For sales from" type="date" {...field('periodFrom')} />
          <Input label="To" type="date" {...field('periodTo')} />
          <Input label="CGST paid" {...AMOUNT} {...field('cgst')} />
          <Input label="SGST paid" {...AMOUNT} {...field('sgst')} />
          <Input label="IGST paid" hint="Optional" {...AMOUNT} {...field('igst')} />
        </div>
        <Input
          label="Challan or reference number"
          placeholder="Optional"
          maxLength={120}
          data-scan="refuse"
          {...field('reference')}
        />
        <Input
          label="Note"
          placeholder="Optional"
          maxLength={255}
          data-scan="refuse"
          {...field('note')}
        />
        <Badge tone="muted">Still to pay for these dates: {money(due.total)}</Badge>
      </Form>
    </Modal>
  );
}
