// Lets the cashier scan the next item while the payment modal is still open.
import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import { flushSync } from 'react-dom';
import { isField, takesKeys } from '../../ui';

/** Closes the modal on the first character, so that the whole code reaches the register. */
export function useNextScan(stage: RefObject<HTMLElement | null>, onClose: () => void) {
  const close = useRef(onClose);
  useLayoutEffect(() => {
    close.current = onClose;
  });
  useEffect(() => {
    const listen = (event: KeyboardEvent) => {
      const typed = /^[^\s]$/u.test(event.key) && !event.ctrlKey && !event.metaKey && !event.altKey;
      if (typed && !isField(event.target) && takesKeys(stage.current)) flushSync(close.current);
    };
    // The capture phase runs before the register's listener.
    window.addEventListener('keydown', listen, true);
    return () => window.removeEventListener('keydown', listen, true);
  }, [stage]);
}
