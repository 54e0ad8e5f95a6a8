// Takes a PayPal payment: the customer scans the approval link, and the till captures the funds.
import { useEffect, useEffectEvent } from 'react';
import { api, quiet } from '../../../lib/api';
import { toastFailure, useAction, useLoad } from '../../../state';
import { Button, Icon, Notice, PayPalWordmark, QrCode, QrFrame, Spinner } from '../../../ui';
import { AttemptNotice } from '../AttemptNotice';
import { BackButton, QrLayout, type StageProps, StatusLine } from '../parts';
import { useAttempt } from '../recorder/attempts';
import { capturePayment } from './capture';
import { APPROVED, createCheckout } from './checkout';

/**
 * Ticks don't wait for an earlier reply, so a check slower than this overlaps the next one.
 */
const POLL_MS = 2500;
const QR_SIZE = 280;

/** The ticket must already be saved. */
export function PayPalStage({ ticket, onBack }: StageProps) {
  // Lives outside the component: a capture begun on an earlier visit shows up here again and hides
  // the code.
  const attempt = useAttempt(ticket.orderId);
  const checkout = useLoad(() => createCheckout(ticket), []);
  // `approveUrl` can be missing for an order that is approved already. The spinner then stays
  // until the first poll, 2.5 seconds later, sees the status and starts the capture.
  const { providerOrderId, approveUrl } = checkout.data ?? {};
  // Rejects only if nothing was captured, and `capture.error` then feeds the notice below. An
  // unclear outcome resolves instead and appears as an `unconfirmed` attempt.
  const capture = useAction((id: string) => capturePayment(ticket, id), { failure: false });
  // Lets the timer call the current `run` without listing it as a dependency, which could restart
  // the interval on a render.
  const onApproved = useEffectEvent(capture.run);

  useEffect(() => {
    if (!providerOrderId) return;
    let isWatching = true;
    const timer = setInterval(async () => {
      // A failed check gives undefined, which is not an approved status, so the next tick simply
      // asks again.
      const order = await quiet('paypal:getOrder', { providerOrderId }).catch(toastFailure);
      // Checked after the await: a reply may arrive once the screen has closed or another reply
      // has already started the capture.
      if (!isWatching || !APPROVED.includes(order?.status)) return;
      // Must come before the capture, or later ticks would start it again.
      stop();
      void onApproved(providerOrderId);
    }, POLL_MS);
    function stop() {
      isWatching = false;
      clearInterval(timer);
    }
    // Leaving the screen ends the watching, but a capture already under way runs on.
    return stop;
  }, [providerOrderId]);

  const error = checkout.error ?? capture.error;
  const isCapturing = attempt?.state === 'charging' || attempt?.state === 'recording';
  return (
    <QrLayout
      code={
        approveUrl && !error && !attempt ? (
          <QrCode
            text={approveUrl}
            label="PayPal checkout QR code"
            size={QR_SIZE}
            color="#0E3B24"
          />
        ) : (
          <QrFrame size={QR_SIZE}>
            {error || attempt ? (
              <Icon name="qr" size={56} className="opacity-30" />
            ) : (
              <span className="flex flex-col items-center gap-3">
                <Spinner size={24} />
                Opening a PayPal order…
              </span>
            )}
          </QrFrame>
        )
      }
      mark={<PayPalWordmark height={20} />}
      title="Scan to pay"
      text="The customer scans this code with their phone and approves the payment in PayPal. The till watches for the approval and captures it automatically — nothing to type."
      amount={ticket.payable}
      detail={`Reference ${ticket.orderNo ?? 'new'}`}
    >
      {error && (
        <Notice tone="danger" title="PayPal could not take this payment">
          {error}
        </Notice>
      )}
      {isCapturing && <StatusLine>Approved — capturing the funds…</StatusLine>}
      {approveUrl && !error && !attempt && (
        <StatusLine>Waiting for the customer to approve…</StatusLine>
      )}
      {attempt ? (
        <AttemptNotice attempt={attempt} onDropped={onBack} />
      ) : (
        <div className="flex flex-wrap gap-2.5">
          <BackButton onClick={onBack}>Choose another method</BackButton>
          {approveUrl && !error && (
            <Button
              size="lg"
              icon="openOutside"
              title="Open the checkout on this machine instead"
              onClick={() => api.sys.openExternal(approveUrl).catch(toastFailure)}
            >
              Open here
            </Button>
          )}
        </div>
      )}
    </QrLayout>
  );
}
