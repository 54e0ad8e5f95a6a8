// Shows, on every page, the payments that are still open after their dialog has closed.
import { canTakePayment } from '@shared/roles';
import { useEffect } from 'react';
import { money } from '../../lib/format';
import { toastFailure, useApp } from '../../state';
import { Button, Notice } from '../../ui';
import { AttemptNotice } from './AttemptNotice';
import { cancelSale } from './card/card-sale';
import { METHOD_NAMES } from './methods';
import { type Attempt, needsCashier, useAttempts } from './recorder/attempts';
import { useScreens } from './recorder/recorder';
import { resumePayments } from './resume';

export function UnsettledPayments() {
  const isCashier = useApp(({ user }) => user !== null && canTakePayment(user.role));
  const attempts = useAttempts((store) => store.attempts);
  const screens = useScreens();
  useEffect(() => {
    if (isCashier) resumePayments().catch(toastFailure);
  }, [isCashier]);

  const shown = attempts.filter(
    (attempt) =>
      !screens[attempt.ticket.orderId] && (needsCashier(attempt) || attempt.state === 'charging'),
  );
  if (!isCashier || shown.length === 0) return null;
  return (
    <section
      aria-label="Open payments"
      className="fixed bottom-5 left-1/2 z-30 flex max-h-[60vh] w-lg max-w-[calc(100vw-1.5rem)] -translate-x-2/3 flex-col gap-1.5 overflow-y-auto rounded-card bg-surface p-1.5 shadow-overlay narrow:bottom-20 narrow:-translate-x-1/2"
    >
      {shown.map((attempt) =>
        needsCashier(attempt) ? (
          <AttemptNotice key={attempt.id} attempt={attempt} />
        ) : (
          <Running key={attempt.id} attempt={attempt} />
        ),
      )}
    </section>
  );
}

function Running({ attempt: { method, ticket } }: { attempt: Attempt }) {
  return (
    <Notice
      icon="card"
      title={`${METHOD_NAMES[method]} payment of ${money(ticket.payable)} is still running`}
      action={
        method === 'card' && (
          <Button size="sm" onClick={cancelSale}>
            Cancel on terminal
          </Button>
        )
      }
    >
      It is recorded as soon as it is approved.
    </Notice>
  );
}
