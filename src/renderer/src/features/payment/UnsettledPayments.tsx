// Shows, on every page, the payments that are still open after their dialog has closed.
import { canTakePayment } from '@shared/roles';
import { useEffect } from 'react';
import { toastFailure, useApp } from '../../state';
import { AttemptStatus } from './AttemptNotice';
import { needsCashier, useAttempts } from './recorder/attempts';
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
      data-avoid-toasts
      className="fixed bottom-5 left-28 z-30 flex max-h-[60vh] w-lg max-w-[calc(100vw-1.5rem)] flex-col gap-1.5 overflow-y-auto rounded-card bg-surface p-1.5 shadow-overlay narrow:bottom-20 narrow:left-3"
    >
      {shown.map((attempt) => (
        <AttemptStatus key={attempt.id} attempt={attempt} />
      ))}
    </section>
  );
}
