// Renders a bill's item table.
import { PX_PER_MM } from '../paper';
import type { ReceiptData, ReceiptLine } from './data';
import { esc, formatAmount, join } from './format';
import { isNarrow, paddingMm } from './style';
import { paperWidthMm, type ReceiptTemplate } from './template';

/** In the widest of the bill fonts. */
const DIGIT_WIDTH_EM = 0.6;
const GAP_PX = 8;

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
    { label: labels.qty, className: 'num qty', text: (line) => `x${line.qty}` },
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
    `<table${stacking(template, data, columns)}>` +
    `<thead><tr><th>${esc(labels.itemDescription)}</th>${heads.join('')}</tr>${separator}</thead>` +
    `<tbody>${rows.join('')}</tbody></table>`
  );
}

/**
 * On a roll, long amounts can squeeze the name column to a few characters. If they need over 60% of
 * the width, they go on their own line below the name, in a smaller font if they still don't fit.
 */
function stacking(template: ReceiptTemplate, data: ReceiptData, columns: Column[]): string {
  if (!isNarrow(template)) return '';
  const room = (paperWidthMm(template) - 2 * paddingMm(template)) * PX_PER_MM;
  const letters = columns.map(({ label, text }) =>
    data.lines.reduce((most, line) => Math.max(most, text(line).length), String(label).length),
  );
  const taken = letters.reduce(
    (sum, count) => sum + count * DIGIT_WIDTH_EM * template.baseSize + GAP_PX,
    0,
  );
  if (taken <= room * 0.6) return '';
  const widths = letters.map((count) => `${count}fr`).join(' ');
  const size = Math.min(1, room / taken).toFixed(2);
  return ` class="stacked" style="--columns:${widths};--amounts:${size}em"`;
}

function description({ show }: ReceiptTemplate, line: ReceiptLine): string {
  const extras = join(
    [
      ...(show.modifiers ? line.modifiers.map((name) => `+ ${esc(name)}`) : []),
      show.lineNotes && line.note && `<i>${esc(line.note)}</i>`,
      line.warranty && `<b>${esc(line.warranty)}</b>`,
    ],
    '<br>',
  );
  return join([
    show.sku && line.sku && `<span class="sku">${esc(line.sku)}</span>`,
    `<span class="nm">${esc(line.name)}</span>`,
    extras && `<span class="extras">${extras}</span>`,
  ]);
}
