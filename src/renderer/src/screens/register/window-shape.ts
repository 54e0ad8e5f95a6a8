// Window shapes that change what the register shows, beyond what classes can do.
import { useSyncExternalStore } from 'react';

function subscribe(onResize: () => void): () => void {
  window.addEventListener('resize', onResize);
  return () => window.removeEventListener('resize', onResize);
}

const useMedia = (query: string): boolean =>
  useSyncExternalStore(subscribe, () => window.matchMedia(query).matches);

/** Whether the window is too narrow for two panels side by side. */
export const usePortraitLayout = (): boolean =>
  useMedia('(max-width:600px), (max-width:900px) and (orientation:portrait)');

/** Whether the `flat:` classes apply. */
export const useFlatLayout = (): boolean => useMedia('(height <= 640px)');
