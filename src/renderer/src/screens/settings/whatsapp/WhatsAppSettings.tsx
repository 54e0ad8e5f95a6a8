// The WhatsApp tab: the shop's phone, and the message that goes with a bill.
import { digitsOf } from '@shared/values';
import {
  countryCodeOf,
  DEFAULT_WHATSAPP_MESSAGE,
  whatsappNumber,
  whatsappText,
} from '../../../features/sharing';
import { api } from '../../../lib/api';
import { money } from '../../../lib/format';
import { toast, useAction, useApp, useDraft, useLoad } from '../../../state';
import { Button, CardGrid, Input, SettingsCard, SwitchRow, Textarea } from '../../../ui';
import { WhatsAppPhoneCard } from './WhatsAppPhoneCard';

/**
 * A number in local form, without a country code, so the hint can show what the typed code does to
 * it.
 */
const EXAMPLE_NUMBER = '0412 345 678';

/**
 * The tab edits a draft, and nothing but the save button writes it to the settings. The phone card
 * above it saves its own switch directly, apart from this draft.
 */
export function WhatsAppSettings() {
  const settings = useApp((app) => app.settings);
  // A setting other than 0 counts as enabled, even a missing one. An empty stored message gives
  // the default text, so the box doesn't open blank.
  const form = useDraft({
    isEnabled: settings?.whatsappEnabled !== 0,
    countryCode: countryCodeOf(settings),
    message: settings?.whatsappMessage || DEFAULT_WHATSAPP_MESSAGE,
  });
  const { isEnabled, countryCode, message } = form.values;

  // The draft holds what was typed, and the values are tidied only here: the country code goes
  // through digitsOf and the message loses its outer spaces.
  const save = useAction(
    () =>
      useApp.getState().patchSettings({
        whatsappEnabled: isEnabled ? 1 : 0,
        whatsappCountryCode: digitsOf(countryCode),
        whatsappMessage: message.trim(),
      }),
    {
      failure: 'Could not save.',
      // The draft is marked as saved only after the patch went through, so a failed save leaves
      // the edits standing as unsaved.
      onDone: () => {
        form.markSaved(form.values);
        toast.success('WhatsApp settings saved.');
      },
    },
  );
  // The placeholder must appear exactly as {link}, because includes minds the case: "{Link}" is
  // refused. This also stops an empty message, and it holds even while the button is switched off.
  function submit() {
    if (message.includes('{link}')) void save.run();
    else toast.error('Keep {link} in the message, so the customer gets their invoice.');
  }

  // Worked out from the draft on every render, so the hint follows the typing before anything is
  // saved. An empty result means no full number could be made, and the hint then asks for the code
  // in the customers' numbers.
  const example = whatsappNumber(EXAMPLE_NUMBER, countryCode);
  return (
    <CardGrid className="items-start">
      <WhatsAppPhoneCard />
      <SettingsCard
        icon="chat"
        title="WhatsApp invoices"
        description={
          <>
            Adds <b>Send on WhatsApp</b> to paid bills and receipts. It opens WhatsApp on this
            device with the customer’s number and the message below, including a secure link to
            their invoice. You tap Send in WhatsApp, from the WhatsApp account already on this
            device.
          </>
        }
        footer={
          <Button variant="primary" loading={save.busy} onClick={submit}>
            Save WhatsApp settings
          </Button>
        }
      >
        <SwitchRow
          label="Show Send on WhatsApp"
          hint="Turn off to hide the button."
          checked={isEnabled}
          onChange={(isEnabled) => form.set({ isEnabled })}
        />
        <Input
          label="Country code for local numbers"
          placeholder="e.g. 61"
          inputMode="numeric"
          hint={
            example
              ? `${EXAMPLE_NUMBER} is sent to +${example}`
              : 'Without a country code, customers’ numbers must include it.'
          }
          {...form.field('countryCode')}
        />
        <Textarea
          label="Message"
          rows={4}
          hint="You can use {customer}, {shop}, {orderNo}, {total} and {link}. Keep {link} so the customer gets the invoice."
          {...form.field('message')}
        />
      </SettingsCard>
      <Preview message={message} shop={settings?.storeName ?? 'Your shop'} />
    </CardGrid>
  );
}

/**
 * Fills the unsaved message through whatsappText with sample values, so a change to the wording or
 * a misspelt placeholder shows up while typing.
 */
function Preview({ message, shop }: { message: string; shop: string }) {
  // The address is loaded once when the preview appears. Until it arrives, or if the load fails,
  // the sample link starts at "/receipts" and the rest of the preview still works.
  const server = useLoad(() => api.account.link(), []).data?.url ?? '';
  const text = whatsappText(message, {
    customer: 'Sam',
    shop,
    orderNo: '261110-0001',
    total: money(149),
    link: `${server}/receipts/invoice/…`,
  });
  return (
    <SettingsCard icon="eye" title="Preview">
      <div className="rounded-field bg-bg p-5">
        <p className="ml-auto w-fit max-w-sm rounded-card rounded-tr-none bg-brand-soft px-4 py-3 text-sm leading-relaxed whitespace-pre-wrap wrap-anywhere shadow-card">
          {text}
        </p>
      </div>
      <p className="text-xs leading-snug text-muted">
        WhatsApp must be installed and signed in on this device. On a computer, that is WhatsApp
        Desktop or WhatsApp Web.
      </p>
    </SettingsCard>
  );
}
