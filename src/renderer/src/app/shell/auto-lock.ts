// Locks the till after the idle time chosen in Settings → Store.
import { useEffect } from 'react';
import { matchPath, useLocation } from 'react-router';
import { lockTill } from '../../features/cart/lock';
import { isAutoLockHeld } from '../../state/auto-lock-hold';
import { useApp } from '../../state/store';

/** Pages that staff watch for hours without touching. */
const WATCHED_PAGES = ['/kitchen/*', '/housekeeping/*', '/clinic/*', '/whatsapp-sender/*'];
const ACTIVITY_EVENTS = ['pointerdown', 'pointermove', 'keydown', 'wheel', 'input'];
const CHECK_INTERVAL_MS = 1000;
/** No check ran for so long. A browser can slow them down to one a minute in a covered window. */
const SLEEP_MS = 2 * 60_000;
/** A mistyped "0.01" must leave enough time to get back to the setting. */
const MIN_IDLE_MS = 5000;

export function useAutoLock(): void {
  const minutes = useApp((app) => Number(app.settings?.autoLockMinutes));
  const { pathname } = useLocation();
  const isEnabled = minutes > 0 && !WATCHED_PAGES.some((path) => matchPath(path, pathname));

  useEffect(() => {
    if (!isEnabled) return;
    const idleMs = Math.max(MIN_IDLE_MS, minutes * 60_000);
    // The wall clock, because timers stand still while the computer sleeps.
    let activeAt = Date.now();
    const isIdle = () => Date.now() - activeAt >= idleMs;
    const markActive = () => {
      // What wakes a sleeping computer comes before the next check, and must not keep the till open.
      if (!isIdle()) activeAt = Date.now();
    };
    let checkedAt = activeAt;
    const timer = setInterval(() => {
      const now = Date.now();
      const hasSlept = now - checkedAt >= SLEEP_MS;
      checkedAt = now;
      // A clock that was set back would keep the till open until it has caught up.
      activeAt = Math.min(activeAt, now);
      // A payment keeps the till open, but not while the computer sleeps.
      if (isAutoLockHeld() && !(hasSlept && isIdle())) activeAt = now;
      else if (isIdle()) void lockTill(hasSlept);
    }, CHECK_INTERVAL_MS);
    const options = { capture: true, passive: true };
    for (const type of ACTIVITY_EVENTS) window.addEventListener(type, markActive, options);
    return () => {
      clearInterval(timer);
      for (const type of ACTIVITY_EVENTS) window.removeEventListener(type, markActive, options);
    };
  }, [isEnabled, minutes]);
}
