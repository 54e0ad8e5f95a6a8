// What surrounds each page once somebody has signed in: the header, the rail and the notices.
import { type ReactNode, useEffect } from 'react';
import { UpdatePrompt } from '../../features/updates/UpdatePrompt';
import { useApp } from '../../state/store';
import { readSyncStatus } from '../../state/sync';
import { useAutoLock } from './auto-lock';
import { useBackgroundCounts } from './counts';
import { DamageStrip } from './DamageStrip';
import { FootNav } from './FootNav';
import { Header } from './Header';
import { Notices } from './notices/Notices';
import { PausedStrip } from './PausedStrip';
import { Rail } from './Rail';

const REFRESH_INTERVAL_MS = 15_000;

/** Picks up changes that other tills have made. */
function useRefresh() {
  useEffect(() => {
    const timer = setInterval(() => {
      if (document.hidden) return;
      const { refreshSettings, refreshUser, setSync, bumpRefresh } = useApp.getState();
      // The request client shows any error, and the next interval retries.
      refreshSettings()
        .then(refreshUser)
        .catch(() => {});
      void readSyncStatus().then((status) => status && setSync(status));
      bumpRefresh();
    }, REFRESH_INTERVAL_MS);
    return () => clearInterval(timer);
  }, []);
}

export function AppShell({ children }: { children: ReactNode }) {
  useAutoLock();
  useRefresh();
  useBackgroundCounts();
  return (
    <div data-host={window.api.platform} className="flex h-full flex-col">
      <Header />
      <DamageStrip />
      <PausedStrip />
      <UpdatePrompt />
      <div className="flex min-h-0 flex-1">
        <Rail />
        <main className="min-w-0 flex-1">{children}</main>
      </div>
      <FootNav />
      <Notices />
    </div>
  );
}
