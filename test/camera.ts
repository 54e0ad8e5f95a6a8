// Test fixture: a camera for the real window that films a picture, and drawn goods to hold before it.
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { createRequire } from 'node:module';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import sharp from 'sharp';
import { prepareZXingModule, writeBarcode } from 'zxing-wasm/writer';
import { findBrowser } from '../src/main/platform/find-browser';

export type FakeCamera = Awaited<ReturnType<typeof installCamera>>;

/** Call before the till starts. */
export async function installCamera() {
  const folder = await mkdtemp(join(tmpdir(), 'camera-'));
  const film = join(folder, 'film.mjpeg');
  const browser = join(folder, 'browser');
  const flags = `--use-fake-device-for-media-stream --use-file-for-fake-video-capture=${film}`;
  await writeFile(browser, `#!/bin/sh\nexec "${findBrowser()}" "$@" ${flags}\n`, { mode: 0o755 });
  process.env.PELLUVO_BROWSER = browser;

  /** Sets the picture that the camera shows from the next time it is opened. */
  async function show(jpeg: Buffer): Promise<void> {
    // A new file, because the browser may still have the old one mapped.
    await rm(film, { force: true });
    await writeFile(film, Buffer.concat([jpeg, jpeg, jpeg]));
  }
  await show(await onCounter(''));

  return {
    folder,
    show,
    async remove(): Promise<void> {
      delete process.env.PELLUVO_BROWSER;
      await rm(folder, { recursive: true, force: true });
    },
  };
}

/** A frame of a tiled counter with an SVG drawing at its centre. */
export function onCounter(drawing: string, { turn = 0, scale = 1, light = 1, blur = 0 } = {}) {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="1280" height="720">
    <pattern id="tiles" width="80" height="80" patternUnits="userSpaceOnUse">
      <rect width="80" height="80" fill="#2f4a63"/><rect width="68" height="68" fill="#6f93b3"/>
    </pattern>
    <rect width="1280" height="720" fill="url(#tiles)"/>
    <g transform="translate(640 360) rotate(${turn}) scale(${scale})">${drawing}</g>
  </svg>`;
  return sharp(Buffer.from(svg))
    .flatten()
    .blur(blur || false)
    .linear(light)
    .jpeg()
    .toBuffer();
}

/** A frame with this code on the counter. */
export async function barcode(code: string, format: 'EAN13' | 'UPCE' = 'EAN13'): Promise<Buffer> {
  const writer = createRequire(import.meta.url).resolve('zxing-wasm/writer/zxing_writer.wasm');
  prepareZXingModule({ overrides: { wasmBinary: new Uint8Array(await readFile(writer)).buffer } });
  const { svg } = await writeBarcode(code, { format, scale: 4 });
  const href = `data:image/svg+xml;base64,${Buffer.from(svg).toString('base64')}`;
  return onCounter(`<image x="-260" y="-150" width="520" height="300" href="${href}"/>`);
}

/** A round fruit with stripes. */
export const fruit = (skin: string, stripes: string) => `<circle r="200" fill="${skin}"/>
  <g fill="none" stroke="${stripes}" stroke-width="22">
    <ellipse rx="50" ry="188"/><ellipse rx="130" ry="188"/>
  </g>`;

export const label = (
  text: string,
) => `<rect x="-640" y="-360" width="1280" height="720" fill="#fff"/>
  <text text-anchor="middle" font-family="sans-serif" font-size="72">${text}</text>`;
