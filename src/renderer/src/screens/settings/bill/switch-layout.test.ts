/*
 * Checks that `switchLayout` replaces a title only while it is the default for the design's kind,
 * and that the shop's own texts survive the switch.
 */
import { DEFAULT_TEMPLATE as INVOICE, SLIP_TEMPLATE as SLIP } from '@shared/receipt/template';
import { expect, it } from 'vitest';
import { switchLayout } from './switch-layout';

// In the third row, "Receipt" on an invoice counts as the shop's own wording, so it stays.
it.each([
  ['Invoice', 'Receipt', INVOICE, SLIP],
  ['Receipt', 'Invoice', SLIP, INVOICE],
  ['Receipt', 'Receipt', INVOICE, INVOICE],
  ['Tax invoice', 'Tax invoice', INVOICE, SLIP],
])('turns the title "%s" into "%s"', (title, expected, from, to) => {
  const design = { ...from, labels: { ...from.labels, title } };
  expect(switchLayout(design, to).labels.title).toBe(expected);
});

it('keeps the shop’s wording and branding, and takes the rest from the layout', () => {
  const texts = { footerNote: 'Danke', footerAddress: 'Markt 1', taxNumber: 'DE1' };
  const labels = { ...INVOICE.labels, title: 'Rechnung', total: 'Summe' };
  // `barcode` must come from the new layout, whereas `platformBranding` must stay false.
  const show = { ...INVOICE.show, platformBranding: false, barcode: false };
  expect(switchLayout({ ...INVOICE, ...texts, labels, show, copies: 3 }, SLIP)).toEqual({
    ...SLIP,
    ...texts,
    labels,
    show: { ...SLIP.show, platformBranding: false },
  });
});
