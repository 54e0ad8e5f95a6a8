// Starts a till for a test, a benchmark or a script, and speaks to it as the window does.
import { execFileSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { ApiReply, PayloadOf, ResponseOf, RouteName } from '@shared/routes';
import type { Page } from 'playwright-core';
import { dispatch } from '../src/main/dispatcher';
import { appDir, quit } from '../src/main/platform/app';
import { currentWindow, start } from '../src/main/start';

export interface TestTill {
  /** The folder that holds everything lasting of this till. */
  userData: string;
  /** One request through the dispatcher, refusals included. */
  invoke<Name extends RouteName>(
    route: Name,
    payload?: PayloadOf<Name> | null,
    token?: string | null,
  ): Promise<ApiReply<ResponseOf<Name>>>;
  /** One request that must succeed: its answer, or the refusal as an error. */
  ask<Name extends RouteName>(
    route: Name,
    payload?: PayloadOf<Name> | null,
    token?: string | null,
  ): Promise<ResponseOf<Name>>;
  /** The real window's page, with `window: true`. */
  page: Page;
  /** The whole quit sequence. A folder that the till made for itself goes with it. */
  stop(): Promise<void>;
}

/** The window shows the built page; a checkout that was never built builds it now. */
function requirePage(): void {
  if (existsSync(join(appDir, 'out/renderer/index.html'))) return;
  const shell = process.platform === 'win32';
  execFileSync('npx', ['vite', 'build', '--logLevel', 'error'], { cwd: appDir, shell });
}

/** One till at a time in a process; give `userData` to come back to the same one. */
export async function startTill({
  userData,
  window = false,
}: {
  userData?: string;
  window?: boolean;
} = {}): Promise<TestTill> {
  const folder = userData ?? (await mkdtemp(join(tmpdir(), 'till-')));
  if (window) requirePage();
  const started = await start({ userData: folder, window, headless: true, keyFile: true });
  if (!started) throw new Error('Another till already works in this folder.');
  const page = await currentWindow()?.page();

  const invoke: TestTill['invoke'] = async (route, payload = null, token = null) =>
    (await dispatch(route, payload, token, currentWindow())) as never;

  return {
    userData: folder,
    invoke,
    async ask(route, payload, token) {
      const reply = await invoke(route, payload, token);
      if (!reply.ok) throw new Error(reply.error);
      return reply.data;
    },
    get page() {
      if (!page) throw new Error('This till was started without a window.');
      return page;
    },
    async stop() {
      await quit();
      if (!userData) await rm(folder, { recursive: true, force: true });
    },
  };
}
