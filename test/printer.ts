// A real printer for tests: a private CUPS server whose queue prints to a PDF file.
import { execFile, spawn, spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { chmod, mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { promisify } from 'node:util';

const run = promisify(execFile);
const CUPSD_PATH = '/usr/sbin/cupsd';

/** Generous, because the first run on a machine installs CUPS. */
export const PRINTER_SETUP_TIMEOUT_MS = 300_000;

export interface Printout {
  pages: number;
  /** Of the first page, in millimetres. */
  width: number;
  height: number;
  text: string;
  /** How far the text reaches from the paper's left edge, in millimetres. */
  textRight: number;
}

export interface TestPrinter {
  name: string;
  /** Waits for the next job to finish and returns its output. */
  nextPrintout(): Promise<Printout>;
  /** The output of `lpstat -o`; empty when no job is queued. */
  queuedJobs(): Promise<string>;
  pause(): Promise<void>;
  resume(): Promise<void>;
  stop(): Promise<void>;
}

function installServer(): void {
  if (existsSync(CUPSD_PATH)) return;
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' };
  for (const args of [['update'], ['install', '-y', '--no-install-recommends', 'cups']]) {
    const { status } = spawnSync('apt-get', args, { env, stdio: 'inherit' });
    if (status !== 0)
      throw new Error('The tests print to a real queue: install CUPS and run again.');
  }
}

/** A driver that accepts PDF unchanged, on A4, A5 or any roll. It can't reach a roll's outer 5 mm. */
const PPD = `*PPD-Adobe: "4.3"
*FormatVersion: "4.3"
*FileVersion: "1.0"
*LanguageVersion: English
*LanguageEncoding: ISOLatin1
*PCFileName: "TILL.PPD"
*Manufacturer: "Pelluvo"
*Product: "(Test)"
*ModelName: "Test printer"
*ShortNickName: "Test printer"
*NickName: "Test printer"
*PSVersion: "(3010.000) 0"
*cupsFilter: "application/vnd.cups-pdf 0 -"
*cupsManualCopies: True
*OpenUI *PageSize: PickOne
*DefaultPageSize: A4
*PageSize A4: ""
*PageSize A5: ""
*CloseUI: *PageSize
*DefaultImageableArea: A4
*ImageableArea A4: "0 0 595 842"
*ImageableArea A5: "0 0 420 595"
*DefaultPaperDimension: A4
*PaperDimension A4: "595 842"
*PaperDimension A5: "420 595"
*VariablePaperSize: True
*MaxMediaWidth: 1000
*MaxMediaHeight: 100000
*HWMargins: 14 0 14 0
*CustomPageSize True: ""
*ParamCustomPageSize Width: 1 points 36 1000
*ParamCustomPageSize Height: 2 points 36 100000
*ParamCustomPageSize WidthOffset: 3 points 0 0
*ParamCustomPageSize HeightOffset: 4 points 0 0
*ParamCustomPageSize Orientation: 5 int 0 0
`;

const serverConfig = (socket: string): string => `Listen ${socket}
Browsing No
WebInterface No
<Location />
  Allow all
</Location>
<Policy default>
  <Limit All>
    Order deny,allow
  </Limit>
</Policy>
`;

const filesConfig = (folder: string): string =>
  Object.entries({
    FileDevice: 'Yes',
    ServerRoot: folder,
    RequestRoot: join(folder, 'spool'),
    TempDir: join(folder, 'temp'),
    CacheDir: join(folder, 'cache'),
    StateDir: join(folder, 'state'),
    ErrorLog: join(folder, 'errors'),
    AccessLog: join(folder, 'access'),
    PageLog: join(folder, 'pages'),
  })
    .map((entry) => entry.join(' '))
    .join('\n');

/** Extracts a PDF's page count, page size and text. */
export async function readPdf(file: string): Promise<Printout> {
  const [{ stdout: info }, { stdout: text }, { stdout: boxes }] = await Promise.all([
    run('pdfinfo', [file]),
    run('pdftotext', ['-layout', file, '-']),
    run('pdftotext', ['-bbox', file, '-']),
  ]);
  const [, width, height] = /Page size:\s+([\d.]+) x ([\d.]+)/.exec(info) ?? [];
  const toMm = (points = ''): number => (Number(points) / 72) * 25.4;
  const pages = Number(/Pages:\s+(\d+)/.exec(info)?.[1]);
  const wordEnds = [...boxes.matchAll(/xMax="([\d.]+)"/g)].map(([, x]) => toMm(x));
  return {
    pages,
    width: toMm(width),
    height: toMm(height),
    text,
    textRight: Math.max(...wordEnds),
  };
}

/** Starts the server and points this process at it until `stop()`. Its printer is the default. */
export async function startPrinter(name = 'Counter'): Promise<TestPrinter> {
  installServer();
  const folder = await mkdtemp(join(tmpdir(), 'printer-'));
  // When started as root, CUPS runs its filters as another user, who needs access to this folder.
  await chmod(folder, 0o755);
  for (const part of ['spool', 'temp', 'cache', 'state', 'ppd']) await mkdir(join(folder, part));
  const socket = join(folder, 'socket');
  const paper = join(folder, 'paper.pdf');
  await writeFile(join(folder, 'cupsd.conf'), serverConfig(socket));
  await writeFile(join(folder, 'cups-files.conf'), filesConfig(folder));
  await writeFile(join(folder, 'test.ppd'), PPD);

  const server = spawn(
    CUPSD_PATH,
    ['-f', '-c', join(folder, 'cupsd.conf'), '-s', join(folder, 'cups-files.conf')],
    { stdio: 'ignore' },
  );
  const exited = new Promise((resolve) => server.once('exit', resolve));
  const previousServer = process.env.CUPS_SERVER;
  process.env.CUPS_SERVER = socket;

  const waitFor = async (
    failure: string,
    condition: () => boolean | Promise<boolean>,
  ): Promise<void> => {
    for (const end = Date.now() + 20_000; !(await condition()); await wait(50)) {
      if (Date.now() > end) throw new Error(`The test printer ${failure}.`);
    }
  };
  const queuedJobs = async (): Promise<string> => (await run('lpstat', ['-o'])).stdout;

  await waitFor('did not start', () => existsSync(socket));
  const driver = join(folder, 'test.ppd');
  await run('lpadmin', ['-p', name, '-E', '-v', `file:${paper}`, '-P', driver]);
  await run('lpadmin', ['-p', name, '-D', `${name} printer`]);
  await run('lpadmin', ['-d', name]);

  return {
    name,
    queuedJobs,
    async nextPrintout() {
      await waitFor(
        'printed nothing',
        async () => existsSync(paper) && (await queuedJobs()) === '',
      );
      const result = await readPdf(paper);
      await rm(paper);
      return result;
    },
    pause: async () => void (await run('cupsdisable', [name])),
    resume: async () => void (await run('cupsenable', [name])),
    async stop() {
      server.kill();
      await exited;
      if (previousServer === undefined) delete process.env.CUPS_SERVER;
      else process.env.CUPS_SERVER = previousServer;
      await rm(folder, { recursive: true, force: true });
    },
  };
}
