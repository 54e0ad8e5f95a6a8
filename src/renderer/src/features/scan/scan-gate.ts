// Which of the codes in view are taken up: one at a time, and none twice while it is held there.

const SAME_AGAIN_MS = 2500;

export function createScanGate() {
  let last = '';
  let takenAt = 0;
  let busy = false;
  return {
    /** Whether the code is taken up; then nothing else is until `release`. */
    admits(code: string, now: number): boolean {
      if (!code || busy || (code === last && now - takenAt < SAME_AGAIN_MS)) return false;
      last = code;
      takenAt = now;
      busy = true;
      return true;
    },
    release(): void {
      busy = false;
    },
  };
}
