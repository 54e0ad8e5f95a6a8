// Each branch's details as the website and the online invoices show them.
import type { ApiBranch, ApiBranchInput } from '@shared/routes/website';
import { api } from '../../../lib/api';
import { useDraft } from '../../../state';
import { Button, Checkbox, Fold, Input, Subsection } from '../../../ui';
import { Ticks } from './Ticks';
import type { AccessProps } from './use-api-access';

/**
 * Each branch gets a card with a draft of its own, so edits to one branch aren't sent when another
 * is saved. Without branches the heading is left out too.
 */
export function ApiBranches(props: AccessProps) {
  const { branches } = props.status;
  if (branches.length === 0) return null;
  return (
    <Subsection title="Branch details for invoices and your website">
      {branches.map((branch) => (
        <BranchCard key={branch.branchId} branch={branch} {...props} />
      ))}
    </Subsection>
  );
}

/**
 * A branch has two ids. `branch.id` is shown for use with the API and also makes the field ids
 * unique between cards, while `branchId` is the one sent when saving.
 */
function BranchCard({ branch, status, busy, run }: AccessProps & { branch: ApiBranch }) {
  // Missing details become empty strings or an empty list, so the inputs have a value from the
  // start. `branchId` can't be edited, but it is part of the draft because the whole draft is sent
  // as the request.
  const form = useDraft<ApiBranchInput>({
    branchId: branch.branchId,
    timezone: branch.timezone ?? '',
    address: branch.address ?? '',
    phone: branch.phone ?? '',
    email: branch.email ?? '',
    abn: branch.abn ?? '',
    gstRegistered: Boolean(branch.gstRegistered),
    paymentMethods: branch.paymentMethods ?? [],
  });
  const { gstRegistered, paymentMethods } = form.values;
  // The store's own fields on this tab have some of the same labels.
  const field = (key: Parameters<typeof form.field>[0]) => ({
    ...form.field(key),
    id: `${branch.id}-${key}`,
  });
  // Saving needs at least one ticked payment method, so a branch that has none stored can't be
  // saved until one is chosen, even for a change of phone number. `busy` is shared by all parts of
  // the API card, so a request started in one of them disables the save button of every branch.
  return (
    <Fold summary={<b>{branch.name}</b>}>
      <p className="text-xs text-muted">
        API branch id: <code className="text-ink select-all">{branch.id}</code>
      </p>
      <div className="grid grid-cols-2 gap-2.5">
        <Input
          label="Time zone"
          placeholder="Australia/Sydney"
          maxLength={64}
          className="col-span-2"
          {...field('timezone')}
        />
        <Input label="Address" maxLength={500} className="col-span-2" {...field('address')} />
        <Input label="Phone" maxLength={64} {...field('phone')} />
        <Input label="Email" maxLength={255} {...field('email')} />
        <Input label="ABN" maxLength={32} {...field('abn')} />
      </div>
      <Checkbox checked={gstRegistered} onChange={(gstRegistered) => form.set({ gstRegistered })}>
        GST-registered (invoices say Tax invoice and show GST)
      </Checkbox>
      <Ticks
        legend="Payment methods the website can record"
        options={status.paymentMethodOptions}
        value={paymentMethods}
        onChange={(paymentMethods) => form.set({ paymentMethods })}
      />
      <Button
        variant="primary"
        className="self-end"
        disabled={busy || paymentMethods.length === 0}
        onClick={() => run(() => api.settings.saveApiBranch(form.values), 'Branch details saved.')}
      >
        Save branch
      </Button>
    </Fold>
  );
}
