// Throttles camera reads: one code at a time, and no repeats while it stays in view.

const REPEAT_DELAY_MS = 2500;

export function createScanGate() {
  let last = '';
  let acceptedAt = 0;
  let busy = false;
  return {
    /** Returns true if the code is accepted. All codes are then refused until `release`. */
    accept(code: string, now: number): boolean {
      if (!code || busy || (code === last && now - acceptedAt < REPEAT_DELAY_MS)) return false;
      last = code;
      acceptedAt = now;
      busy = true;
      return true;
    },
    release(): void {
      busy = false;
    },
  };
}
