// Connects the Razorpay account that confirms UPI payments. The key secret is write-only.
import { hasRole } from '@shared/roles';
import type { TestResult } from '@shared/routes/call';
import { useState } from 'react';
import { useChargesRupees } from '../../../features/payment';
import { api } from '../../../lib/api';
import { confirm, toast, useAction, useApp, useDraft, useLoad } from '../../../state';
import { Badge, Button, Input, Notice, SecretInput, SettingsCard } from '../../../ui';

export function UpiAutoCard() {
  const canChange = useApp((app) => hasRole(app.user?.role, 'admin'));
  const isInr = useChargesRupees();
  const { data: config, setData } = useLoad(() => api.upi.gateway(), []);
  const form = useDraft({ keyId: config?.keyId ?? '', secret: '' });
  const { keyId, secret } = form.values;
  const [tested, setTested] = useState<TestResult | null>(null);

  const save = useAction(
    () => {
      setTested(null);
      return api.upi.saveGateway(keyId, secret || undefined);
    },
    {
      async onDone(saved) {
        setData(saved);
        form.markSaved({ keyId, secret });
        const result = await api.upi.testGateway();
        setTested(result);
        if (!result.ok) return;
        toast.success(
          'Automatic UPI is on.',
          'Payments by QR are now confirmed and printed by themselves.',
        );
      },
    },
  );
  const test = useAction(() => api.upi.testGateway(), { onDone: setTested });
  const disconnect = useAction(async () => {
    const confirmed = await confirm({
      title: 'Turn automatic UPI off?',
      message:
        'UPI goes back to the QR from your UPI ID, confirmed by the cashier. The Razorpay key is removed from this computer.',
      confirmLabel: 'Turn off',
      tone: 'danger',
    });
    if (!confirmed) return;
    setData(await api.upi.disconnectGateway());
    form.markSaved({ keyId, secret });
    setTested(null);
    save.clearError();
  });

  const isOn = config?.configured ?? false;
  const isTestMode = config?.mode === 'test';
  const result = tested ?? (save.error === null ? null : { ok: false, message: save.error });
  return (
    <SettingsCard
      icon="check"
      title="Confirm UPI payments automatically"
      description="Through your Razorpay account — no more checking the customer's phone."
      aside={
        isOn ? (
          <Badge tone={isTestMode ? 'warn' : 'success'} icon="check">
            {isTestMode ? 'Test mode' : 'On'}
          </Badge>
        ) : (
          <Badge tone="muted">Off</Badge>
        )
      }
      footer={
        canChange && (
          <>
            {isOn && (
              <>
                <Button
                  variant="plain"
                  icon="x"
                  className="mr-auto"
                  onClick={() => disconnect.run()}
                >
                  Disconnect
                </Button>
                <Button icon="refresh" loading={test.busy} onClick={() => test.run()}>
                  Test connection
                </Button>
              </>
            )}
            <Button
              variant="primary"
              icon="check"
              loading={save.busy}
              disabled={!keyId}
              onClick={() => save.run()}
            >
              {isOn ? 'Save and test' : 'Connect Razorpay'}
            </Button>
          </>
        )
      }
    >
      <Notice tone="muted" title="How it works">
        Each bill gets its own UPI QR code for the exact amount. When the customer pays, Razorpay
        tells the till, and the bill is recorded, printed and closed by itself. A plain UPI QR from
        your UPI ID cannot do this — your bank does not tell the till. Razorpay charges its own fee
        per payment and needs a verified business account.
      </Notice>
      <Input
        label="Key ID"
        icon="key"
        placeholder="rzp_live_..."
        hint="Razorpay Dashboard → Account & Settings → API Keys."
        disabled={!canChange}
        value={keyId}
        onChange={({ target }) => form.set({ keyId: target.value.trim() })}
      />
      <SecretInput
        label="Key Secret"
        placeholder={isOn ? '•••••••• stored — type to replace' : 'Shown once when the key is made'}
        hint="Stored encrypted on this computer only. It is never shown again."
        disabled={!canChange}
        value={secret}
        onChange={({ target }) => form.set({ secret: target.value.trim() })}
      />
      {!isInr && (
        <Notice tone="warn">
          UPI only takes Indian rupees. Set the shop's currency to INR to use it.
        </Notice>
      )}
      {result && <Notice tone={result.ok ? 'success' : 'danger'}>{result.message}</Notice>}
      {!canChange && (
        <p className="text-sm text-muted">
          Only the owner can connect or change the Razorpay account.
        </p>
      )}
    </SettingsCard>
  );
}
