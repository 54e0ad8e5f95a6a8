// Lets a screen keep the idle till from locking, as while a customer is paying.
import { useEffect } from 'react';

let holds = 0;

export const isAutoLockHeld = (): boolean => holds > 0;

/** While `isActive`, the till doesn't lock itself. The idle time starts again afterwards. */
export function useHoldAutoLock(isActive: boolean): void {
  useEffect(() => {
    if (!isActive) return;
    holds += 1;
    return () => {
      holds -= 1;
    };
  }, [isActive]);
}
