// Shows, on every page, the payments that are still open after their dialog has closed.
import { canTakePayment } from '@shared/roles';
import { useEffect, useState } from 'react';
import { toastFailure, useApp } from '../../state';
import { Button, cx } from '../../ui';
import { AttemptStatus } from './AttemptNotice';
import { needsCashier, useAttempts } from './recorder/attempts';
import { useScreens } from './recorder/recorder';
import { resumePayments } from './resume';

export function UnsettledPayments() {
  const isCashier = useApp(({ user }) => user !== null && canTakePayment(user.role));
  const attempts = useAttempts((store) => store.attempts);
  const screens = useScreens();
  // PayPal can take days to check a payment, and the notice lies over the page.
  const [folded, setFolded] = useState<readonly string[]>([]);
  useEffect(() => {
    if (isCashier) resumePayments().catch(toastFailure);
  }, [isCashier]);

  const shown = attempts.filter(
    (attempt) =>
      !screens[attempt.ticket.orderId] && (needsCashier(attempt) || attempt.state === 'charging'),
  );
  if (!isCashier || shown.length === 0) return null;
  const isFolded = shown.every(({ id }) => folded.includes(id));
  return (
    <section
      aria-label="Open payments"
      data-avoid-toasts
      className={cx(
        'fixed bottom-5 left-28 z-30 flex max-w-[calc(100vw-1.5rem)] flex-col gap-1.5 rounded-card bg-surface p-1.5 shadow-overlay narrow:bottom-20 narrow:left-3',
        !isFolded && 'w-lg',
      )}
    >
      {isFolded ? (
        <Button size="sm" variant="plain" icon="warning" onClick={() => setFolded([])}>
          Open payments: {shown.length}
        </Button>
      ) : (
        <>
          {/* One notice at a time, so that the page stays usable. The button stays in view. */}
          <div className="flex max-h-52 flex-col gap-1.5 overflow-y-auto *:shrink-0">
            {shown.map((attempt) => (
              <AttemptStatus key={attempt.id} attempt={attempt} />
            ))}
          </div>
          <Button
            size="sm"
            variant="plain"
            className="self-end"
            onClick={() => setFolded(shown.map(({ id }) => id))}
          >
            Hide for now
          </Button>
        </>
      )}
    </section>
  );
}
