// Measures when a page first painted a text, in epoch ms so that processes can compare times.
import type { Session } from '../../src/main/platform/connection';

/** Waits for the text to appear in the page and for the frame that paints it. */
export async function shownAt(session: Session, text: string): Promise<number> {
  const poll = {
    expression: `new Promise((resolve) => {
      const now = () => resolve(performance.timeOrigin + performance.now());
      const poll = () => requestAnimationFrame(
        document.body?.textContent.includes(${JSON.stringify(text)}) ? now : poll);
      poll();
    })`,
    awaitPromise: true,
  };
  try {
    const { result } = await session.send<{ result: { value: number } }>('Runtime.evaluate', poll);
    return result.value;
  } catch (error) {
    // The window's initial blank page was replaced by the real one; retry there.
    if (!/context was destroyed/.test((error as Error).message)) throw error;
    return shownAt(session, text);
  }
}
