import type { SyncStatus } from '@shared/routes/sync';
import { afterEach, expect, it, vi } from 'vitest';
import { missingCatalogueNote, sendNow } from './sync';
import { useToasts } from './toasts';

afterEach(() => vi.unstubAllGlobals());

it.each<[object, number, string, string?]>([
  [{ sent: 1, failed: 0 }, 0, 'success: Uploaded 1 receipt.'],
  [{ sent: 3, failed: 1 }, 1, 'success: Uploaded 3 receipts.'],
  [{ sent: 0, failed: 2 }, 2, 'warn: Some receipts could not be uploaded.'],
  // Offline: nothing was tried, so nothing failed.
  [{ sent: 0, failed: 0 }, 4, 'warn: Some receipts could not be uploaded.'],
  [{ sent: 0, failed: 0 }, 0, 'info: Everything is already up to date.'],
  [{ sent: 0, failed: 1 }, 4, 'warn: Sign in again.', 'Sign in again.'],
])(
  'reports the result %o with %i receipts pending as %j',
  async (run, pending, notice, lastError) => {
    const responses: Record<string, unknown> = {
      'sync:now': run,
      'sync:status': { pending, failed: 0, paused: lastError !== undefined, lastError },
    };
    const invoke = async (route: string) => ({ ok: true, data: responses[route] });
    vi.stubGlobal('window', { api: { invoke } });
    await sendNow();
    const last = useToasts.getState().toasts.at(-1);
    expect(`${last?.kind}: ${last?.title}`).toBe(notice);
  },
);

it('explains an empty catalogue only on a linked till that went offline before it had products', () => {
  const status = { enabled: true, online: false, catalogRev: 0 } as SyncStatus;
  const others = [{ enabled: false }, { online: true }, { catalogRev: 7 }];
  expect(missingCatalogueNote(status)).toContain('This till is offline.');
  expect(others.map((other) => missingCatalogueNote({ ...status, ...other }))).toEqual([
    null,
    null,
    null,
  ]);
});
