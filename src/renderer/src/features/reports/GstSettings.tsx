// Edits the shop's tax settings without leaving the report.
import { useId } from 'react';
import { toast, useAction, useApp, useDraft } from '../../state';
import { Form, FormButtons, Input, Modal, SwitchRow } from '../../ui';

interface GstSettingsProps {
  open: boolean;
  onClose: () => void;
  /**
   * Called after a successful save, once onClose has run; cancelling doesn't reach it.
   */
  onSaved: () => unknown;
}

export function GstSettings({ open, onClose, onSaved }: GstSettingsProps) {
  // Ties the footer buttons to the form through its id, as they are passed to the modal separately
  // from the form's content.
  const formId = useId();
  const settings = useApp((app) => app.settings);
  const patchSettings = useApp((app) => app.patchSettings);
  // The draft holds form values, not stored ones: the rate is text, and the two stored codes
  // become switches. A split other than 'cgst_sgst', or missing settings, reads as off. The save
  // action maps them back, so both places must change together.
  const { values, field, set } = useDraft(
    {
      label: settings?.taxLabel ?? 'GST',
      rate: String(settings?.taxRate ?? ''),
      number: settings?.taxNumber ?? '',
      isSplit: settings?.taxSplit === 'cgst_sgst',
      isInclusive: settings?.taxInclusive === 1,
    },
    { open },
  );
  // An empty field turns into 0, which passes the range check on submit; text that isn't a number
  // turns into NaN, which fails it.
  const taxRate = Number(values.rate);

  // A blank name falls back to GST. The number is trimmed and put in capitals here because the
  // input's uppercase class changes just its looks: " 29abcde1234f1z5" is sent as
  // "29ABCDE1234F1Z5".
  const save = useAction(
    () =>
      patchSettings({
        taxLabel: values.label.trim() || 'GST',
        taxRate,
        taxNumber: values.number.trim().toUpperCase(),
        taxInclusive: values.isInclusive ? 1 : 0,
        taxSplit: values.isSplit ? 'cgst_sgst' : 'none',
      }),
    {
      failure: 'Could not save the GST settings.',
      onDone() {
        toast.success('GST settings saved.', 'New bills use them straight away.');
        // Closes before the host is told, so the dialog doesn't wait for the report to load again.
        // A failed save doesn't come through here, and the typed values stay in view.
        onClose();
        return onSaved();
      },
    },
  );

  return (
    <Modal
      open={open}
      onClose={onClose}
      icon="gear"
      title="GST settings"
      subtitle="The same settings as Settings → Store, for every bill from now on"
      footer={
        <FormButtons onCancel={onClose} form={formId} loading={save.busy}>
          Save
        </FormButtons>
      }
    >
      <Form
        id={formId}
        noValidate
        className="grid gap-3"
        onSubmit={() => {
          // The form has noValidate, so the browser doesn't check the rate and this line must.
          // Both ends count: 0 and 100 are saved, 100.5 and NaN get the message.
          if (taxRate >= 0 && taxRate <= 100) void save.run();
          else toast.error('Enter a rate between 0 and 100.');
        }}
      >
        <div className="grid gap-3 sm:grid-cols-2">
          <Input label="Tax name" placeholder="GST" data-scan="refuse" {...field('label')} />
          <Input
            label="Default GST rate"
            type="number"
            step={0.001}
            suffix="%"
            hint="For products without their own rate"
            {...field('rate')}
          />
        </div>
        <Input
          label="GSTIN"
          placeholder="e.g. 29ABCDE1234F1Z5"
          hint="Printed at the top of every bill."
          data-scan="refuse"
          className="[&_input]:uppercase [&_input]:placeholder:normal-case"
          {...field('number')}
        />
        <SwitchRow
          label="Print GST as CGST and SGST"
          hint="5% GST prints as CGST 2.5% and SGST 2.5%. For sales within your state."
          checked={values.isSplit}
          onChange={(isSplit) => set({ isSplit })}
        />
        <SwitchRow
          label="Prices include GST"
          hint="On: the shelf price is what the customer pays. Off: GST is added on top."
          checked={values.isInclusive}
          onChange={(isInclusive) => set({ isInclusive })}
        />
        <p className="text-xs text-muted">
          A product's own rate is changed on the product, in Stock.
        </p>
      </Form>
    </Modal>
  );
}
