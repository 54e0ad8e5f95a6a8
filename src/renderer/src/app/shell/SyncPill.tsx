// Shows whether the till is online. Pressing it uploads pending receipts.

import type { SyncStatus } from '@shared/routes/sync';
import { useApp } from '../../state/store';
import { sendNow } from '../../state/sync';
import { useAction } from '../../state/use-action';
import { cx, Icon } from '../../ui';

const PRODUCT = 'Pelluvo';

const TONE = {
  muted: 'border-line bg-raised text-muted',
  warn: 'border-warn/30 bg-warn-soft text-warn',
  danger: 'border-danger/30 bg-danger-soft text-danger',
  brand: 'border-line bg-raised text-ink',
};

function describe(status: SyncStatus): { tone: keyof typeof TONE; label: string } {
  const { enabled, online, paused, syncing, pending, failed } = status;
  if (!enabled) return { tone: 'muted', label: 'Local only' };
  if (!online) return { tone: 'warn', label: `Offline · ${pending} queued` };
  if (paused) return { tone: 'danger', label: 'Paused' };
  const tone = failed > 0 ? 'danger' : 'brand';
  if (syncing) return { tone, label: 'Syncing…' };
  if (failed > 0 && pending === 0) return { tone, label: `${failed} failed` };
  return { tone, label: pending > 0 ? `${pending} to send` : PRODUCT };
}

const CONNECTED = 'Connected to Pelluvo server';

function describeConnection({ enabled, online, paused }: SyncStatus): string {
  if (!enabled || !online) return 'Pelluvo server offline';
  return paused ? 'Sharing paused' : CONNECTED;
}

export function SyncPill() {
  const status = useApp((app) => app.sync);
  const sync = useAction(sendNow);
  if (!status) return null;

  const { tone, label } = describe(status);
  const connection = describeConnection(status);
  const connected = connection === CONNECTED;

  return (
    <button
      type="button"
      aria-label={`${connection} · ${label}`}
      title={status.lastError || label}
      disabled={!status.enabled || sync.busy}
      onClick={sync.run}
      className={cx(
        'control press reach flex h-9 shrink-0 items-center gap-2 rounded-full border px-3.5 text-xs font-semibold disabled:opacity-100',
        TONE[tone],
      )}
    >
      <Icon name={connected ? 'cloud' : 'cloudOff'} size={15} />
      <span className={cx(label !== PRODUCT && 'max-lg:hidden')}>{label}</span>
      <span
        role="img"
        aria-label={connection}
        className={cx('size-2 rounded-full', connected ? 'bg-online' : 'bg-offline')}
      />
    </button>
  );
}
