// Fast hands for the window tests.
import type { Locator, Page } from 'playwright-core';

export interface Place {
  x: number;
  y: number;
}

export async function placeOf(control: Locator): Promise<Place> {
  const box = await control.boundingBox();
  if (!box) throw new Error('The control is not on the screen.');
  return { x: box.x + box.width / 2, y: box.y + box.height / 2 };
}

/**
 * Taps a place several times, whatever is there by then. All taps are sent at once: waiting for each
 * would make them slow on a busy machine.
 */
export async function tapQuickly(
  page: Page,
  place: Place,
  times: number,
  hand: 'mouse' | 'finger' = 'mouse',
): Promise<void> {
  const cdp = await page.context().newCDPSession(page);
  const press = { ...place, button: 'left', clickCount: 1 } as const;
  const isFinger = hand === 'finger';
  await cdp.send('Emulation.setTouchEmulationEnabled', { enabled: isFinger });
  await Promise.all(
    Array.from({ length: times }).flatMap(() =>
      isFinger
        ? [
            cdp.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [place] }),
            cdp.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] }),
          ]
        : [
            cdp.send('Input.dispatchMouseEvent', { type: 'mousePressed', ...press }),
            cdp.send('Input.dispatchMouseEvent', { type: 'mouseReleased', ...press }),
          ],
    ),
  );
  await cdp.detach();
}
