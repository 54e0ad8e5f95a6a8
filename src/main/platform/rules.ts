// What pages of the till may do: load the till's own files, and nothing else.
import { readFile } from 'node:fs/promises';
import { extname, join, resolve, sep } from 'node:path';
import type { Browser } from './browser';

/** Reserved names are answered by no network: whatever loads from here comes from this process. */
export const PAGE_URL = 'https://pelluvo.invalid/';

const CONTENT_POLICY = [
  "default-src 'self'",
  "script-src 'self' 'wasm-unsafe-eval'",
  "style-src 'self' 'unsafe-inline'",
  "img-src 'self' data: blob: media:",
  "media-src 'self' blob: mediastream: media:",
  "font-src 'self' data:",
  "connect-src 'self' blob: data:",
  "object-src 'none'",
  "frame-src 'none'",
  "base-uri 'none'",
  "form-action 'none'",
].join('; ');

const TYPES: Record<string, string> = {
  '.bmp': 'image/bmp',
  '.css': 'text/css',
  '.gif': 'image/gif',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpeg': 'image/jpeg',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript',
  '.json': 'application/json',
  '.mp3': 'audio/mpeg',
  '.mp4': 'video/mp4',
  '.pdf': 'application/pdf',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.txt': 'text/plain; charset=utf-8',
  '.wasm': 'application/wasm',
  '.wav': 'audio/wav',
  '.webm': 'video/webm',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
};

export interface Answer {
  status: number;
  type?: string;
  body?: Buffer | string;
}

const STAY: Answer = { status: 204 };
const FORBIDDEN: Answer = { status: 403, type: TYPES['.txt'], body: 'Forbidden' };

const isInside = (folder: string, file: string): boolean =>
  resolve(file).startsWith(resolve(folder) + sep);

const fileAnswer = async (file: string): Promise<Answer> => ({
  status: 200,
  type: TYPES[extname(file).toLowerCase()],
  body: await readFile(file),
});

/** One file of the media folder, never of a folder in it or beside it. */
async function mediaAnswer(folder: string, escapedName: string): Promise<Answer> {
  const name = decodeURIComponent(escapedName);
  const file = join(folder, name);
  if (!name || /[\\/]/.test(name) || !isInside(folder, file)) return FORBIDDEN;
  return fileAnswer(file);
}

export interface Folders {
  pageDir: string;
  mediaDir: () => string;
}

/** Answers the window's requests. A rejection makes that one request fail. */
export async function windowAnswer(
  { pageDir, mediaDir }: Folders,
  url: URL,
  isNavigation: boolean,
): Promise<Answer | null> {
  const path = url.pathname.slice(1);
  if (isNavigation) {
    // An aborted navigation leaves an error page behind; an empty answer leaves the page as it is.
    return url.href.replace(/[?#].*/, '') === PAGE_URL
      ? fileAnswer(join(pageDir, 'index.html'))
      : STAY;
  }
  if (url.protocol === 'media:') return mediaAnswer(mediaDir(), path);
  if (!url.href.startsWith(PAGE_URL)) return null;
  if (path.startsWith('media/')) return mediaAnswer(mediaDir(), path.slice('media/'.length));
  const file = join(pageDir, decodeURIComponent(path));
  return isInside(pageDir, file) ? fileAnswer(file) : FORBIDDEN;
}

interface PausedRequest {
  requestId: string;
  request: { url: string };
  resourceType: string;
}

/** Everything that any page or worker of this browser asks for goes through `answer`; null refuses it. */
export function answerRequests(
  browser: Browser,
  answer: (url: URL, isNavigation: boolean) => Promise<Answer | null>,
): void {
  browser.on('Fetch.requestPaused', ({ requestId, request, resourceType }: PausedRequest) => {
    Promise.resolve()
      .then(() => answer(new URL(request.url), resourceType === 'Document'))
      // A file that isn't there: the page shows the picture as missing.
      .catch(() => null)
      .then((found) => {
        if (!found) {
          const refusal = { requestId, errorReason: 'AccessDenied' };
          return browser.send('Fetch.failRequest', refusal);
        }
        return browser.send('Fetch.fulfillRequest', {
          requestId,
          responseCode: found.status,
          responseHeaders: [
            { name: 'Content-Security-Policy', value: CONTENT_POLICY },
            // The same address means another file once another business is open.
            { name: 'Cache-Control', value: 'no-cache' },
            ...(found.type ? [{ name: 'Content-Type', value: found.type }] : []),
          ],
          body: Buffer.from(found.body ?? '').toString('base64'),
        });
      })
      // The page that asked is gone.
      .catch(() => {});
  });
  void browser.send('Fetch.enable', { patterns: [{ urlPattern: '*' }] }).catch(() => {});
}
