// The "Payments" tab: the shop's PayPal account and UPI, with help on setting them up.
import { api } from '../../../lib/api';
import { toastFailure } from '../../../state';
import { Button, Icon, SettingsCard } from '../../../ui';
import { Steps, TitledSteps } from '../Steps';
import { PayPalCard } from './PayPalCard';
import { UpiAutoCard } from './UpiAutoCard';
import { UpiCard } from './UpiCard';

const DASHBOARD_URL = 'https://developer.paypal.com/dashboard/applications';

const PAYING_STEPS = [
  [
    'The till opens a PayPal order',
    'Created from the main process using your credentials, for the exact ticket amount.',
  ],
  [
    'The customer scans a QR code',
    'The approval link is rendered on screen. They scan it and approve in their own PayPal app.',
  ],
  [
    'The till captures automatically',
    'It polls until PayPal reports the order approved, captures the funds and closes the receipt.',
  ],
];

const protections = () => [
  window.api.platform === 'win32'
    ? 'Encrypted with Windows DPAPI, bound to your Windows user account. Copying the file to another machine yields nothing usable.'
    : 'Encrypted with a key from this computer’s keystore, bound to your user account. Copying the file to another machine yields nothing usable.',
  'Only the main process can read it. The user interface has no path to the value once saved.',
  'Every PayPal call is made from the main process, so the secret never travels through the page.',
  'Card numbers are never read or stored by this software. Chip and tap payments stay on your card terminal, which keeps this till out of PCI scope.',
];

export function PaymentsSettings() {
  return (
    <div className="grid items-start gap-4 lg:grid-cols-2">
      <div className="flex min-w-0 flex-col gap-4">
        <PayPalCard />
        <SettingsCard icon="key" title="Getting your credentials">
          <Steps>
            <p>
              Sign in at <b>developer.paypal.com</b> with your PayPal business account.
            </p>
            <p>
              Open <b>Apps & Credentials</b> and switch to Sandbox or Live.
            </p>
            <p>
              Create an app (or open an existing one) and copy its <b>Client ID</b> and{' '}
              <b>Secret</b>.
            </p>
            <p>Paste both here and press Save & test.</p>
          </Steps>
          <Button
            block
            iconRight="arrowRight"
            onClick={() => api.sys.openExternal(DASHBOARD_URL).catch(toastFailure)}
          >
            Open the PayPal dashboard
          </Button>
        </SettingsCard>
        <SettingsCard icon="list" title="How a customer pays">
          <TitledSteps steps={PAYING_STEPS} />
        </SettingsCard>
      </div>
      <div className="flex min-w-0 flex-col gap-4">
        <UpiCard />
        <UpiAutoCard />
        <SettingsCard icon="shield" title="How your secret is protected">
          <ul className="flex flex-col gap-2.5">
            {protections().map((line) => (
              <li key={line} className="flex gap-2.5 text-sm leading-relaxed text-muted">
                <Icon name="check" size={16} className="mt-1 text-brand-ink" />
                {line}
              </li>
            ))}
          </ul>
        </SettingsCard>
        <SettingsCard icon="wallet" title="Other tender types">
          <p className="text-sm leading-relaxed text-muted">
            Cash, external card terminals, gift cards, member tabs and pay later need no
            configuration — they are always available on the payment screen and are recorded against
            the receipt for reconciliation.
          </p>
        </SettingsCard>
      </div>
    </div>
  );
}
