// How sharing with the business's other tills stands, and where a manager settles conflicts.
import { hasRole } from '@shared/roles';
import type { LiveConflict, LiveStatus } from '@shared/routes/live';
import { plural } from '@shared/words';
import { useEffect } from 'react';
import { call } from '../../lib/api';
import { time } from '../../lib/format';
import { confirm, toast, useAction, useApp, useLoad } from '../../state';
import { Button, Notice, Page, SettingsCard } from '../../ui';
import { ConflictCard } from './ConflictCard';
import { downloadJson } from './download-json';
import { settleQuestion } from './settle-question';

/**
 * Also about how long a failed action's message can stay, since the next successful load clears
 * it.
 */
const POLL_MS = 4000;

/**
 * The calls run one after another, and a failure in one fails the whole load. Below manager the
 * two lists are empty without being asked for, so the page has no conflict cards to draw.
 */
async function loadActivity(isManager: boolean) {
  return {
    status: await call('live:status'),
    conflicts: isManager ? await call('live:conflicts') : [],
    archives: isManager ? await call('live:archives') : [],
  };
}

/**
 * The order of the tests matters. A shared server workspace is named as such whatever its other
 * flags say, and a paused till is reported as paused even though sharing is enabled on it.
 */
function headingOf(status: LiveStatus | undefined): string {
  if (!status) return 'Checking shared activity...';
  if (status.cloud) return 'Shared server workspace';
  if (status.paused) return 'Nothing from this till reaches the other tills';
  return status.enabled
    ? 'Connected to your business'
    : 'Connect this till to your business to share activity';
}

/**
 * Before the first load `enabled` counts as true, so the card doesn't flash the crossed-out cloud
 * while the heading still says it is checking.
 */
function StatusCard({ status }: { status: LiveStatus | undefined }) {
  const { enabled = true, paused, pending = 0, conflicts = 0 } = status ?? {};
  const { lastSuccess, lastError } = status ?? {};
  const checked = lastSuccess ? ` · Last checked ${time(lastSuccess)}` : '';
  return (
    <SettingsCard
      tone={paused ? 'danger' : undefined}
      icon={enabled && !paused ? 'cloud' : 'cloudOff'}
      title={headingOf(status)}
      description={`${plural(pending, 'change')} waiting · ${plural(conflicts, 'conflict')}${checked}`}
    >
      <p className="text-sm text-muted">
        Connected devices exchange changes every few seconds. Offline edits remain on the device
        until reconnection. Conflicting edits pause uploads until a manager reviews them.
      </p>
      {lastError && <Notice tone="danger">{lastError}</Notice>}
    </SettingsCard>
  );
}

/**
 * Status, conflicts and archives come from one polled load, and both the sync button and the
 * settling of a conflict go through the one `sync` action. Its busy flag therefore covers both,
 * and disables the conflict buttons while either runs.
 */
export function SharedActivityPage() {
  const isManager = useApp((app) => hasRole(app.user?.role, 'manager'));
  // The role is a dependency because it decides what is fetched: when it changes, the lists are
  // loaded again for the new user.
  const activity = useLoad(() => loadActivity(isManager), [isManager], {
    pollMs: POLL_MS,
    discardStale: true,
  });
  const { status, conflicts = [], archives = [] } = activity.data ?? {};

  // Without an argument this is a plain sync. The button wraps the call in a function so that its
  // click event isn't taken for a conflict.
  const sync = useAction(async (settled?: LiveConflict) => {
    if (settled) {
      // Generation and revision come from the conflict the manager was shown, not from a fresh
      // load, so the call names the very copies they decided on. The same call is made whichever
      // of the two buttons settleQuestion chose.
      const { entity, id, generation, remote } = settled;
      await call('live:useShared', { entity, id, generation, revision: remote.revision });
      // The card goes at once, even if the server takes its time to respond.
      await activity.refresh();
    }
    // The message of success comes last, so it appears only when the settling, the sync and both
    // refreshes have gone through.
    await call('live:sync');
    await activity.refresh();
    if (settled) toast.success('Conflict settled.', 'Both copies are archived on this till.');
  });

  // A failed action's message stays until the next successful load.
  const { clearError } = sync;
  useEffect(() => {
    if (activity.data) clearError();
  }, [activity.data, clearError]);

  // The question is built from the same conflict object that is then settled, even if a poll
  // replaces the list while the dialog is open.
  async function askAndSettle(conflict: LiveConflict) {
    const isConfirmed = await confirm(settleQuestion(conflict));
    if (isConfirmed) await sync.run(conflict);
  }

  const error = sync.error ?? activity.error;
  // A user below manager has no conflict list, so the notice for them relies on the count in the
  // status. Cards are keyed by entity and id together, because an id alone needn't be unique
  // across entities.
  return (
    <Page
      title="Shared activity"
      subtitle="Open orders, kitchen tickets, rooms and housekeeping across connected devices."
      actions={
        <Button icon="refresh" loading={sync.busy} onClick={() => sync.run()}>
          Sync now
        </Button>
      }
    >
      <StatusCard status={status} />
      {error && <Notice tone="danger">{error}</Notice>}
      {!isManager && Boolean(status?.conflicts) && (
        <Notice tone="warn">Ask a manager to review the conflicting copies on this device.</Notice>
      )}
      {conflicts.map((conflict) => (
        <ConflictCard
          key={`${conflict.entity}/${conflict.id}`}
          conflict={conflict}
          disabled={sync.busy}
          onUseShared={() => askAndSettle(conflict)}
        />
      ))}
      {archives.length > 0 && (
        <SettingsCard
          icon="history"
          title="Archived conflict copies"
          description={`${plural(archives.length, 'recent decision')} retained on this device for reconciliation.`}
          aside={
            <Button
              icon="download"
              onClick={() => downloadJson('shared-activity-archives.json', archives)}
            >
              Export archives
            </Button>
          }
        />
      )}
    </Page>
  );
}
