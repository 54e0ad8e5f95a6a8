import type { SyncStatus } from '@shared/routes/sync';
import { afterEach, expect, it, vi } from 'vitest';
import { missingCatalogueNote, sendNow } from './sync';
import { useToasts } from './toasts';

afterEach(() => vi.unstubAllGlobals());

it.each<[object, number, string, object?]>([
  [{ sent: 1, failed: 0 }, 0, 'success: Uploaded 1 receipt.'],
  [{ sent: 3, failed: 1 }, 1, 'success: Uploaded 3 receipts.'],
  [{ sent: 0, failed: 2 }, 2, 'warn: Some receipts could not be uploaded.'],
  // Offline: nothing was tried, so nothing failed.
  [{ sent: 0, failed: 0 }, 4, 'warn: Some receipts could not be uploaded.'],
  [{ sent: 0, failed: 0 }, 0, 'info: Everything is already up to date.'],
  // A product was saved just now.
  [{ sent: 0, failed: 0 }, 1, 'info: The latest changes are being uploaded.', { online: true }],
  [{ sent: 0, failed: 1 }, 4, 'warn: Key refused.', { paused: true, lastError: 'Key refused.' }],
])('reports the result %o with %i receipts pending as %j', async (run, pending, notice, status) => {
  const responses: Record<string, unknown> = {
    'sync:now': run,
    'sync:status': { pending, failed: 0, online: false, ...status },
  };
  const invoke = async (route: string) => ({ ok: true, data: responses[route] });
  vi.stubGlobal('window', { api: { invoke } });
  await sendNow();
  const last = useToasts.getState().toasts.at(-1);
  expect(`${last?.kind}: ${last?.title}`).toBe(notice);
});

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
