/*
 * Checks picture addresses and link opening against a stubbed `window`, which the tested functions
 * read at the time of the call. The stub is rebuilt for each test, while the two mocks are shared
 * and so must be reset.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { mediaUrl, openExternal } from './platform';

const open = vi.fn<(...feature: string[]) => { opener: unknown } | null>();
const assign = vi.fn();

beforeEach(() => {
  open.mockReset();
  assign.mockReset();
  vi.stubGlobal('window', {
    api: { mediaBase: 'https://till.test/media/' },
    open,
    location: { assign },
  });
});
afterEach(() => vi.unstubAllGlobals());

it.each([
  ['C:\\Shop\\media\\flat white.png', 'https://till.test/media/flat%20white.png'],
  ['/shop/media/tea.png', 'https://till.test/media/tea.png'],
  ['/shop/media/', null],
  ['media://local/tea.png', 'media://local/tea.png'],
  ['https://till.test/media/tea.png', 'https://till.test/media/tea.png'],
  ['', null],
])('maps the picture path %j to %j', (path, address) => {
  // Only the last path segment is kept and encoded, so a path ending in a slash has no name and
  // gives null.
  expect(mediaUrl(path)).toBe(address);
});

it('opens HTTPS and localhost links in a new window without an opener, and rejects others', async () => {
  const opened = { opener: {} };
  // A null result would count as a failed opening and send the page itself to the link through
  // `assign`.
  open.mockReturnValue(opened);
  await openExternal('https://pay.test/1');
  await openExternal('http://localhost:8080/');
  expect(open.mock.calls).toEqual([
    ['https://pay.test/1', '_blank'],
    ['http://localhost:8080/', '_blank'],
  ]);
  expect(opened.opener).toBeNull();
  expect(assign).not.toHaveBeenCalled();

  for (const address of ['http://pay.test/', 'mailto:a@pay.test', 'file:///etc/passwd']) {
    await expect(openExternal(address)).rejects.toThrow('that is not HTTPS');
  }
  // Still the two calls from above: the rejected addresses never reached `open`.
  expect(open).toHaveBeenCalledTimes(2);
});
