// With a queue waiting, items are scanned while the payment is still on the screen.
import { type RefObject, useEffect, useLayoutEffect, useRef } from 'react';
import { flushSync } from 'react-dom';
import { takesKeys } from '../../ui';
import { isField } from '../scan/use-search-focus';

/** The first character of a code closes the payment, so that it and the rest reach the register. */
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
    // Before the register's own listener, which takes the character from there.
    window.addEventListener('keydown', listen, true);
    return () => window.removeEventListener('keydown', listen, true);
  }, [stage]);
}
