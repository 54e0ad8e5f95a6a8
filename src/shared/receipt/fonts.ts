// The Roboto files that bills use, and their @font-face rules.

const LATIN =
  'U+0000-00FF,U+0131,U+0152-0153,U+02BB-02BC,U+02C6,U+02DA,U+02DC,U+0304,U+0308,U+0329,' +
  'U+2000-206F,U+20AC,U+2122,U+2191,U+2193,U+2212,U+2215,U+FEFF,U+FFFD';
const LATIN_EXTENDED =
  'U+0100-02BA,U+02BD-02C5,U+02C7-02CC,U+02CE-02D7,U+02DD-02FF,U+0304,U+0308,U+0329,' +
  'U+1D00-1DBF,U+1E00-1E9F,U+1EF2-1EFF,U+2020,U+20A0-20AB,U+20AD-20C0,U+2113,U+2C60-2C7F,' +
  'U+A720-A7FF';

/** Names or URLs of the four Roboto files. */
export interface ReceiptFontFiles {
  latin400: string;
  latin700: string;
  ext400: string;
  ext700: string;
}

export const FONT_PACKAGE_DIR = '@fontsource/roboto/files';

export const BILL_FONT_FILES: ReceiptFontFiles = {
  latin400: 'roboto-latin-400-normal.woff2',
  latin700: 'roboto-latin-700-normal.woff2',
  ext400: 'roboto-latin-ext-400-normal.woff2',
  ext700: 'roboto-latin-ext-700-normal.woff2',
};

export function receiptFontCss(files?: ReceiptFontFiles | null): string {
  if (!files) return '';
  const face = (weight: number, url: string, range: string) =>
    `@font-face{font-family:Roboto;font-style:normal;font-weight:${weight};` +
    `src:url("${url}") format("woff2");unicode-range:${range}}`;
  return [
    face(400, files.latin400, LATIN),
    face(700, files.latin700, LATIN),
    face(400, files.ext400, LATIN_EXTENDED),
    face(700, files.ext700, LATIN_EXTENDED),
  ].join('\n');
}
