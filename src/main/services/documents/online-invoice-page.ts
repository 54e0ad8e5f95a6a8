// Lays out a website order's invoice as an A4 page.
import { isOnlineOrder } from '@shared/orders';
import { POWERED_BY } from '@shared/receipt/brand';
import { esc, escText } from '@shared/receipt/format';
import type { PrintOptions } from '@shared/routes/print';
import { getSettings } from '../core/settings';
import { getOrder } from '../sales/orders';
import { onlineOrderDetails } from '../vendor/website-api';
import { getTemplate } from './design';
import { logoDataUri, receiptFonts } from './embedded';
import { buildOnlineInvoice, type InvoiceSection, type OnlineInvoice } from './online-invoice';

const STYLE = `
  @page { size: A4; margin: 14mm }
  body { margin: 14mm; font: 12px/1.25 Roboto, "Segoe UI", Arial, sans-serif; color: #111;
    background: #fff; overflow-wrap: anywhere }
  @media print { body { margin: 0 } }
  img { display: block; max-width: 90px; max-height: 58px; margin-bottom: 12px }
  h1 { margin: 0; font-size: 26px }
  .stamp { float: right; padding: 2px 10px; border: 2px solid; font-size: 22px; font-weight: 700 }
  .business { margin: 0; font-size: 15px; font-weight: 700 }
  section { margin-top: 10px; break-inside: avoid }
  h2 { margin: 0 0 3px; padding-bottom: 2px; border-bottom: 1px solid #ccc; font-size: 13px }
  table { width: 100%; border-collapse: collapse }
  td, th { padding: 1px 0; text-align: left; vertical-align: top }
  th, .label { color: #555; font-weight: 400 }
  .label { width: 170px }
  .number { width: 1%; padding-left: 28px; text-align: right; white-space: nowrap }
  .totals { width: 260px; margin-left: auto }
  .totals td + td { text-align: right; white-space: nowrap }
  .strong td { color: #111; font-size: 14px; font-weight: 700 }
  footer { margin-top: 24px; color: #555; font-size: 10px; text-align: center }`;

const itemRow = (tag: 'th' | 'td', name: string, ...numbers: string[]): string =>
  `<tr><${tag}>${escText(name)}</${tag}>${numbers
    .map((number) => `<${tag} class="number">${esc(number)}</${tag}>`)
    .join('')}</tr>`;

function sectionHtml({ heading, rows = [], items, totals }: InvoiceSection): string {
  const body = items
    ? [
        itemRow('th', 'Service', 'Qty', 'Unit price', 'Line total'),
        ...items.map(({ name, qty, unit, total }) => itemRow('td', name, qty, unit, total)),
      ]
    : rows.map(
        ({ label, value, strong }) =>
          `<tr${strong ? ' class="strong"' : ''}><td class="label">${esc(label)}</td><td>${escText(value)}</td></tr>`,
      );
  return `<section><h2>${esc(heading)}</h2><table${totals ? ' class="totals"' : ''}>${body.join('')}</table></section>`;
}

export function onlineInvoiceHtml(
  { title, isVoid, businessName, sections }: OnlineInvoice,
  fonts = '',
  logo: string | null = null,
): string {
  return `<!doctype html><html lang="en"><head><meta charset="utf-8"><title>${esc(title)}</title>
<style>${fonts}${STYLE}</style></head><body>${logo ? `<img src="${esc(logo)}" alt="">` : ''}
${isVoid ? '<div class="stamp">VOID</div>' : ''}<h1>${esc(title)}</h1><p class="business">${escText(businessName)}</p>
${sections.map(sectionHtml).join('\n')}
<footer>${POWERED_BY}</footer></body></html>`;
}

/** Returns null when the ordinary bill should be printed instead. */
export async function onlineInvoicePage(
  orderId: string,
  { copy, template, seat = null }: PrintOptions,
): Promise<string | null> {
  if (!isOnlineOrder(orderId) || copy === 'kitchen' || template || seat !== null) return null;
  const order = getOrder(orderId);
  if (!order) return null;
  const { storeName, taxLabel, currencySymbol, logoPath } = getSettings();
  const logo = getTemplate().show.logo ? logoDataUri(logoPath) : null;
  try {
    const extras = await onlineOrderDetails(orderId);
    const input = { order, extras, storeName, taxLabel, symbol: currencySymbol || '$' };
    return onlineInvoiceHtml(buildOnlineInvoice(input), receiptFonts(), logo);
  } catch {
    // Offline, or with unusable details, the customer still gets the ordinary bill.
    return null;
  }
}
