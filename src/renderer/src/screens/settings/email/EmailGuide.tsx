// The help beside the mailbox form.
import { SettingsCard } from '../../../ui';
import { TitledSteps } from '../Steps';

const STEPS = [
  [
    'Choose your provider',
    'Gmail, Microsoft 365, Zoho, Yahoo, your web host — the server settings fill themselves in.',
  ],
  [
    'Enter the address and password',
    'For Gmail and Yahoo that is an app password, made in your account’s security page.',
  ],
  [
    'Send yourself a test',
    'If it arrives, you are done. If not, the message says what the server objected to.',
  ],
  [
    'Deliver the invoice PDF',
    'From then on, paid member bills are emailed automatically to their saved address. For walk-ins, enter the customer’s email after payment. The bill is attached as a PDF.',
  ],
];

export function EmailGuide() {
  return (
    <div className="flex flex-col gap-4">
      <SettingsCard icon="list" title="How it works">
        <TitledSteps steps={STEPS} />
      </SettingsCard>
      <SettingsCard title="Your password" icon="shield">
        <p className="text-sm leading-relaxed text-muted">
          Your password is stored encrypted for this shop and is never shown again. It is sent only
          over an encrypted connection to the mail provider you choose. Invoices are sent from your
          connected business mailbox.
        </p>
      </SettingsCard>
    </div>
  );
}
