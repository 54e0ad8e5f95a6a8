// What a page carries inside it: the shop's logo and the bill's typeface. A hidden page loads nothing else.
import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { receiptFontCss } from '@shared/receipt/style';
import { extensionOf, findPicture, PICTURE_TYPES } from '../vendor/files';

const TYPES: typeof PICTURE_TYPES = { ...PICTURE_TYPES, '.gif': 'image/gif' };

/** The logo as a data address; null when there is none that can be read: a bill is printed all the same. */
export function logoDataUri(path: string | null | undefined): string | null {
  const file = path ? findPicture(path) : null;
  if (!file) return null;
  try {
    return `data:${TYPES[extensionOf(file)] ?? 'image/png'};base64,${readFileSync(file, 'base64')}`;
  } catch {
    return null;
  }
}

const packages = createRequire(import.meta.url);

function fontFile(name: string): string {
  const file = packages.resolve(`@fontsource/roboto/files/roboto-${name}-normal.woff2`);
  return `data:font/woff2;base64,${readFileSync(file, 'base64')}`;
}

let fonts: string | null = null;

/** The typeface's style, read once; empty without its files, when bills print in the next one of their list. */
export function receiptFonts(): string {
  if (fonts !== null) return fonts;
  try {
    fonts = receiptFontCss({
      latin400: fontFile('latin-400'),
      latin700: fontFile('latin-700'),
      ext400: fontFile('latin-ext-400'),
      ext700: fontFile('latin-ext-700'),
    });
  } catch {
    fonts = '';
  }
  return fonts;
}
