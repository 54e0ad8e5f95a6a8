// A spreadsheet program runs text that begins like a formula, whoever typed it into the catalogue,
// and changes codes such as 12-5, 1.50 and 1E5 to a date or a number. The export puts an apostrophe
// before such text, and the import takes one away again.

const GUARDED =
  /^'*(?:[=+\-@\t\r\n＝＋－＠]|\d{1,2}[-/.]\d{1,2}(?:[-/.]\d{1,4})?$|\d+(?:\.\d+)?E[+-]?\d+$)/i;

export const guardText = (text: string): string => (GUARDED.test(text) ? `'${text}` : text);

/** Also reads ="0042", with which other programs keep a spreadsheet from dropping the zeros. */
export const unguardText = (text: string): string =>
  text.startsWith("'") && GUARDED.test(text) ? text.slice(1) : text.replace(/^="(.*)"$/, '$1');
