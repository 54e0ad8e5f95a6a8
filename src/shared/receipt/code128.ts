// Draws Code 128 barcodes (code set B), so that a bill's number can be scanned.

// Widths in modules of the bars and spaces of symbols 0 to 106, each beginning with a bar.
export const CODE128 = `
  212222 222122 222221 121223 121322 131222 122213 122312 132212 221213
  221312 231212 112232 122132 122231 113222 123122 123221 223211 221132
  221231 213212 223112 312131 311222 321122 321221 312212 322112 322211
  212123 212321 232121 111323 131123 131321 112313 132113 132311 211313
  231113 231311 112133 112331 132131 113123 113321 133121 313121 211331
  231131 213113 213311 213131 311123 311321 331121 312113 312311 332111
  314111 221411 431111 111224 111422 121124 121421 141122 141221 112214
  112412 122114 122411 142112 142211 241211 221114 413111 241112 134111
  111242 121142 121241 114212 124112 124211 411212 421112 421211 212141
  214121 412121 111143 111341 131141 114113 114311 411113 411311 113141
  114131 311141 411131 211412 211214 211232 2331112
`
  .trim()
  .split(/\s+/);

const START_B = 104;
const STOP = 106;
const MAX_LENGTH = 40;

/** Encodes the printable ASCII characters of the text. Returns [] if there are none. */
export function code128Symbols(text: string): number[] {
  const printable = String(text ?? '')
    .replace(/[^ -~]/g, '')
    .slice(0, MAX_LENGTH);
  if (!printable) return [];
  const data = [...printable].map((character) => character.charCodeAt(0) - 32);
  const check = data.reduce((sum, value, index) => sum + value * (index + 1), START_B) % 103;
  return [START_B, ...data, check, STOP];
}

/** Returns an inline SVG in the current text colour, or "" if there is nothing to encode. */
export function code128Svg(text: string, height = 54, module = 1.6): string {
  let x = 0;
  let bars = '';
  for (const symbol of code128Symbols(text)) {
    for (const [index, digit] of [...(CODE128[symbol] ?? '')].entries()) {
      const width = Number(digit) * module;
      if (index % 2 === 0) {
        bars += `<rect x="${x.toFixed(2)}" y="0" width="${width.toFixed(2)}" height="${height}"/>`;
      }
      x += width;
    }
  }
  if (!bars) return '';
  return (
    `<svg class="bars" xmlns="http://www.w3.org/2000/svg" width="${Math.round(x)}" height="${height}"` +
    ` viewBox="0 0 ${x.toFixed(2)} ${height}" preserveAspectRatio="xMidYMid meet"` +
    ` fill="currentColor">${bars}</svg>`
  );
}
