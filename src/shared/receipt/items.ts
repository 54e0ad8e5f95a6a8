// Renders a bill's item table.
import { clamp } from '../numbers';
import { MM_TO_PX } from '../paper';
import type { ReceiptData, ReceiptLine } from './data';
import { esc, escText, formatAmount, formatQty, join, longest, words } from './format';
import { isNarrow, paddingMm } from './style';
import { paperWidthMm, type ReceiptTemplate } from './template';

/** Estimated average character widths: the layout is chosen without measuring any text. */
const MONO_CHAR_EM = 0.6;
const PROPORTIONAL_CHAR_EM = 0.55;
const GAP_PX = 8;
const TIGHT_GAP_PX = 5;

/** The name column must at least fit the word "Description". */
const MIN_NAME_CHARS = 11;
/** A column this wide is enough for any name; longer words are broken. */
const AMPLE_NAME_CHARS = 16;
const MAX_NAME_LINES = 3;

interface Column {
  label: string;
  className: string;
  text: (line: ReceiptLine) => string;
}

export function itemTable(template: ReceiptTemplate, data: ReceiptData): string {
  const { show, labels } = template;
  // On A4 and A5 only the totals show the currency symbol.
  const symbol = isNarrow(template) ? data.currencySymbol : '';
  const columns: Column[] = [
    { label: labels.qty, className: 'num qty', text: (line) => `x${formatQty(line.qty)}` },
    { label: labels.price, className: 'num', text: (line) => formatAmount(line.unitPrice, symbol) },
    {
      label: labels.itemTotal,
      className: 'num',
      text: (line) => formatAmount(line.lineTotal, symbol),
    },
  ];
  if (!show.unitPrice) columns.splice(1, 1);

  const separator = `<tr class="sep"><td colspan="${columns.length + 1}"><div class="rule"></div></td></tr>`;
  const heads = columns.map(
    ({ label, className }) => `<th class="${className}">${esc(label)}</th>`,
  );
  const rows = data.lines.map((line) => {
    const cells = columns.map(
      ({ className, text }) => `<td class="${className}">${esc(text(line))}</td>`,
    );
    return `<tr><td class="desc">${description(template, line)}</td>${cells.join('')}</tr>${separator}`;
  });
  return (
    `<table${layoutAttributes(template, data, columns)}>` +
    `<thead><tr><th>${esc(labels.itemDescription)}</th>${heads.join('')}</tr>${separator}</thead>` +
    `<tbody>${rows.join('')}</tbody></table>`
  );
}

/** The width at which no word is broken and no name or note wraps into a tall, thin column. */
function nameColumnChars(lines: ReceiptLine[]): number {
  const texts = lines.flatMap(({ name, note }) => [String(name), note ?? '']);
  const needed = Math.max(longest(texts.flatMap(words)), longest(texts) / MAX_NAME_LINES);
  return clamp(needed, MIN_NAME_CHARS, AMPLE_NAME_CHARS);
}

/**
 * On a roll, long amounts squeeze the name column. The first layout that leaves it wide enough wins:
 * the normal one; "tight", with smaller gaps and wrapped headings; or "stacked", with the amounts on
 * their own line below the name, in a smaller font if necessary.
 */
function layoutAttributes(template: ReceiptTemplate, data: ReceiptData, columns: Column[]): string {
  if (!isNarrow(template)) return '';
  const availablePx = (paperWidthMm(template) - 2 * paddingMm(template)) * MM_TO_PX;
  const charPx =
    (template.font === 'mono' ? MONO_CHAR_EM : PROPORTIONAL_CHAR_EM) * template.baseSize;
  const widthPx = (chars: number[], gapPx: number) =>
    chars.reduce((sum, count) => sum + count * charPx + gapPx, 0);
  const namePx = nameColumnChars(data.lines) * charPx;

  const chars = columns.map(({ label, text }) => longest([String(label), ...data.lines.map(text)]));
  const amountsPx = widthPx(chars, GAP_PX);
  if (namePx + amountsPx <= availablePx) return '';

  const tightChars = columns.map(({ label, text }) =>
    longest([...words(label), ...data.lines.map(text)]),
  );
  if (namePx + widthPx(tightChars, TIGHT_GAP_PX) <= availablePx) return ' class="tight"';

  const widths = chars.map((count) => `${count}fr`).join(' ');
  const size = Math.min(1, availablePx / amountsPx).toFixed(2);
  return ` class="stacked" style="--columns:${widths};--amounts:${size}em"`;
}

function description({ show, labels }: ReceiptTemplate, line: ReceiptLine): string {
  const extras = join(
    [
      ...(show.modifiers ? line.modifiers.map((name) => `+ ${esc(name)}`) : []),
      line.discount && esc(`${labels.discount} ${formatAmount(-line.discount)}`),
      show.lineNotes && line.note && `<i>${escText(line.note)}</i>`,
      line.warranty && `<b>${esc(line.warranty)}</b>`,
    ],
    '<br>',
  );
  return join([
    show.sku && line.sku && `<span class="sku">${esc(line.sku)}</span>`,
    `<span class="nm">${escText(line.name)}</span>`,
    extras && `<span class="extras">${extras}</span>`,
  ]);
}
