// Work that nobody waits for.
/** Lets the work run on. Its failure must not end the till; it is told on the console. */
export function inBackground(work: Promise<unknown>): void {
  work.catch((error: unknown) => console.error(error));
}
