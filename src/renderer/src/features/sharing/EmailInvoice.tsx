// The form that e-mails a bill or a quotation to the customer as a PDF.
import { isEmail } from '@shared/mail';
import { hasRole } from '@shared/roles';
import type { MailStatus } from '@shared/routes/mail';
import type { EstimateInput } from '@shared/routes/print';
import { useId, useState } from 'react';
import { useNavigate } from 'react-router';
import { api } from '../../lib/api';
import { toast, useAction, useApp, useLoad } from '../../state';
import { Button, cx, Form, Icon, Input } from '../../ui';

export interface EmailInvoiceProps {
  orderId?: string;
  /** E-mails a quotation of this cart instead of a bill. */
  estimate?: EstimateInput;
  initialTo?: string | null;
  onSent?: (to: string) => unknown;
  /** Called before "Set up email" leaves the page, for a dialog that must close first. */
  onLeave?: () => void;
  compact?: boolean;
}

const SUGGEST_DELAY_MS = 180;

export function EmailInvoice(props: EmailInvoiceProps) {
  const localOnly = props.estimate !== undefined;
  const status = useLoad(() => api.mail.status(localOnly), [localOnly], { discardStale: true });
  const problem = status.data?.problem;
  const isMissing = !status.loading && !status.data?.configured;
  return (
    // The minimum height keeps the buttons around it from moving when the status arrives.
    <div
      className={cx(
        'flex w-full flex-col justify-center gap-2 rounded-card border border-line text-left',
        props.compact ? 'min-h-30 p-3' : 'min-h-32 p-4',
        isMissing ? 'border-dashed' : 'bg-raised',
      )}
    >
      {isMissing && !problem && <SetUpPrompt onLeave={props.onLeave} />}
      {problem && (
        <>
          <Heading>Email the invoice</Heading>
          <p className="text-sm text-muted">{problem}</p>
        </>
      )}
      {status.data?.configured && (
        <AddressForm key={props.orderId} {...props} status={status.data} />
      )}
    </div>
  );
}

function Heading({ children }: { children: string }) {
  return (
    <h4 className="flex items-center gap-2 text-sm font-semibold text-ink">
      <Icon name="mail" size={16} className="text-muted" />
      {children}
    </h4>
  );
}

function SetUpPrompt({ onLeave }: Pick<EmailInvoiceProps, 'onLeave'>) {
  const isManager = useApp((app) => hasRole(app.user?.role, 'manager'));
  const navigate = useNavigate();
  const openSettings = () => {
    onLeave?.();
    navigate('/settings/email');
  };
  return (
    <>
      <Heading>Email the invoice</Heading>
      <div className="flex flex-wrap items-center gap-x-4 gap-y-2">
        <p className="flex-[1_1_11rem] text-sm leading-snug text-muted">
          {isManager
            ? 'Add the shop’s email once, and any bill can be emailed to the customer as a PDF.'
            : 'A manager needs to add the shop’s email in Settings before bills can be emailed.'}
        </p>
        {isManager && <Button onClick={openSettings}>Set up email</Button>}
      </div>
    </>
  );
}

function describe(status: MailStatus, sentTo: string | null): string {
  if (sentTo) return `Sent to ${sentTo}, with the bill attached as a PDF.`;
  if (status.deliveryFrom) return `Delivered by Pelluvo. Replies go to ${status.email}.`;
  return `From ${status.email}, with the bill attached as a PDF.`;
}

function AddressForm(props: EmailInvoiceProps & { status: MailStatus }) {
  const { orderId = '', estimate, initialTo, onSent, status } = props;
  const [to, setTo] = useState(initialTo ?? '');
  const [sentTo, setSentTo] = useState<string | null>(null);
  const [shownInitial, setShownInitial] = useState(initialTo);
  if (shownInitial !== initialTo) {
    setShownInitial(initialTo);
    setTo(initialTo ?? '');
    // A bill reloaded after our own send brings that address back; it is still sent.
    if (initialTo !== sentTo) setSentTo(null);
  }

  const listId = useId();
  const suggestions = useLoad(() => api.mail.recipients(to), [to], {
    debounceMs: SUGGEST_DELAY_MS,
  });
  const send = useAction(
    () => (estimate ? api.mail.estimate(estimate, to) : api.orders.emailInvoice(orderId, to)),
    {
      failure: 'The invoice could not be emailed.',
      onDone: (result) => {
        setSentTo(result.to);
        toast.success(`${estimate ? 'Quotation' : 'Invoice'} emailed to ${result.to}.`);
        return onSent?.(result.to);
      },
    },
  );

  const title = estimate ? 'Email the quotation' : 'Email the invoice';
  const isValid = isEmail(to);
  const isSent = sentTo === to.toLowerCase();
  return (
    <>
      <Heading>{title}</Heading>
      <Form
        noValidate
        className="flex items-start gap-2"
        onSubmit={(event) => {
          if (!isValid) return;
          // A focused field would refuse the next sale's first scan.
          event.currentTarget.querySelector('input')?.blur();
          void send.run();
        }}
      >
        <Input
          type="email"
          aria-label={title}
          placeholder="customer@example.com"
          autoComplete="off"
          // A barcode and its Enter would extend the address and send the bill there.
          data-scan="refuse"
          data-autofocus={estimate ? true : undefined}
          list={listId}
          className="flex-1"
          value={to}
          error={to && !isValid ? 'Check the address.' : null}
          onChange={({ target }) => {
            setTo(target.value.trim());
            setSentTo(null);
          }}
        />
        <datalist id={listId}>
          {!suggestions.error &&
            suggestions.data?.map((address) => <option key={address} value={address} />)}
        </datalist>
        <Button
          type="submit"
          variant="primary"
          className="h-11"
          icon={isSent ? 'check' : 'send'}
          disabled={!isValid}
          loading={send.busy}
        >
          {isSent ? 'Sent' : 'Send'}
        </Button>
      </Form>
      <p className={cx('text-xs wrap-anywhere', sentTo ? 'text-brand-ink' : 'text-muted')}>
        {describe(status, sentTo)}
      </p>
    </>
  );
}
