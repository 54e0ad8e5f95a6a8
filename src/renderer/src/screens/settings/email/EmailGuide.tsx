// The help beside the mailbox form.
import { SettingsCard } from '../../../ui';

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
    'Paid member bills are emailed automatically to their saved address. For walk-ins, enter the customer’s email after payment. Every email includes a PDF attachment and a PDF download link.',
  ],
];

export function EmailGuide() {
  return (
    <div className="flex flex-col gap-4">
      <SettingsCard title="How it works">
        <ol className="flex flex-col gap-4">
          {STEPS.map(([title, detail], index) => (
            <li key={title} className="flex gap-3">
              <span className="grid size-6 shrink-0 place-items-center rounded-full bg-brand-soft text-xs font-bold text-brand-ink">
                {index + 1}
              </span>
              <div>
                <p className="text-sm leading-6 font-semibold">{title}</p>
                <p className="text-xs leading-relaxed text-muted">{detail}</p>
              </div>
            </li>
          ))}
        </ol>
      </SettingsCard>
      <SettingsCard title="Your password" icon="shield">
        <p className="text-xs leading-relaxed text-muted">
          Your password is stored encrypted for this shop and is never shown again. It is sent only
          over an encrypted connection to the mail provider you choose. Invoices are sent from your
          connected business mailbox.
        </p>
      </SettingsCard>
    </div>
  );
}
