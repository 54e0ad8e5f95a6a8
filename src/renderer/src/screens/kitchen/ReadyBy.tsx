// A ticket's cooking timer: the expected time while it is queued, then a countdown.
import { LOCALE } from '@shared/locale';
import type { KitchenTicket } from '@shared/routes/kitchen';
import { useNow } from '../../state';
import { cx } from '../../ui';
import { clock } from './labels';

const DUE_TIME = new Intl.DateTimeFormat(LOCALE, { hour: 'numeric', minute: '2-digit' });

export function ReadyBy({ ticket: { state, prepMinutes, startedAt } }: { ticket: KitchenTicket }) {
  if (!prepMinutes) return null;
  if (state === 'queued') {
    return <p className="text-muted">Cooks in about {prepMinutes} min once the chef accepts it</p>;
  }
  if (state !== 'preparing' || !startedAt) return null;
  return <Countdown startedAt={startedAt} durationMs={prepMinutes * 60_000} />;
}

function Countdown({ startedAt, durationMs }: { startedAt: number; durationMs: number }) {
  const dueAt = startedAt + durationMs;
  const leftMs = dueAt - useNow(1000);
  const isLate = leftMs < 0;
  return (
    <div
      role="timer"
      className={cx(
        'overflow-hidden rounded-field',
        isLate ? 'bg-danger-soft text-danger' : 'bg-brand-soft text-brand-ink',
      )}
    >
      <p className="flex flex-wrap items-baseline gap-x-2.5 px-3 py-1.5 font-semibold">
        <span className="text-3xl font-extrabold">
          {isLate ? `+${clock(-leftMs)}` : clock(leftMs)}
        </span>{' '}
        {isLate ? 'Late - was due' : 'left - ready by'} {DUE_TIME.format(dueAt)}
      </p>
      <div
        className={cx('h-1.5 origin-left', isLate ? 'bg-danger' : 'bg-brand')}
        style={{ scale: `${Math.min(1, 1 - leftMs / durationMs)} 1` }}
      />
    </div>
  );
}
