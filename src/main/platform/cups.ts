// Printing on Linux and macOS, through the CUPS command-line tools.
import { type PaperSize, SHEETS } from '@shared/paper';
import { NO_PRINTER, type Printer, type PrintJob } from './print-job';
import { type RunOptions, run } from './run';

/** We parse the tools' output, so it must be in English. macOS ignores LANG unless SOFTWARE is set. */
const ENGLISH_ENV = { LC_ALL: 'C', LANG: 'C', SOFTWARE: '' };

const runCups = (program: string, args: readonly string[], options?: RunOptions): Promise<string> =>
  run(program, args, { ...options, env: ENGLISH_ENV });

function userMessage({ message, cause }: Error): string {
  if ((cause as NodeJS.ErrnoException | undefined)?.code === 'ENOENT') {
    return 'This computer has no print service: install CUPS.';
  }
  if (/not running|connect|bad file descriptor/i.test(message)) {
    return "The computer's print service is not running: start it and print again.";
  }
  return message;
}

const throwForUser = (error: Error): never => {
  throw new Error(userMessage(error));
};

interface Queue extends Printer {
  /** Offline, paused or rejecting jobs. */
  isUnavailable: boolean;
}

function parseQueue(entry: string): Queue[] {
  const name = /^\S+/.exec(entry)?.[0];
  if (!name) return [];
  const description = /^\s+Description: (.+)$/m.exec(entry)?.[1]?.trim();
  const isUnavailable = /^\S+ disabled|^\s+Rejecting Jobs|^\s+Alerts:.*\boffline/m.test(entry);
  return [{ name, displayName: description || name, isUnavailable }];
}

async function listQueues(): Promise<Queue[]> {
  const text = await runCups('lpstat', ['-l', '-p']).catch((error: Error) =>
    /no destinations/i.test(error.message) ? '' : throwForUser(error),
  );
  return text.split(/^printer /m).flatMap(parseQueue);
}

/** Returns [] if CUPS is unavailable; printing then reports the reason. */
export const listPrinters = async (): Promise<Printer[]> =>
  (await listQueues().catch(() => [])).map(({ name, displayName }) => ({ name, displayName }));

async function defaultName(): Promise<string> {
  const name = /destination: (\S+)/.exec(await runCups('lpstat', ['-d']).catch(throwForUser))?.[1];
  if (!name) throw new Error(NO_PRINTER);
  return name;
}

/** Throws for a stopped printer: CUPS would queue the job and later print every retry at once. */
async function requireReadyPrinter(chosen: string | null): Promise<string> {
  const known = await listQueues();
  const printer = chosen ?? (await defaultName());
  const queue = known.find(({ name }) => name === printer);
  if (!queue) {
    throw new Error(
      `This computer has no printer named "${printer}": choose it again in Settings → Hardware.`,
    );
  }
  if (queue.isUnavailable) {
    throw new Error(
      `The printer "${printer}" is switched off or paused: switch it on and print again.`,
    );
  }
  return printer;
}

function mediaOf(paper: PaperSize): string {
  const width = Math.round(paper.width);
  const height = Math.ceil(paper.height);
  // Request A4 and A5 by name: given a custom size, the printer waits for paper to be loaded by hand.
  const sheet = Object.entries(SHEETS).find(
    ([, size]) => size.width === width && size.height === height,
  );
  return sheet ? sheet[0].toUpperCase() : `Custom.${width}x${height}mm`;
}

export async function printPdf(pdf: Buffer, job: PrintJob): Promise<void> {
  const { printer, copies, paper, fitToPrintable } = job;
  const name = await requireReadyPrinter(printer);
  const options = ['-n', String(copies), '-t', 'Pelluvo receipt', '-o', `media=${mediaOf(paper)}`];
  if (copies > 1) options.push('-o', 'collate=true');
  if (fitToPrintable) options.push('-o', 'print-scaling=fit');
  await runCups('lp', ['-d', name, ...options], { input: pdf }).catch(throwForUser);
}
