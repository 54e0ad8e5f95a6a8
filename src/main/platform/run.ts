// Runs a program of the operating system: never through a shell, never with a console window.
import { execFile } from 'node:child_process';

export interface RunOptions {
  /** Added to the till's own environment. Values that people typed travel here, not in a script. */
  env?: Record<string, string>;
  /** Handed to the program on its standard input. */
  input?: Uint8Array;
  /** After so many milliseconds the program is stopped. */
  patience?: number;
}

const LONGEST_COMPLAINT = 300;

/** Answers what the program wrote; when it fails, what it complained about is the error. */
export function run(
  program: string,
  args: readonly string[],
  { env, input, patience = 60_000 }: RunOptions = {},
): Promise<string> {
  return new Promise((resolve, reject) => {
    const child = execFile(
      program,
      args,
      { env: { ...process.env, ...env }, timeout: patience, windowsHide: true },
      (error, output, complaint) => {
        if (!error) return resolve(output);
        const failure = error.killed ? `${program} did not finish in time.` : error.message;
        const reason = (complaint.trim() || failure).slice(0, LONGEST_COMPLAINT);
        reject(new Error(reason, { cause: error }));
      },
    );
    // A program that refuses its job closes its input before all of it has arrived.
    child.stdin?.on('error', () => {});
    child.stdin?.end(input);
  });
}
