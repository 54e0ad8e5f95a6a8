// Embeds the logo and fonts as data URIs, because hidden pages can't load files.
import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { receiptFontCss } from '@shared/receipt/style';
import { extensionOf, findPicture, PICTURE_TYPES } from '../vendor/files';

const LOGO_TYPES: typeof PICTURE_TYPES = { ...PICTURE_TYPES, '.gif': 'image/gif' };

/** Returns null if the logo is missing or unreadable, so that the bill still prints. */
export function logoDataUri(path: string | null | undefined): string | null {
  const file = path ? findPicture(path) : null;
  if (!file) return null;
  try {
    return `data:${LOGO_TYPES[extensionOf(file)] ?? 'image/png'};base64,${readFileSync(file, 'base64')}`;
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

/** The cached @font-face rules. Empty if a file is missing; bills then use their fallback fonts. */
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
