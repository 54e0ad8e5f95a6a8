// For a list whose taps open something after a request.
import { useRef } from 'react';
import { rememberPlace } from '../../ui';

/**
 * Returns a function to call with each tap. Its result tells, once the response is there, whether
 * the user has chosen nothing else since and is still there.
 */
export function useLastChoice(): () => () => boolean {
  const last = useRef<() => boolean>(null);
  return () => {
    const isStillHere = rememberPlace();
    const isLast = () => last.current === isLast && isStillHere();
    last.current = isLast;
    return isLast;
  };
}
