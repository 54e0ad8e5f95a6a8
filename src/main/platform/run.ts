// Runs a system program, without a shell or a console window.
import { execFile } from 'node:child_process';

export interface RunOptions {
  /** Added to the environment. Pass user input here rather than in a script. */
  env?: Record<string, string>;
  /** Written to standard input. */
  input?: Uint8Array;
  timeoutMs?: number;
  /** A program that writes more is killed. */
  maxOutputBytes?: number;
}

const MAX_ERROR_CHARS = 300;

/** Resolves with the program's stdout, or rejects with its stderr as the message. */
export function run(
  program: string,
  args: readonly string[],
  { env, input, timeoutMs = 60_000, maxOutputBytes = 1024 * 1024 }: RunOptions = {},
): Promise<string> {
  return new Promise((resolve, reject) => {
    const child = execFile(
      program,
      args,
      {
        env: { ...process.env, ...env },
        timeout: timeoutMs,
        maxBuffer: maxOutputBytes,
        windowsHide: true,
      },
      (error, stdout, stderr) => {
        if (!error) return resolve(stdout);
        const failure = error.killed ? `${program} did not finish in time.` : error.message;
        const reason = (stderr.trim() || failure).slice(0, MAX_ERROR_CHARS);
        reject(new Error(reason, { cause: error }));
      },
    );
    // A program that fails early closes stdin before we finish writing (EPIPE).
    child.stdin?.on('error', () => {});
    child.stdin?.end(input);
  });
}
