// Renders an order's kitchen ticket: the items only, without prices or customer details.

import { isStayCharge } from '@shared/kitchen';
import { LOCALE } from '@shared/locale';
import { esc, escText, formatQty } from '@shared/receipt/format';
import { paperWidthMm } from '@shared/receipt/template';
import type { OrderLine } from '@shared/routes/orders';
import type { PrintOptions } from '@shared/routes/print';
import { requireOrder } from '../sales/orders';
import { resolveTemplate } from './design';

const DEFAULT_WIDTH_MM = 80;

function ticketWidthMm({ widthMm, template }: PrintOptions): number {
  const requested = typeof widthMm === 'number' && widthMm > 0 ? widthMm : DEFAULT_WIDTH_MM;
  return Math.min(requested, paperWidthMm(resolveTemplate(template)));
}

function item({ qty, name, modifiers, notes }: OrderLine): string {
  const extras = modifiers.map((modifier) => `<div class="extra">+ ${esc(modifier.name)}</div>`);
  const note = notes ? `<div class="extra"><i>${escText(notes)}</i></div>` : '';
  return `<div class="item"><b>${formatQty(qty)}×</b><span>${esc(name)}</span></div>${extras.join('')}${note}`;
}

export function kitchenTicketHtml(orderId: string, options: PrintOptions = {}): string {
  const order = requireOrder(orderId);
  const seat = options.seat ?? null;
  const lines = order.items.filter(
    (line) => !line.voided && !isStayCharge(line) && (seat === null || line.seat === seat),
  );
  const ticket = esc(order.orderNo);
  return `<!doctype html>
<html><head><meta charset="utf-8"><title>Ticket ${ticket}</title>
<style>
@page{margin:0}
*{box-sizing:border-box}
body{width:${ticketWidthMm(options)}mm;margin:0;padding:6mm 4mm;background:#fff;color:#000;font:13px/1.45 'Cascadia Mono',Consolas,monospace;overflow-wrap:anywhere}
h1{margin:0;font-size:18px;text-align:center}
.time{font-size:10px;text-align:center}
.seat{margin:6px auto 0;width:fit-content;padding:2px 10px;border:2px solid;font-weight:700}
hr{margin:8px 0;border:0;border-top:1px dashed #000}
.row{display:flex;justify-content:space-between;gap:8px}
.item{display:flex;gap:4px;break-inside:avoid}
.item b{flex:none;min-width:22px}
.extra{padding-left:26px;font-size:11px}
.end{font-size:11px;text-align:center}
</style></head>
<body>
<h1>KITCHEN ORDER</h1>
<div class="time">${esc(new Date(order.createdAt).toLocaleString(LOCALE))}</div>
${seat === null ? '' : `<div class="seat">SEAT ${esc(seat)}</div>`}
<hr>
<div class="row"><span>Ticket</span><b>${ticket}</b></div>
<div class="row"><span>Mode</span><b>${esc(order.mode.replace('_', ' '))}</b></div>
<hr>
${lines.map(item).join('\n')}
<hr>
<div class="end">Ticket ${ticket}</div>
</body></html>`;
}
