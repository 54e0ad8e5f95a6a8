// When a page showed something, by the clock that all processes of the computer share.
import type { Session } from '../../src/main/platform/connection';

/** Waits until the text stands in the page, and then for the frame that paints it. */
export async function shownAt(session: Session, text: string): Promise<number> {
  const look = {
    expression: `new Promise((resolve) => {
      const now = () => resolve(performance.timeOrigin + performance.now());
      const look = () => requestAnimationFrame(
        document.body?.textContent.includes(${JSON.stringify(text)}) ? now : look);
      look();
    })`,
    awaitPromise: true,
  };
  try {
    const { result } = await session.send<{ result: { value: number } }>('Runtime.evaluate', look);
    return result.value;
  } catch (error) {
    // The blank page from which every window starts has just made room for the real one.
    if (!/context was destroyed/.test((error as Error).message)) throw error;
    return shownAt(session, text);
  }
}
