// Intercepts the browser's requests: serves the till's own files and blocks everything else.
import { readFile } from 'node:fs/promises';
import { extname, join, resolve, sep } from 'node:path';
import type { Browser } from './browser';

/** `.invalid` never resolves, so anything loaded from this origin comes from this process. */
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

const MIME_TYPES: Record<string, string> = {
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

export interface PageResponse {
  status: number;
  type?: string;
  body?: Buffer | string;
}

const NO_CONTENT: PageResponse = { status: 204 };
const FORBIDDEN: PageResponse = { status: 403, type: MIME_TYPES['.txt'], body: 'Forbidden' };

const isInside = (folder: string, file: string): boolean =>
  resolve(file).startsWith(resolve(folder) + sep);

const serveFile = async (file: string): Promise<PageResponse> => ({
  status: 200,
  type: MIME_TYPES[extname(file).toLowerCase()],
  body: await readFile(file),
});

/** Only serves files directly inside the media folder. */
async function serveMedia(folder: string, escapedName: string): Promise<PageResponse> {
  const name = decodeURIComponent(escapedName);
  const file = join(folder, name);
  if (!name || /[\\/]/.test(name) || !isInside(folder, file)) return FORBIDDEN;
  return serveFile(file);
}

export interface Folders {
  pageDir: string;
  mediaDir: () => string;
}

/** Returns the response to a request from the main window, or null to block it. */
export async function serveWindowRequest(
  { pageDir, mediaDir }: Folders,
  url: URL,
  isNavigation: boolean,
): Promise<PageResponse | null> {
  const path = url.pathname.slice(1);
  if (isNavigation) {
    // Aborting a navigation shows an error page, whereas a 204 keeps the current page.
    return url.href.replace(/[?#].*/, '') === PAGE_URL
      ? serveFile(join(pageDir, 'index.html'))
      : NO_CONTENT;
  }
  if (url.protocol === 'media:') return serveMedia(mediaDir(), path);
  if (!url.href.startsWith(PAGE_URL)) return null;
  if (path.startsWith('media/')) return serveMedia(mediaDir(), path.slice('media/'.length));
  const file = join(pageDir, decodeURIComponent(path));
  return isInside(pageDir, file) ? serveFile(file) : FORBIDDEN;
}

interface PausedRequest {
  requestId: string;
  request: { url: string };
  resourceType: string;
}

/**
 * Routes every request of every page and worker through `respond`. If it returns null or rejects,
 * that request fails.
 */
export function interceptRequests(
  browser: Browser,
  respond: (url: URL, isNavigation: boolean) => Promise<PageResponse | null>,
): void {
  browser.on('Fetch.requestPaused', ({ requestId, request, resourceType }: PausedRequest) => {
    Promise.resolve()
      .then(() => respond(new URL(request.url), resourceType === 'Document'))
      // Usually a missing file, which the page shows as a missing picture.
      .catch(() => null)
      .then((response) => {
        if (!response) {
          const failure = { requestId, errorReason: 'AccessDenied' };
          return browser.send('Fetch.failRequest', failure);
        }
        return browser.send('Fetch.fulfillRequest', {
          requestId,
          responseCode: response.status,
          responseHeaders: [
            { name: 'Content-Security-Policy', value: CONTENT_POLICY },
            // The same URL refers to a different file once another business is opened.
            { name: 'Cache-Control', value: 'no-cache' },
            ...(response.type ? [{ name: 'Content-Type', value: response.type }] : []),
          ],
          body: Buffer.from(response.body ?? '').toString('base64'),
        });
      })
      // The page has closed in the meantime.
      .catch(() => {});
  });
  // Fails if the browser has exited, which the caller's next command reports.
  void browser.send('Fetch.enable', { patterns: [{ urlPattern: '*' }] }).catch(() => {});
}
