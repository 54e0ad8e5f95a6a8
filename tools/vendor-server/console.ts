// Hints on the practice server's console.

const announced = new Set<string>();

/** Prints the hint once per run, however often the page that needs it is opened. */
export function announce(hint: string): void {
  if (announced.has(hint)) return;
  announced.add(hint);
  console.log(`\n${hint}\n`);
}
