// The "App updates" tab: looks for a newer version, downloads it and installs it.
import { useEffect, useRef, useState } from 'react';
import { useSearchParams } from 'react-router';
import { DownloadBar } from '../../../features/updates/DownloadBar';
import { isWindows, useUpdateState } from '../../../features/updates/updater';
import { api } from '../../../lib/api';
import { useAction, useLoad } from '../../../state';
import { Button, Notice, SettingsCard, Stat, StatGrid } from '../../../ui';
import { canUpdateInsideAndroid, useAndroidUpdate } from './android';
import { confirmAndInstall, updateInApp } from './windows';

/** Calls `start` once if the address has `now=1`, which the banner's "Update Now" adds. */
function useStartByAddress(canStart: boolean, start: () => unknown): void {
  const [query, setQuery] = useSearchParams();
  // A ref and not state, because changing it must not cause a render, yet it has to last from one
  // render to the next.
  const hasStarted = useRef(false);
  const isRequested = query.get('now') === '1';
  useEffect(() => {
    // Once the parameter is gone the guard opens again, so a second press of the banner works
    // while this tab is still open.
    if (!isRequested) hasStarted.current = false;
    if (!isRequested || !canStart || hasStarted.current) return;
    // Set before the two calls below, since they can cause a render with a new `start`, which
    // would run the effect again while the parameter is still there.
    hasStarted.current = true;
    // Replaces the history entry, so that going back doesn't return to the address that starts an
    // update.
    setQuery({}, { replace: true });
    start();
  }, [isRequested, canStart, setQuery, start]);
}

export function AppUpdates() {
  const check = useLoad(() => api.sys.appRelease(), []);
  const updater = useUpdateState();
  const android = useAndroidUpdate();
  const [isLinkOpened, setLinkOpened] = useState(false);
  const release = check.data;
  const downloadUrl = release?.downloadUrl;
  // Comparing with true also gives false while the release is still unknown.
  const isAvailable = release?.updateAvailable === true;

  const install = useAction(confirmAndInstall);
  const openLink = useAction((url: string) => api.sys.openExternal(url), {
    onDone: () => setLinkOpened(true),
  });
  // Tries up to three ways in turn: the built-in updater on Windows, the bridge on Android, and
  // last the download link in the browser.
  const updateNow = useAction(
    async () => {
      // Read again, because the polled state may be a second old.
      const state = isWindows() ? await api.sys.updateStatus().catch(() => null) : null;
      // The state is null on other platforms and when reading it failed. Those cases, and an
      // updater that isn't configured, go on to the link.
      if (state?.configured) return updateInApp(state);
      // The remaining two ways both need an address to download from.
      if (!downloadUrl) return;
      // False means that the host has no updater, so the link is tried instead. A download that
      // failed resolves to true: its note is shown, and the website button is offered.
      if (canUpdateInsideAndroid() && (await android.update(downloadUrl))) return;
      await openLink.run(downloadUrl);
    },
    { onDone: () => updater.refresh() },
  );
  // The request waits until the check has found an update, so opening the address early doesn't
  // start anything.
  useStartByAddress(isAvailable, updateNow.run);

  const status = updater.data?.status;
  // On Android null means that no download is running, so 0 percent already counts as downloading.
  const isDownloading = status === 'downloading' || android.percent !== null;
  // The Android figure wins while it exists, even at 0. With null there and 42 from the updater,
  // the result is 42.
  const percent = android.percent ?? updater.data?.percent ?? 0;
  const hasFailed = status === 'error' || android.note?.isFailure;
  const isBusy = install.busy || updateNow.busy;
  // Taken out into a constant so that TypeScript still knows it isn't null inside the click
  // handler below.
  const { packagePath } = android;

  // "Update Now" gives way to the next step once there is something to install: "Restart and
  // update" when the updater is ready, "Install update" when an Android package has been
  // downloaded. The website button needs both a failure and an address.
  const buttons = (
    <>
      <Button icon="refresh" loading={check.loading} disabled={isBusy} onClick={check.reload}>
        Check for updates
      </Button>
      {hasFailed && downloadUrl && (
        <Button icon="openOutside" onClick={() => openLink.run(downloadUrl)}>
          Download from the website
        </Button>
      )}
      {isAvailable && status !== 'ready' && !packagePath && (
        <Button
          variant="primary"
          icon="download"
          loading={isBusy || isDownloading}
          onClick={updateNow.run}
        >
          {isDownloading ? `Downloading ${percent}%` : 'Update Now'}
        </Button>
      )}
      {packagePath && (
        <Button variant="primary" onClick={() => android.install(packagePath)}>
          Install update
        </Button>
      )}
      {status === 'ready' && (
        <Button variant="primary" disabled={isBusy} onClick={install.run}>
          Restart and update
        </Button>
      )}
    </>
  );

  // The first notice that applies wins: a failed check, then a check without a result yet, then
  // the outcome. During a new check the old error is held back.
  return (
    <SettingsCard title="Pelluvo updates" icon="download" className="max-w-3xl" footer={buttons}>
      <StatGrid>
        <Stat
          inset
          label="Installed version"
          value={release?.currentVersion ?? updater.data?.currentVersion ?? '—'}
        />
        <Stat inset label="Latest version" value={release?.latestVersion ?? '—'} />
      </StatGrid>
      {check.error && !check.loading ? (
        <Notice tone="danger" title={check.error} />
      ) : !release ? (
        <Notice tone="muted" title="Checking for updates…" />
      ) : isAvailable ? (
        <Notice tone="warn" icon="info" title={`Version ${release.latestVersion} is available.`} />
      ) : (
        <Notice tone="success" title="Pelluvo is up to date." />
      )}
      {isAvailable && release.notes && (
        <p className="text-sm leading-relaxed whitespace-pre-line wrap-anywhere">{release.notes}</p>
      )}
      {(status === 'downloading' || status === 'ready' || status === 'error') && (
        <Notice tone={status === 'error' ? 'danger' : 'muted'}>{updater.data?.message}</Notice>
      )}
      {isDownloading && <DownloadBar percent={percent} />}
      {android.note && (
        <Notice tone={android.note.isFailure ? 'danger' : 'info'}>{android.note.text}</Notice>
      )}
      {isLinkOpened && (
        <Notice>
          {isWindows()
            ? 'The installer is downloading in your browser. Close Pelluvo, then open the downloaded file. Your data stays saved.'
            : 'The update is downloading. When it finishes, open the file and tap Update. Your data stays saved.'}
        </Notice>
      )}
    </SettingsCard>
  );
}
