// Connects the shop's PayPal account. The secret and the webhook id are write-only.
import type { TestResult } from '@shared/routes/call';
import type { PayPalEnvironment } from '@shared/routes/paypal';
import { useState } from 'react';
import { api } from '../../../lib/api';
import { confirm, toast, useAction, useDraft, useLoad } from '../../../state';
import {
  Badge,
  Button,
  Input,
  Notice,
  PayPalWordmark,
  SecretInput,
  SegmentedField,
  SettingsCard,
} from '../../../ui';

const ENVIRONMENTS: readonly { value: PayPalEnvironment; label: string }[] = [
  { value: 'sandbox', label: 'Sandbox (testing)' },
  { value: 'live', label: 'Live (real money)' },
];

export function PayPalCard() {
  const { data: config, setData } = useLoad(() => api.paypal.config(), []);
  const [test, setTest] = useState<TestResult | null>(null);
  const form = useDraft({
    environment: config?.environment ?? 'sandbox',
    clientId: config?.merchantClientId ?? '',
    merchantEmail: config?.merchantEmail ?? '',
    clientSecret: '',
    webhookId: '',
  });
  const { values } = form;

  const save = useAction(
    () => {
      setTest(null);
      // An empty secret would delete the stored one.
      const { clientSecret, webhookId } = values;
      return api.paypal.saveConfig({
        ...values,
        clientSecret: clientSecret.trim() || undefined,
        webhookId: webhookId.trim() || undefined,
      });
    },
    {
      failure: 'Could not save.',
      async onDone(saved) {
        setData(saved);
        form.markSaved(values);
        toast.success(
          'PayPal credentials saved.',
          'The secret is encrypted with your OS keystore.',
        );
        const result = await api.paypal.test();
        setTest(result);
        if (result.ok) toast.success(result.message);
        else toast.error('PayPal rejected the credentials.', result.message);
      },
    },
  );
  const testOnly = useAction(() => api.paypal.test(), {
    onDone(result) {
      setTest(result);
      toast[result.ok ? 'success' : 'error'](result.message);
    },
  });
  const disconnect = useAction(async () => {
    const confirmed = await confirm({
      title: 'Disconnect PayPal?',
      message:
        'The stored credentials are deleted from this machine. Card and cash tenders keep working; PayPal QR checkout stops until you reconnect.',
      confirmLabel: 'Disconnect',
      tone: 'danger',
    });
    if (!confirmed) return;
    setData(await api.paypal.disconnect());
    form.markSaved(values);
    setTest(null);
    toast.success('PayPal disconnected.');
  });

  return (
    <SettingsCard
      title={
        <span className="flex flex-wrap items-center gap-2">
          Take payments with
          <span className="flex rounded-md bg-paper px-1.5 py-1">
            <PayPalWordmark height={17} />
          </span>
        </span>
      }
      description="Money goes directly to your PayPal account."
      aside={
        config?.connected ? (
          <Badge icon="check">Connected · {config.environment}</Badge>
        ) : (
          <Badge tone="warn">Not connected</Badge>
        )
      }
      footer={
        <>
          {config?.connected && (
            <Button variant="danger" icon="x" className="mr-auto" onClick={() => disconnect.run()}>
              Disconnect
            </Button>
          )}
          <Button icon="refresh" loading={testOnly.busy} onClick={() => testOnly.run()}>
            Test only
          </Button>
          <Button
            variant="primary"
            loading={save.busy}
            disabled={!values.clientId.trim()}
            onClick={() => save.run()}
          >
            Save & test connection
          </Button>
        </>
      }
    >
      <SegmentedField
        label="Environment"
        options={ENVIRONMENTS}
        value={values.environment}
        onChange={(environment) => form.set({ environment })}
      />
      {values.environment === 'live' && (
        <Notice tone="warn">
          Live mode moves real money. Test the whole flow in sandbox first.
        </Notice>
      )}
      <Input
        label="Client ID"
        icon="key"
        placeholder="AbC1dEf2gHi3..."
        hint="From your PayPal Developer dashboard → Apps & Credentials."
        {...form.field('clientId')}
      />
      <SecretInput
        label="Client secret"
        placeholder={
          config?.hasMerchantSecret ? '•••••••• stored — type to replace' : 'EJk4lMn5oPq6...'
        }
        hint="Encrypted with your operating system's keystore. It never reaches the user interface again."
        {...form.field('clientSecret')}
      />
      <div className="grid grid-cols-2 items-start gap-3 narrow:grid-cols-1">
        <Input
          label="Merchant email"
          type="email"
          hint="Shown on receipts. Optional."
          {...form.field('merchantEmail')}
        />
        <Input
          label="Webhook ID"
          placeholder={config && 'Optional'}
          hint="Only needed if you verify PayPal webhooks."
          {...form.field('webhookId')}
        />
      </div>
      {test && (
        <Notice
          tone={test.ok ? 'success' : 'danger'}
          title={test.ok ? 'Connection verified' : 'Connection failed'}
        >
          {test.message}
        </Notice>
      )}
    </SettingsCard>
  );
}
