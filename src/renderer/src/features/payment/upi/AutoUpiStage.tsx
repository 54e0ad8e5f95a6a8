// A UPI payment on a single-use code from the gateway, which confirms it.
import { twoDigits } from '@shared/numbers';
import { useEffect, useEffectEvent, useState } from 'react';
import { api } from '../../../lib/api';
import { toastFailure, useNow } from '../../../state';
import { Button, cx, Icon, QrFrame, Spinner, UpiLogo } from '../../../ui';
import { AttemptNotice } from '../AttemptNotice';
import { BackButton, QrLayout, type StageProps, StatusLine } from '../parts';
import { useAttempt } from '../recorder/attempts';
import { type CodeView, offerCode } from './gateway-code';

/**
 * Shared by two phases below, so the title and text stay the same when the spinner gives way to
 * the code.
 */
const SCAN = {
  title: 'Scan and pay with UPI',
  text: 'Google Pay, PhonePe, Paytm or any bank app. The amount is already filled in, and this screen moves on by itself once the money arrives.',
};

/**
 * Looked up by `phase`. There is no entry for `error`, because that text comes from the failure
 * itself; a new phase in `CodeView` needs an entry here or a branch of its own where `words` is
 * set.
 */
const WORDS = {
  creating: SCAN,
  waiting: SCAN,
  paid: {
    title: 'Payment received',
    text: 'The bank confirmed it. The bill is being closed and printed.',
  },
  expired: {
    title: 'This code has expired',
    text: 'Nothing was paid on it. Make a new code for the customer to scan.',
  },
};

/**
 * `offerCode` does the work and reports through `setView`; this component only draws the phase it
 * was last told. While `useAttempt` returns an attempt, its notice replaces the buttons, so that
 * the cashier settles that one before going back, making a new code or confirming by hand.
 * `onManual` makes `UpiStage` show the manual stage instead, which unmounts this one and so gives
 * up its code.
 */
export function AutoUpiStage({ ticket, onBack, onManual }: StageProps & { onManual: () => void }) {
  const attempt = useAttempt(ticket.orderId);
  const [view, setView] = useState<CodeView>({ phase: 'creating' });
  // Aborted when its code is no longer shown. Each new one makes a new code.
  const [visit, setVisit] = useState(() => new AbortController());
  // An effect event reads the latest `ticket` without being a dependency of the effect. Were
  // `ticket` a dependency, a parent passing a new object would drop the code on screen and make
  // another.
  const offer = useEffectEvent((left: AbortSignal) => offerCode(ticket, left, setView));
  // Runs once for each `visit`, so replacing the controller is all that the "New QR code" button
  // has to do. The promise can be left alone because `offerCode` turns its failures into a view.
  useEffect(() => {
    void offer(visit.signal);
    // Aborting stops the updates to this view, not the care for the money: `offerCode` leaves its
    // loop at once and hands over to `retireCode`, which closes the code and records what was paid
    // on it.
    return () => visit.abort();
  }, [visit]);

  const { phase } = view;
  const words =
    phase === 'error' ? { title: 'The code could not be made', text: view.message } : WORDS[phase];
  return (
    <QrLayout
      {...words}
      code={<Code view={view} />}
      mark={<UpiLogo height={22} />}
      amount={ticket.payable}
    >
      {phase === 'waiting' && !attempt && <StatusLine>Waiting for the payment…</StatusLine>}
      {attempt && <AttemptNotice attempt={attempt} onDropped={onBack} />}
      {!attempt && phase !== 'paid' && (
        <>
          <div className="flex flex-wrap gap-2.5">
            <BackButton onClick={onBack} />
            {(phase === 'expired' || phase === 'error') && (
              <Button
                variant="primary"
                size="lg"
                icon="refresh"
                onClick={() => setVisit(new AbortController())}
              >
                New QR code
              </Button>
            )}
          </div>
          <Button
            variant="plain"
            size="sm"
            className="-ml-3.5 self-start underline"
            onClick={onManual}
          >
            Customer already paid another way? Confirm by hand
          </Button>
        </>
      )}
    </QrLayout>
  );
}

function Code({ view }: { view: CodeView }) {
  // These two phases carry no `code`, so they must return before it is read below.
  if (view.phase === 'creating' || view.phase === 'error') {
    return (
      <QrFrame size={260}>
        {view.phase === 'error' ? (
          <Icon name="qr" size={56} className="opacity-30" />
        ) : (
          <Spinner size={24} />
        )}
      </QrFrame>
    );
  }
  const { phase, code } = view;
  // Once paid or expired, the image is dimmed, so that it no longer looks like something to scan.
  // The browser fallback is offered only while waiting, for the same reason.
  return (
    <>
      <QrFrame size={260}>
        {code.image ? (
          <img
            src={code.image}
            alt="UPI payment QR code"
            className={cx('size-full min-h-0 object-cover', phase !== 'waiting' && 'opacity-15')}
          />
        ) : (
          phase === 'waiting' && (
            <span className="flex flex-col items-center gap-3">
              The QR image could not be loaded here.
              <Button onClick={() => api.upi.openQrPage(code.imageUrl).catch(toastFailure)}>
                Show it in the browser
              </Button>
            </span>
          )
        )}
        {phase === 'paid' && (
          <span className="absolute grid size-24 place-items-center rounded-full bg-brand text-on-brand">
            <Icon name="check" size={52} strokeWidth={2.4} />
          </span>
        )}
      </QrFrame>
      {phase === 'waiting' && <Countdown expiresAt={code.expiresAt} />}
    </>
  );
}

function Countdown({ expiresAt }: { expiresAt: number }) {
  // Both times are in milliseconds. With 125,900 ms left this gives 125 seconds, shown as 2
  // minutes and 5 seconds. It stops at 0 because the phase can stay `waiting` past `expiresAt`,
  // until the gateway has answered and the code is retired.
  const seconds = Math.max(0, Math.floor((expiresAt - useNow(1000)) / 1000));
  return (
    <p className="text-sm text-muted">
      Code valid for {Math.floor(seconds / 60)}:{twoDigits(seconds % 60)}
    </p>
  );
}
