// The shop's own UPI ID and payee name, with a test code to scan.
import { firstCharacters, isUpiId, UpiQr, useChargesRupees } from '../../../features/payment';
import { currencyCode } from '../../../lib/format';
import { toast, useAction, useApp, useDraft } from '../../../state';
import { Badge, Button, Input, Notice, SettingsCard, UpiLogo } from '../../../ui';

const MAX_NAME_LENGTH = 50;

export function UpiCard() {
  const settings = useApp((app) => app.settings);
  const isInr = useChargesRupees();
  const { upiId = '', upiName = '', storeName = '' } = settings ?? {};
  const form = useDraft({
    vpa: upiId,
    name: upiName || firstCharacters(storeName, MAX_NAME_LENGTH),
  });
  const { vpa, name } = form.values;
  const isValid = vpa === '' || isUpiId(vpa);
  const isChanged = vpa !== upiId || name.trim() !== upiName;

  const save = useAction(
    () => useApp.getState().patchSettings({ upiId: vpa, upiName: name.trim() }),
    {
      failure: 'Could not save.',
      onDone: () => toast.success(vpa ? 'UPI is ready at the till.' : 'UPI removed from the till.'),
    },
  );

  return (
    <SettingsCard
      title={
        <span className="flex flex-wrap items-center gap-2">
          <span aria-hidden="true" className="flex rounded-md bg-paper px-1.5 py-1">
            <UpiLogo height={20} />
          </span>
          Take payments with UPI
        </span>
      }
      description="Google Pay, PhonePe, Paytm and every bank app in India."
      aside={
        upiId ? (
          <Badge tone="success" icon="check">
            Linked
          </Badge>
        ) : (
          <Badge tone="muted">Off</Badge>
        )
      }
      footer={
        <Button
          variant="primary"
          loading={save.busy}
          disabled={!isValid || !isChanged}
          onClick={() => save.run()}
        >
          Save UPI
        </Button>
      }
    >
      <Input
        label="Your UPI ID"
        icon="qr"
        placeholder="yourshop@okbank"
        hint="Shown in your UPI app under your profile or on your shop's QR sticker."
        error={isValid ? null : 'A UPI ID looks like name@bank.'}
        value={vpa}
        onChange={({ target }) => form.set({ vpa: target.value.replace(/\s/g, '') })}
      />
      <Input
        label="Name customers see"
        placeholder="As registered with your bank"
        value={name}
        onChange={({ target }) =>
          form.set({ name: firstCharacters(target.value, MAX_NAME_LENGTH) })
        }
      />
      {!isInr && (
        <Notice tone="warn">
          UPI only takes Indian rupees, and this till charges in {currencyCode()}. Customers can pay
          by UPI once the shop's currency is INR (Settings → Store).
        </Notice>
      )}
      {vpa && isValid && (
        <div className="flex flex-wrap items-center gap-4 rounded-field border border-line bg-raised p-3.5">
          <UpiQr amount={1} note="Test payment" size={160} vpa={vpa} name={name} />
          <p className="min-w-0 flex-[1_1_10rem] text-sm leading-relaxed wrap-anywhere text-muted">
            Scan this with your own phone: it asks for ₹1.00 to{' '}
            <b className="text-ink">{name || vpa}</b>. If the name is right, customers will see the
            same.
          </p>
        </div>
      )}
    </SettingsCard>
  );
}
