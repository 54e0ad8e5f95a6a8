// Keeps a phone's screen from sleeping.
import { useEffect } from 'react';

export function useWakeLock(isWanted: boolean): void {
  useEffect(() => {
    if (!isWanted || !('wakeLock' in navigator)) return;
    let lock: Promise<WakeLockSentinel | null> | undefined;
    const release = () => void lock?.then((sentinel) => sentinel?.release());
    const acquire = () => {
      release();
      // The system may refuse, as in battery-saving mode; the page works without the lock.
      if (!document.hidden) lock = navigator.wakeLock.request('screen').catch(() => null);
    };
    acquire();
    // The system drops the lock whenever another app comes to the front.
    document.addEventListener('visibilitychange', acquire);
    return () => {
      document.removeEventListener('visibilitychange', acquire);
      release();
    };
  }, [isWanted]);
}
