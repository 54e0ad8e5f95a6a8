// Builds a bill's style sheet from its design.
import { SHEETS } from '../paper';
import { longest, words } from './format';
import { FONTS, paperWidthMm, type ReceiptFont, type ReceiptTemplate } from './template';

/** Rolls (up to 80 mm) get tighter spacing and no notes box. */
export function isNarrow(template: ReceiptTemplate): boolean {
  return paperWidthMm(template) <= 80;
}

/** At least 2 mm, because printers can't print up to the paper's edge. */
export function paddingMm(template: ReceiptTemplate): number {
  return Math.max(2, Number(template.marginMm) || 0);
}

/** One image wider than any page: Chromium prints a small repeated tile blurry, and 4 times slower. */
const WAVE_COUNT = 320;

function waveUrl(ink: string): string {
  const svg =
    `<svg xmlns="http://www.w3.org/2000/svg" width="${WAVE_COUNT * 3}" height="6">` +
    `<path d="M0 3q1.5-3 3 0${'t3 0'.repeat(WAVE_COUNT - 1)}" fill="none" stroke="${ink}" stroke-width="0.9"` +
    ' opacity="0.55"/></svg>';
  return `url('data:image/svg+xml,${encodeURIComponent(svg)}')`;
}

/** The divider line between two items. */
function dividerCss(divider: string, ink: string): string {
  switch (divider) {
    case 'none':
      return 'height:6px';
    case 'solid':
    case 'dashed':
      return `height:0;border-top:1px ${divider} ${ink}`;
    case 'dotted':
      return `height:0;border-top:1.5px dotted ${ink}`;
    default:
      return `height:6px;background:${waveUrl(ink)} repeat-x center`;
  }
}

/** The lines above and below a ruled row of the totals. */
function ruledRowCss(divider: string, ink: string): string {
  switch (divider) {
    case 'none':
      return '';
    case 'wave': {
      const wave = waveUrl(ink);
      return `background:${wave} repeat-x top,${wave} repeat-x bottom;padding-top:7px;padding-bottom:7px`;
    }
    case 'dotted':
      return `border-top:1.5px dotted ${ink};border-bottom:1.5px dotted ${ink}`;
    case 'dashed':
      return `border-top:1px dashed ${ink};border-bottom:1px dashed ${ink}`;
    default:
      return `border-top:1px solid ${ink};border-bottom:1px solid ${ink}`;
  }
}

/** Quotes text as a CSS string, escaping everything except letters and digits. */
const cssString = (text: string): string =>
  `"${text.replace(/[^\p{L}\p{M}\p{N}]/gu, (character) => `\\${character.codePointAt(0)?.toString(16)} `)}"`;

/**
 * Rules for a bill of several pages; the PDF code adds the "sheets" class to its body.
 * Every page then gets a page number, which replaces the single page line at the end.
 */
function sheetsCss(template: ReceiptTemplate, font: string): string {
  const { labels, show, ink, paperTint } = template;
  const number = `${cssString(`${labels.page} `)} counter(page) ${cssString(` ${labels.of} `)} counter(pages)`;
  const foot = `@bottom-center{content:${number};color:${ink};font-size:11px;${font}}`;
  return `
@page sheets{margin-bottom:${Math.max(8, paddingMm(template))}mm;background:${paperTint};${show.pageNumber ? foot : ''}}
.sheets{page:sheets;padding-bottom:0}
.sheets .page{display:none}`;
}

/** The blank space that a scanner needs on each side of a barcode. */
const QUIET_ZONE_MM = 2.7;

/** Estimated average widths of a heading's heavy letters. */
const HEADING_CHAR_EM = 0.6;
const HEADING_CAPITAL_EM = 0.72;

/** The heading shrinks until its longest word fits on a line: an invoice's is too large for a roll. */
export function headingStyle(template: ReceiptTemplate, heading: string): string {
  const isCapitals = template.uppercaseHeadings || heading === heading.toUpperCase();
  const wordEm = longest(words(heading)) * (isCapitals ? HEADING_CAPITAL_EM : HEADING_CHAR_EM);
  return `--word-em:${wordEm.toFixed(2)}`;
}

/** `template` must already be normalised. */
export function billCss(template: ReceiptTemplate): string {
  const { ink, divider, bold, logoPlacement, logoSize } = template;
  const narrow = isNarrow(template);
  const size = (factor: number) => `${(template.baseSize * factor).toFixed(1)}px`;
  const pick = <T>(onRoll: T, onSheet: T): T => (narrow ? onRoll : onSheet);
  const caps = `text-transform:${template.uppercaseHeadings ? 'uppercase' : 'none'}`;
  const labelWeight = `font-weight:${bold ? 800 : 700}`;
  const centred = logoPlacement === 'center';
  const headFlow = centred
    ? 'flex-direction:column;align-items:center;text-align:center'
    : `flex-direction:${logoPlacement === 'left' ? 'row-reverse' : 'row'};flex-wrap:wrap;justify-content:center;align-items:flex-start`;
  const sheet = template.paper === 'a4' || template.paper === 'a5' ? SHEETS[template.paper] : null;
  const font = Object.hasOwn(FONTS, template.font)
    ? `font-family:${FONTS[template.font as ReceiptFont]};`
    : '';
  // Squeezed between wide margins, the bars are too thin for a thermal printer's dots to scan.
  const barcodeMarginMm = pick(QUIET_ZONE_MM - paddingMm(template), 0);

  // Rolls have no @page size: the PDF code measures the bill's height after layout.
  // .head wraps, which moves a logo above the heading when it would leave less than 10em beside it.
  // box-decoration-break repeats the padding on every sheet; break-inside keeps items whole.
  // unicode-bidi:plaintext takes each text's direction from its content, for Arabic and Hebrew.
  return `
@page{${sheet ? `size:${sheet.width}mm ${sheet.height}mm;` : ''}margin:0}
*{box-sizing:border-box;unicode-bidi:plaintext}
bdi{display:inline-block;direction:ltr;unicode-bidi:isolate-override}
html,body{margin:0}
body{width:${paperWidthMm(template)}mm;padding:${paddingMm(template)}mm;box-decoration-break:clone;background:${template.paperTint};color:${ink};${font}font-size:${template.baseSize}px;line-height:1.4;text-align:left;overflow-wrap:anywhere;-webkit-print-color-adjust:exact;print-color-adjust:exact}
.head{display:flex;gap:12px;margin-bottom:${pick(6, 10)}px;${headFlow}}
.head-main{${centred ? 'width:100%' : 'flex:1 1 10em'};min-width:0;container-type:inline-size}
h1{font-size:clamp(1em,100cqw / var(--word-em),${size(template.preset === 'slip' ? 1.5 : 2.6)});line-height:1.2;margin:0 0 ${pick(4, 10)}px;color:${template.accent};letter-spacing:-0.5px;font-weight:${bold ? 800 : 600};${caps};${narrow || centred ? 'text-align:center' : ''}}
.meta div{margin-bottom:1px;text-wrap:pretty}
.meta b{${labelWeight};unicode-bidi:normal}
.logo{flex:none;width:${logoSize}px;height:${logoSize}px;overflow:hidden;display:flex;align-items:center;justify-content:center}
.logo.circle{border-radius:50%}
.logo.square{border-radius:10%}
.logo img{width:100%;height:100%;object-fit:contain}
.parties{display:flex;flex-wrap:wrap;gap:${pick(10, 8)}px ${pick(10, 28)}px;margin-top:${pick(4, 8)}px}
.party{display:flex;gap:10px}
.party-label{${labelWeight};white-space:nowrap}
.bar{border-top:2px solid ${ink};margin-top:${pick(7, 12)}px}
table{width:100%;border-collapse:collapse}
th{${labelWeight};text-align:left;vertical-align:bottom;padding:${pick('5px 0 4px', '9px 0 7px')};${caps}}
td{padding:3px 0;vertical-align:top}
tr{break-inside:avoid}
.sep{break-before:avoid}
.num{text-align:right;white-space:nowrap;padding-left:8px;font-variant-numeric:tabular-nums}
.qty{text-align:${pick('right', 'center')}}
.sku,.nm{display:block}
.extras{display:block;padding-left:10px;font-size:${size(0.82)}}
.sep td{padding:${pick(2, 3)}px 0}
.rule{${dividerCss(divider, ink)}}
.tight .num{padding-left:5px}
.tight th{white-space:normal;overflow-wrap:normal}
.stacked,.stacked thead,.stacked tbody{display:block}
.stacked tr{display:grid;grid-template-columns:var(--columns)}
.stacked tr>:first-child{grid-column:1/-1}
.stacked th~th{padding-top:0}
.stacked td~td{padding-top:0}
.stacked .num{font-size:var(--amounts);padding-left:0;text-align:right}
.stacked .num~.num{padding-left:8px}
.foot{display:flex;align-items:flex-start;gap:${pick(8, 20)}px;margin-top:${pick(4, 6)}px;break-inside:avoid}
.notes{flex:1;min-width:0}
.notes b{display:block;${labelWeight};${caps}}
.notes span{display:block;margin-top:2px;font-size:${size(0.85)};white-space:pre-wrap}
.totals{width:${pick('100%', '56%')};${pick('', 'min-width:190px;')}margin-left:auto}
.totals td{padding-top:${pick(2, 5)}px;padding-bottom:${pick(2, 5)}px;font-weight:${bold ? 700 : 500}}
.totals .ruled td{${ruledRowCss(divider, ink)}}
.totals .grand td{border-top:1.5px solid ${ink};font-weight:800;font-size:${size(1.06)};padding-top:6px}
.totals .pay td{font-weight:500;font-size:${size(0.85)}}
.barcode{text-align:center;margin:${pick(10, 22)}px ${barcodeMarginMm}mm 0;color:${ink}}
.barcode svg{max-width:100%;height:auto}
.fnote{text-align:center;line-height:1.35;margin-top:2px}
.foot+.fnote{margin-top:${pick(10, 22)}px}
.page{text-align:center;margin-top:${pick(8, 16)}px;font-size:${size(0.86)}}
.stamp-wrap{text-align:center}
.stamp{display:inline-block;text-align:center;border:1.5px solid ${ink};padding:2px 6px;margin:6px 0;font-weight:800;letter-spacing:0.06em}
.barcode,.fnote,.page{break-inside:avoid;break-after:avoid}
.platform-brand{display:flex;align-items:center;justify-content:center;gap:4px;margin-top:8px;font-size:${pick(9, 10)}px;color:${ink}}
.platform-brand svg{flex:none;width:22px;height:12px}
${sheet ? sheetsCss(template, font) : ''}
`;
}
