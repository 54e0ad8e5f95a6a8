// Printing on Linux and macOS.
import { type PaperSize, SHEETS } from '@shared/paper';
import { NO_PRINTER, type Printer, type PrintJob } from './print-job';
import { type RunOptions, run } from './run';

/** These programs answer in the person's language, and we read their words. On a Mac LANG counts only beside SOFTWARE. */
const IN_ENGLISH = { LC_ALL: 'C', LANG: 'C', SOFTWARE: '' };

const ask = (program: string, args: readonly string[], options?: RunOptions): Promise<string> =>
  run(program, args, { ...options, env: IN_ENGLISH });

function inWords({ message, cause }: Error): string {
  if ((cause as NodeJS.ErrnoException | undefined)?.code === 'ENOENT') {
    return 'This computer has no print service: install CUPS.';
  }
  if (/not running|connect|bad file descriptor/i.test(message)) {
    return "The computer's print service is not running: start it and print again.";
  }
  return message;
}

const explain = (error: Error): never => {
  throw new Error(inWords(error));
};

interface Queue extends Printer {
  /** Switched off, stopped by somebody, or refusing jobs. */
  off: boolean;
}

function readQueue(entry: string): Queue[] {
  const name = /^\S+/.exec(entry)?.[0];
  if (!name) return [];
  const described = /^\s+Description: (.+)$/m.exec(entry)?.[1]?.trim();
  const off = /^\S+ disabled|^\s+Rejecting Jobs|^\s+Alerts:.*\boffline/m.test(entry);
  return [{ name, displayName: described || name, off }];
}

async function queues(): Promise<Queue[]> {
  const text = await ask('lpstat', ['-l', '-p']).catch((error: Error) =>
    /no destinations/i.test(error.message) ? '' : explain(error),
  );
  return text.split(/^printer /m).flatMap(readQueue);
}

/** Without a print service there is no printer to choose; the first print says what is missing. */
export const listPrinters = async (): Promise<Printer[]> =>
  (await queues().catch(() => [])).map(({ name, displayName }) => ({ name, displayName }));

async function defaultName(): Promise<string> {
  const name = /destination: (\S+)/.exec(await ask('lpstat', ['-d']).catch(explain))?.[1];
  if (!name) throw new Error(NO_PRINTER);
  return name;
}

/** The printer to use, there and on. A stopped one would take the job, and later print every repeated try. */
async function readyPrinter(chosen: string | null): Promise<string> {
  const known = await queues();
  const printer = chosen ?? (await defaultName());
  const queue = known.find(({ name }) => name === printer);
  if (!queue) {
    throw new Error(
      `This computer has no printer named "${printer}": choose it again in Settings → Hardware.`,
    );
  }
  if (queue.off) {
    throw new Error(
      `The printer "${printer}" is switched off or paused: switch it on and print again.`,
    );
  }
  return printer;
}

function mediaOf(paper: PaperSize): string {
  const width = Math.round(paper.width);
  const height = Math.ceil(paper.height);
  // Asked for by measure, a sheet would be taken for odd paper that somebody has to load.
  const sheet = Object.entries(SHEETS).find(
    ([, size]) => size.width === width && size.height === height,
  );
  return sheet ? sheet[0].toUpperCase() : `Custom.${width}x${height}mm`;
}

export async function printPdf(pdf: Buffer, { printer, copies, paper }: PrintJob): Promise<void> {
  const name = await readyPrinter(printer);
  const options = ['-n', String(copies), '-t', 'Pelluvo receipt', '-o', `media=${mediaOf(paper)}`];
  await ask('lp', ['-d', name, ...options], { input: pdf }).catch(explain);
}
