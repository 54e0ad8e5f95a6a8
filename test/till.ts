// Starts a till for a test, a benchmark or a script, and sends it requests as the window does.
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
// `start` imports these on demand. Transforming them then would count against a test's timeout.
import '../src/main/loops';
import '../src/main/routes';

export interface TestTill {
  /** The till's user-data folder. */
  userData: string;
  /** Sends a request through the dispatcher and returns the reply, failed or not. */
  invoke<Name extends RouteName>(
    route: Name,
    payload?: PayloadOf<Name> | null,
    token?: string | null,
  ): Promise<ApiReply<ResponseOf<Name>>>;
  /** Sends a request and returns its data. Throws when it fails. */
  ask<Name extends RouteName>(
    route: Name,
    payload?: PayloadOf<Name> | null,
    token?: string | null,
  ): Promise<ResponseOf<Name>>;
  /** The real window's page, with `window: true`. */
  page: Page;
  /** Runs the whole quit sequence, and deletes the folder unless `userData` was given. */
  stop(): Promise<void>;
}

/** Enough for helpers that only send requests. A till in another process is one too. */
export type TillClient = Pick<TestTill, 'ask'>;

/** Builds the window's page if this checkout has never been built. */
function ensurePageBuilt(): void {
  if (existsSync(join(appDir, 'out/renderer/index.html'))) return;
  const shell = process.platform === 'win32';
  execFileSync('npx', ['vite', 'build', '--logLevel', 'error'], { cwd: appDir, shell });
}

/** Only one till can run in a process at a time. Pass `userData` to restart the same till. */
export async function startTill({
  userData,
  window = false,
}: {
  userData?: string;
  window?: boolean;
} = {}): Promise<TestTill> {
  const folder = userData ?? (await mkdtemp(join(tmpdir(), 'till-')));
  if (window) ensurePageBuilt();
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
