// The form that sends a bill on WhatsApp: through the shop's phone, or from this device.
import type { WhatsAppContact, WhatsAppPhoneStatus } from '@shared/routes/whatsapp';
import { useState } from 'react';
import { api } from '../../lib/api';
import { money } from '../../lib/format';
import { toast, toastFailure, useAction, useApp, useDraft, useLoad } from '../../state';
import { Button, Form, Input } from '../../ui';
import { canShareOnThisPhone, shareOnThisPhone } from './phone-bridge';
import { countryCodeOf, whatsappNumber, whatsappText, whatsappUrl } from './whatsapp';

export interface WhatsAppInvoiceProps {
  orderId: string;
  /** Hands the bill to the shop's phone once, without a tap, if the customer's number is known. */
  auto?: boolean;
}

const FAILURES = {
  handOver: 'Could not hand the bill to the WhatsApp phone.',
  shareWithPdf: 'Could not open WhatsApp.',
  clickToChat: 'Could not prepare the WhatsApp message.',
};

type Way = keyof typeof FAILURES;

const hasOtherPhone = (status?: WhatsAppPhoneStatus) =>
  Boolean(status?.linked && !status.thisDevice);

export function WhatsAppInvoice(props: WhatsAppInvoiceProps) {
  const isEnabled = useApp((app) => app.settings?.whatsappEnabled !== 0);
  return isEnabled && <NumberForm key={props.orderId} {...props} />;
}

function NumberForm({ orderId, auto = false }: WhatsAppInvoiceProps) {
  const settings = useApp((app) => app.settings);
  const contact = useLoad(() => api.orders.whatsappContact(orderId), [orderId]).data;
  const form = useDraft({ phone: contact?.phone ?? '' });
  const [handedOver, setHandedOver] = useState<string | null>(null);
  const countryCode = countryCodeOf(settings);

  const messageWith = (link: string, to = contact) =>
    whatsappText(settings?.whatsappMessage, {
      customer: to?.name || 'there',
      shop: settings?.storeName,
      orderNo: to?.orderNo,
      total: to && money(to.total),
      link,
    });

  async function handOver(phone: string, to?: WhatsAppContact, via?: WhatsAppPhoneStatus) {
    await api.whatsapp.queue({ orderId, phone, message: messageWith('{link}', to) });
    const offline = via?.online ? '' : ' The phone is offline; it opens there when it is back.';
    setHandedOver(`Sent to ${via?.deviceName || 'the WhatsApp phone'} for +${phone}.${offline}`);
  }

  const automatic = useAction(
    async (via: WhatsAppPhoneStatus) => {
      const to = await api.orders.whatsappContact(orderId);
      const phone = whatsappNumber(to.phone ?? '', countryCode);
      if (phone) await handOver(phone, to, via);
    },
    { failure: FAILURES.handOver },
  );
  const { data: status, error: statusError } = useLoad(async () => {
    const status = await api.whatsapp.status();
    // Not in an effect: a quick cashier starts the next sale before the status has arrived.
    if (auto && settings?.whatsappAutoSend !== 0 && hasOtherPhone(status))
      void automatic.run(status);
    return status;
  }, []);

  const ways: Record<Way, (phone: string) => Promise<void>> = {
    handOver: (phone) => handOver(phone, contact, status),
    async shareWithPdf(phone) {
      const { url } = await api.orders.invoiceLink(orderId);
      // Without the PDF the message still carries the link; the request client shows the error.
      const pdf = await api.whatsapp
        .prepare({ orderNo: contact?.orderNo ?? '', pdfUrl: url })
        .catch(() => null);
      shareOnThisPhone(pdf?.path ?? null, phone, messageWith(url));
    },
    async clickToChat(phone) {
      const { url } = await api.orders.invoiceLink(orderId);
      await api.sys.openExternal(whatsappUrl(phone, messageWith(url)));
      toast.success('WhatsApp is open with the invoice.', 'Tap Send in WhatsApp to deliver it.');
    },
  };

  const { run: send, busy: isSending } = useAction(async (way: Way, phone: string) => {
    if (!phone) {
      throw new Error(
        'Enter the customer’s WhatsApp number, with the country code if it is from abroad.',
      );
    }
    await ways[way](phone).catch((error) => toastFailure(error, FAILURES[way]));
  });

  const busy = isSending || automatic.busy;
  const isViaPhone = hasOtherPhone(status);
  const typed = form.values.phone.trim();
  const number = whatsappNumber(typed, countryCode);
  const directWay = status?.thisDevice && canShareOnThisPhone() ? 'shareWithPdf' : 'clickToChat';
  return (
    <div className="flex w-full flex-col gap-2 rounded-card border border-line bg-raised p-4 text-left">
      <Form
        className="flex flex-wrap items-end gap-2"
        onSubmit={(event) => {
          // A focused field would refuse the next sale's first scan.
          if (number) event.currentTarget.querySelector('input')?.blur();
          if (!busy) void send(isViaPhone ? 'handOver' : directWay, number);
        }}
      >
        <Input
          type="tel"
          label="WhatsApp number"
          placeholder="e.g. 0412 345 678"
          autoComplete="off"
          // A barcode looks just like an international number.
          data-scan="refuse"
          className="flex-[99_1_9.5rem]"
          {...form.field('phone')}
        />
        <Button
          type="submit"
          icon="chat"
          className="h-11 max-w-full grow"
          disabled={!typed}
          loading={busy}
        >
          <span className="truncate">
            {isViaPhone
              ? `Send from ${status?.deviceName || 'WhatsApp phone'}`
              : 'Send on WhatsApp'}
          </span>
        </Button>
      </Form>
      <div role="status" className="flex flex-col gap-1 text-xs leading-snug empty:hidden">
        {typed && !number && (
          <p className="text-warn">Add the country code, for example +61 412 345 678.</p>
        )}
        {handedOver && <p className="font-medium text-brand-ink">{handedOver}</p>}
        {statusError && <p className="text-muted">{statusError}</p>}
      </div>
      {isViaPhone && (
        <Button
          variant="plain"
          size="sm"
          className="-mb-2 -ml-3.5 self-start underline underline-offset-2"
          disabled={busy}
          onClick={() => send('clickToChat', number)}
        >
          Or open WhatsApp on this device
        </Button>
      )}
    </div>
  );
}
