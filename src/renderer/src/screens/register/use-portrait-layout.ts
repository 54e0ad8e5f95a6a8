// Whether the window is too narrow for two panels side by side.
import { useSyncExternalStore } from 'react';

const portrait = () =>
  window.matchMedia('(max-width:600px), (max-width:900px) and (orientation:portrait)');

function subscribe(onChange: () => void): () => void {
  const query = portrait();
  query.addEventListener('change', onChange);
  return () => query.removeEventListener('change', onChange);
}

export const usePortraitLayout = (): boolean =>
  useSyncExternalStore(subscribe, () => portrait().matches);
