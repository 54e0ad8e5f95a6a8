// Parts of the window that the first screen doesn't wait for.
import { type ComponentType, useEffect, useState } from 'react';

/** Long enough for the sign-in screen to stand there, too short for anybody to have signed in. */
const AFTER_FIRST_SCREEN = 500;

/**
 * Answers the component once it is loaded: at once when it is needed, else soon after the first screen.
 * React's own `lazy` would hold the page back by a third of a second after showing its absence.
 */
export function useLater(
  load: () => Promise<ComponentType>,
  needed: boolean,
): ComponentType | null {
  const [part, setPart] = useState<{ Part: ComponentType } | null>(null);
  const loaded = part !== null;
  useEffect(() => {
    if (loaded) return;
    const timer = setTimeout(
      async () => {
        const Part = await load();
        setPart({ Part });
      },
      needed ? 0 : AFTER_FIRST_SCREEN,
    );
    return () => clearTimeout(timer);
  }, [load, needed, loaded]);
  return part?.Part ?? null;
}
