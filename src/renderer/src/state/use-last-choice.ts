// For a list whose taps open something after a request.
import { useCallback, useRef } from 'react';
import { rememberPlace } from '../ui';

/**
 * Returns a function to call with the id of each thing that is tapped. Its result tells, once the
 * response is there, whether the user has chosen nothing else since and is still there.
 */
export function useLastChoice(): (id: string | null) => () => boolean {
  const last = useRef<string>(null);
  return useCallback((id) => {
    last.current = id;
    const isStillHere = rememberPlace();
    // By id, because a double tap is one choice.
    return () => last.current === id && isStillHere();
  }, []);
}
