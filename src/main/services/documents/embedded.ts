// Embeds the logo and fonts as data URIs, because hidden pages can't load files.
import { existsSync, readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { join } from 'node:path';
import { BILL_FONT_FILES, FONT_PACKAGE_DIR, receiptFontCss } from '@shared/receipt/fonts';
import { hasPictureSignature } from '../../platform/pictures';
import { extensionOf, findPicture, PICTURE_TYPES } from '../vendor/files';

const LOGO_TYPES: typeof PICTURE_TYPES = { ...PICTURE_TYPES, '.gif': 'image/gif' };

/** Returns null if the logo is missing or unreadable, so that the bill still prints. */
export function logoDataUri(path: string | null | undefined): string | null {
  const file = path ? findPicture(path) : null;
  if (!file) return null;
  try {
    const bytes = readFileSync(file);
    // The path is a setting and the window receives the result, so it must not expose other files.
    if (!hasPictureSignature(bytes)) return null;
    return `data:${LOGO_TYPES[extensionOf(file)] ?? 'image/png'};base64,${bytes.toString('base64')}`;
  } catch {
    return null;
  }
}

/** The build copies the fonts next to the bundle. Run from source, they are read from their package. */
function fontDataUri(name: string): string {
  const bundled = join(import.meta.dirname, 'fonts', name);
  const file = existsSync(bundled)
    ? bundled
    : createRequire(import.meta.url).resolve(`${FONT_PACKAGE_DIR}/${name}`);
  return `data:font/woff2;base64,${readFileSync(file, 'base64')}`;
}

let fonts: string | null = null;

/** The cached @font-face rules. Empty if a file is missing; bills then use their fallback fonts. */
export function receiptFonts(): string {
  if (fonts !== null) return fonts;
  try {
    fonts = receiptFontCss({
      latin400: fontDataUri(BILL_FONT_FILES.latin400),
      latin700: fontDataUri(BILL_FONT_FILES.latin700),
      ext400: fontDataUri(BILL_FONT_FILES.ext400),
      ext700: fontDataUri(BILL_FONT_FILES.ext700),
    });
  } catch {
    fonts = '';
  }
  return fonts;
}
