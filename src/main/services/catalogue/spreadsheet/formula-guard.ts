// A spreadsheet program runs text that begins like a formula, whoever typed it into the catalogue.
// The export puts an apostrophe before it, and the import takes one away again.

const GUARDED = /^'*[=+\-@\t\r\n＝＋－＠]/;

export const guardText = (text: string): string => (GUARDED.test(text) ? `'${text}` : text);

/** Also reads ="0042", with which other programs keep a spreadsheet from dropping the zeros. */
export const unguardText = (text: string): string =>
  text.startsWith("'") && GUARDED.test(text) ? text.slice(1) : text.replace(/^="(.*)"$/, '$1');
