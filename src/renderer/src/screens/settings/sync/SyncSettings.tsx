// The cloud sync tab: the shop's own receipt endpoint, and the queue of what is still to be sent.
import { plural } from '@shared/words';
import { FlagSwitch } from '../../../features/settings';
import { api } from '../../../lib/api';
import { dateTime, num } from '../../../lib/format';
import { toast, useAction, useApp, useDraft } from '../../../state';
import {
  Button,
  CardGrid,
  Input,
  SecretInput,
  SettingsCard,
  Stat,
  StatGrid,
  StatRow,
  StatRows,
} from '../../../ui';

/**
 * The two cards pass nothing to each other. The first writes the settings, the second reads the
 * app's sync status.
 */
export function SyncSettings() {
  return (
    <CardGrid>
      <EndpointCard />
      <QueueCard />
    </CardGrid>
  );
}

function EndpointCard() {
  // Until the settings are loaded there is no address to read, so the draft begins blank instead
  // of failing.
  const savedUrl = useApp((app) => app.settings?.cloudSyncUrl ?? '');
  // The saved key is not read back into the form, so its draft starts blank, and a blank key means
  // "no change" when saving.
  const form = useDraft({ url: savedUrl, key: '' });

  // Saves first and tests second. If the patch is rejected, the draft isn't marked as saved and
  // the test isn't run. Since the function returns the test's result, that result is what `onDone`
  // below receives.
  async function saveAndTest() {
    // The address is trimmed on its way out, but the key is sent as typed. A blank key turns into
    // undefined, so the patch carries no new key.
    const { url, key } = form.values;
    // One patch, so that the test can't run with the new address and the old key.
    await useApp
      .getState()
      .patchSettings({ cloudSyncUrl: url.trim(), syncApiKey: key || undefined });
    // Only the key needs marking by hand: the address has `savedUrl` from the store as its saved
    // value, while nothing in the store tells this form that the key was stored.
    form.markSaved({ key });
    return api.sync.test();
  }
  // A failed test is an ordinary result with `ok` false, shown as a warning. The new settings stay
  // saved in that case, because the patch came before the test.
  const save = useAction(saveAndTest, {
    onDone: ({ ok, message, detail }) => toast[ok ? 'success' : 'warn'](message, detail),
  });

  return (
    <SettingsCard
      stickyFooter
      icon="cloud"
      title="Cloud backup of receipts"
      footer={
        <Button variant="primary" icon="check" loading={save.busy} onClick={save.run}>
          Save & test
        </Button>
      }
    >
      <p className="text-sm text-muted">
        Sales are always written to this computer first, so the till never waits on a network. When
        a connection is available, closed receipts are posted to your endpoint in the background
        with retry and idempotency keys, so nothing is lost and nothing is double-counted.
      </p>
      <FlagSwitch
        setting="cloudSyncEnabled"
        label="Send receipts to the cloud when online"
        hint="Off, everything still works — it just stays on this machine."
      />
      <Input
        label="Endpoint URL"
        icon="cloud"
        inputMode="url"
        spellCheck={false}
        placeholder="https://example.com/api"
        hint="Receipts are POSTed to {URL}/receipts as JSON."
        {...form.field('url')}
      />
      <SecretInput
        label="API key"
        icon="key"
        data-scan="refuse"
        placeholder="Stored encrypted — leave blank to keep the current key"
        hint="Sent as an Authorization: Bearer header."
        {...form.field('key')}
      />
    </SettingsCard>
  );
}

function QueueCard() {
  const status = useApp((app) => app.sync);
  // While there is no status yet, both counts show 0, and the missing flags read as "Offline" and
  // "No". The defaults replace undefined only.
  const { pending = 0, failed = 0, online, enabled, lastSyncAt, lastError } = status ?? {};
  const syncNow = useAction(() => api.sync.now(), {
    onDone: (run) => toast.info(`Sent ${run.sent}, failed ${run.failed}.`),
  });
  // Resolves to the number of receipts put back in the queue, not to a sent and failed pair as the
  // other two actions do.
  const requeue = useAction(() => api.sync.requeue(), {
    onDone: (count) => toast.success(`Re-queued ${plural(count, 'receipt')}.`),
  });
  const retry = useAction(() => api.sync.retryFailed(), {
    onDone: (run) => toast.info(`Retried — ${run.sent} sent, ${run.failed} still failing.`),
  });

  return (
    <SettingsCard icon="upload" title="Queue status">
      <StatGrid>
        <Stat
          inset
          size="md"
          label="Waiting to send"
          value={num(pending)}
          tone={pending > 0 ? 'warn' : 'brand'}
        />
        <Stat
          inset
          size="md"
          label="Failed"
          value={num(failed)}
          tone={failed > 0 ? 'danger' : 'brand'}
        />
      </StatGrid>
      <StatRows>
        <StatRow label="Connection" value={online ? 'Online' : 'Offline'} />
        <StatRow label="Sync enabled" value={enabled ? 'Yes' : 'No'} />
        <StatRow label="Last sync" value={lastSyncAt ? dateTime(lastSyncAt) : 'Never'} />
        {lastError && <StatRow label="Last error" tone="danger" value={lastError} />}
      </StatRows>
      <div className="grid grid-cols-2 gap-2.5 narrow:grid-cols-1">
        <Button icon="refresh" onClick={syncNow.run}>
          Sync now
        </Button>
        <Button icon="cloud" onClick={requeue.run}>
          Re-queue everything
        </Button>
        <Button icon="warning" className="col-span-full" onClick={retry.run}>
          Retry failed uploads
        </Button>
      </div>
      <p className="text-sm text-muted">
        “Re-queue everything” sends your endpoint all receipts again, also those from before it was
        switched on.
      </p>
    </SettingsCard>
  );
}
