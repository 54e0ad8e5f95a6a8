// The data tab: backups, facts about this installation, and clearing the practice sales.
import { hasRole } from '@shared/roles';
import type { BackupStatus } from '@shared/routes/sys';
import { useCart } from '../../../features/cart/cart';
import { api } from '../../../lib/api';
import { dateTime } from '../../../lib/format';
import { confirm, emitCreditChanged, toast, useAction, useApp, useLoad } from '../../../state';
import { Button, CardGrid, Notice, SettingsCard, StatRow, StatRows } from '../../../ui';
import { DeleteAccount } from '../account/DeleteAccount';

export function DataSettings() {
  const isAdmin = useApp((app) => hasRole(app.user?.role, 'admin'));
  return (
    <CardGrid>
      <BackupsCard />
      <InstallationCard />
      <DangerZoneCard />
      {isAdmin && <DeleteAccount />}
    </CardGrid>
  );
}

function BackupsCard() {
  const status = useLoad(api.sys.backupStatus, [], { live: true });
  const backup = useAction(() => api.sys.backup().finally(status.refresh), {
    onDone: (path) => toast.success('Backup written.', path),
  });
  const exportDb = useAction(() => api.sys.exportDb(), {
    onDone(path) {
      if (!path) return;
      toast.success('Database exported.', path);
      void api.sys.showItem(path);
    },
  });
  return (
    <SettingsCard
      icon="database"
      title="Backups"
      description="The database is backed up automatically every six hours and on exit, keeping up to fourteen copies. Take a manual snapshot before anything risky."
      footer={
        <>
          <Button icon="download" loading={exportDb.busy} onClick={exportDb.run}>
            Export database
          </Button>
          <Button variant="primary" icon="shield" loading={backup.busy} onClick={backup.run}>
            Back up now
          </Button>
        </>
      }
    >
      {status.data && <NewestBackup {...status.data} />}
    </SettingsCard>
  );
}

function NewestBackup({ newestAt, problem }: BackupStatus) {
  return (
    <>
      <StatRows>
        <StatRow label="Newest backup" value={newestAt ? dateTime(newestAt) : 'None yet'} />
      </StatRows>
      {problem && <Notice tone="danger">{problem}</Notice>}
    </>
  );
}

function InstallationCard() {
  const { data: version } = useLoad(api.sys.version, []);
  const { data: canEncrypt = true } = useLoad(api.settings.secureAvailable, []);
  return (
    <SettingsCard icon="info" title="This installation">
      <StatRows>
        <StatRow label="Version" value={version?.app || '—'} />
        <StatRow label="Chromium" value={version?.shell || '—'} />
        <StatRow label="Node.js" value={version?.runtime || '—'} />
        <StatRow
          label="Secret encryption"
          value={canEncrypt ? 'Available (OS keystore)' : 'UNAVAILABLE'}
          tone={canEncrypt ? 'plain' : 'danger'}
        />
      </StatRows>
      {!canEncrypt && (
        <Notice tone="danger" title="Credentials cannot be stored on this machine">
          The operating system did not offer an encryption backend, so PayPal secrets and API keys
          are refused rather than written in plain text. On Linux, install a secret service such as
          gnome-keyring.
        </Notice>
      )}
    </SettingsCard>
  );
}

async function clearHistory(): Promise<void> {
  await api.sys.backup();
  await api.setup.resetTransactions();
  // The order or cover that the register was working on has just been deleted.
  const { orderId, tableSessionId, clear } = useCart.getState();
  if (orderId || tableSessionId) clear();
  emitCreditChanged();
}

function DangerZoneCard() {
  // Until the link has loaded, the question assumes the wider effect.
  const isLinked = useLoad(api.account.link, []).data?.hasKey ?? true;
  const clear = useAction(clearHistory, {
    onDone: () =>
      toast.success(
        'Transaction history cleared.',
        isLinked
          ? 'A backup was taken first, but loses it again as soon as it syncs.'
          : 'A backup was taken first.',
      ),
  });

  async function askAndClear() {
    const reach = isLinked
      ? ' The orders, payments and covers also disappear from every other till of this business, and from a restored backup as soon as it syncs.'
      : '';
    const isConfirmed = await confirm({
      title: 'Delete every receipt and table session?',
      message: `All orders, payments, returned items, table covers and stock movements are removed. Products, staff and settings are kept. Stock stays as the test sales left it, so count it afterwards. This is meant for clearing test data before going live.${reach}`,
      confirmLabel: 'Delete transaction history',
      tone: 'danger',
    });
    if (isConfirmed) await clear.run();
  }

  return (
    <SettingsCard
      wide
      tone="danger"
      icon="warning"
      title="Danger zone"
      description="These cannot be undone. Take a backup first — the button is right above."
      aside={
        <Button variant="danger" icon="trash" loading={clear.busy} onClick={askAndClear}>
          Clear all transaction history
        </Button>
      }
    />
  );
}
