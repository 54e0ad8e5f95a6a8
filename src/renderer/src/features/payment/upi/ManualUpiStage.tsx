// A UPI payment to the shop's own UPI ID, which the cashier confirms by hand.
import { useState } from 'react';
import { currencyCode } from '../../../lib/format';
import { Button, Checkbox, cx, Input, UpiLogo } from '../../../ui';
import { AttemptNotice } from '../AttemptNotice';
import { BackButton, BrandPlate, QrLayout, type StageProps } from '../parts';
import { needsCashier, useAttempt } from '../recorder/attempts';
import { takePayment } from '../recorder/recorder';
import { billNote, useUpiReadiness } from './link';
import { UpiQr } from './UpiQr';

/**
 * Nothing here asks a gateway: the cashier's tick is the only evidence, and the button then passes
 * the ticket's whole `payable` to `takePayment`. The amount can't be edited, so a part payment has
 * to arrive as a ticket of its own.
 */
export function ManualUpiStage({ ticket, onBack }: StageProps) {
  const { payable: amount, orderNo } = ticket;
  const readiness = useUpiReadiness();
  // Has two roles. An attempt that needs the cashier replaces the form with its notice. Any other
  // attempt keeps the form but blocks the back button and shows the main button as loading, so the
  // same payment isn't taken twice.
  const attempt = useAttempt(ticket.orderId);
  // Kept to letters and digits, at most 22 of them: "AB-12 34" becomes "AB1234". It is optional,
  // but worth typing: if money also arrives on a gateway code for this bill, `isSameTransfer`
  // recognises the payment by its UTR. Without one, only the equal amount hints at it, and the
  // cashier has to decide.
  const [reference, setReference] = useState('');
  // Starts unticked each time the stage is mounted, so a tick never carries over from an earlier
  // visit.
  const [isSeen, setSeen] = useState(false);
  // Must stay below the hooks, since React needs them called in the same order on each render.
  if (!readiness.ok) return <NotReady reason={readiness.reason} onBack={onBack} />;

  // The QR code and the text on screen both use `billNote(orderNo)`, so the cashier can match the
  // note on the customer's phone with the bill.
  return (
    <QrLayout
      code={<UpiQr amount={amount} note={billNote(orderNo)} size={260} />}
      mark={<UpiLogo height={22} />}
      title="Scan and pay with UPI"
      text="Google Pay, PhonePe, Paytm or any bank app. The amount is already filled in on the customer's phone."
      amount={amount}
      detail={billNote(orderNo)}
    >
      {attempt && needsCashier(attempt) ? (
        <AttemptNotice attempt={attempt} onDropped={onBack} />
      ) : (
        <>
          <Input
            label="UTR / reference (optional)"
            placeholder="12-digit number from the UPI app"
            inputMode="numeric"
            value={reference}
            onChange={({ target }) =>
              setReference(target.value.replace(/[^A-Za-z0-9]/g, '').slice(0, 22))
            }
          />
          <Checkbox
            checked={isSeen}
            onChange={setSeen}
            className={cx(
              'rounded-field border px-3.5 py-2.5',
              isSeen ? 'border-brand bg-brand-soft' : 'border-line bg-raised',
            )}
          >
            I have seen the payment succeed — on the customer's screen or in the shop's UPI app. The
            till cannot check this by itself.
          </Checkbox>
          <div className="grid grid-cols-[auto_1fr] gap-2.5">
            <BackButton disabled={Boolean(attempt)} onClick={onBack} />
            <Button
              variant="primary"
              size="lg"
              icon="check"
              disabled={!isSeen || amount <= 0}
              loading={Boolean(attempt)}
              onClick={() => takePayment(ticket, { method: 'upi', amount, reference })}
            >
              Payment received
            </Button>
          </div>
        </>
      )}
    </QrLayout>
  );
}

/**
 * Replaces the whole stage, so no payment can be confirmed from here and going back is the only
 * way on. Both cases are for a manager to solve in the settings, hence the directions instead of a
 * form.
 */
function NotReady({ reason, onBack }: { reason: 'setup' | 'currency'; onBack: () => void }) {
  return (
    <div className="mx-auto flex max-w-md flex-col items-center gap-4 py-6 text-center">
      <BrandPlate>
        <UpiLogo height={30} />
      </BrandPlate>
      <h3 className="text-2xl font-bold text-ink">
        {reason === 'setup' ? 'UPI is not set up yet' : 'UPI only takes Indian rupees'}
      </h3>
      <p className="text-base text-balance text-muted">
        {reason === 'setup' ? (
          <>
            A manager adds the shop's UPI ID in <b>Settings → Payments</b>. It takes a minute, and
            the QR code appears here from then on.
          </>
        ) : (
          <>
            This till charges in <b>{currencyCode()}</b>. To take UPI, a manager sets the shop's
            currency to <b>INR</b> in Settings → Store.
          </>
        )}
      </p>
      <BackButton onClick={onBack}>Choose another way to pay</BackButton>
    </div>
  );
}
