// The built-in bill designs.
import {
  DEFAULT_TEMPLATE,
  type ReceiptTemplate,
  type ReceiptToggle,
  SLIP_TEMPLATE,
} from './template';

/**
 * The preset's id is also written to the template's designId, so the two match for every entry
 * built by preset().
 */
export interface TemplatePreset {
  id: string;
  label: string;
  hint: string;
  /**
   * A complete template with the overrides already merged in, so using it needs no further lookup
   * of a base design.
   */
  template: ReceiptTemplate;
}

/**
 * Partial works on the top level only, so a plain Partial<ReceiptTemplate> would still demand
 * every toggle once show is given. Replacing show with its own partial record lets a preset name
 * just the toggles it changes.
 */
type Overrides = Partial<Omit<ReceiptTemplate, 'show'>> & {
  show?: Partial<Record<ReceiptToggle, boolean>>;
};

/**
 * These calls run while the module loads, before the line that declares preset() is reached. That
 * works because function declarations are hoisted; as a const arrow function it would throw here.
 */
export const TEMPLATE_PRESETS: readonly TemplatePreset[] = [
  preset(
    'invoice',
    'Invoice',
    'A5 or A4 sheet with ship-to, bill-to and a barcode.',
    DEFAULT_TEMPLATE,
  ),
  preset('slip', 'Thermal slip', 'Narrow roll for a counter printer.', SLIP_TEMPLATE),
  preset(
    'invoice-modern',
    'Modern invoice',
    'A4, green headings, left-aligned logo and clean rules.',
    DEFAULT_TEMPLATE,
    {
      paper: 'a4',
      accent: '#087f5b',
      divider: 'solid',
      logoShape: 'square',
      logoPlacement: 'right',
      logoSize: 64,
      show: { taxNumber: true },
    },
  ),
  preset(
    'invoice-elegant',
    'Elegant invoice',
    'Serif typography, a simple logo and dotted dividers.',
    DEFAULT_TEMPLATE,
    {
      paper: 'a4',
      font: 'serif',
      accent: '#334155',
      divider: 'dotted',
      logoShape: 'bare',
      logoPlacement: 'left',
      bold: false,
    },
  ),
  preset(
    'invoice-minimal',
    'Minimal invoice',
    'Centred branding, open spacing and fewer extra blocks.',
    DEFAULT_TEMPLATE,
    {
      paper: 'a4',
      marginMm: 16,
      divider: 'none',
      logoPlacement: 'center',
      logoShape: 'bare',
      baseSize: 12,
      show: { shipTo: false, notesBox: false, barcode: false, barcodeNumber: false },
    },
  ),
  preset(
    'invoice-compact',
    'Compact invoice',
    'A5, condensed text and a concise customer block.',
    DEFAULT_TEMPLATE,
    {
      font: 'condensed',
      baseSize: 11,
      marginMm: 7,
      divider: 'solid',
      logoPlacement: 'left',
      logoShape: 'bare',
      logoSize: 48,
      show: { shipTo: false, shipping: false, shippingMethod: false, notesBox: false },
    },
  ),
  preset(
    'slip-compact',
    'Compact thermal',
    '58 mm roll, condensed text and a short footer.',
    SLIP_TEMPLATE,
    {
      paper: 'thermal58',
      font: 'condensed',
      baseSize: 9,
      marginMm: 2,
      logoSize: 36,
      divider: 'dotted',
      show: { unitPrice: false, sku: false, barcode: false, barcodeNumber: false },
    },
  ),
  preset(
    'slip-clean',
    'Clean thermal',
    '80 mm roll, sans text, left branding and solid rules.',
    SLIP_TEMPLATE,
    { font: 'sans', logoPlacement: 'right', logoSize: 44, divider: 'solid', bold: false },
  ),
  preset(
    'slip-bold',
    'Bold thermal',
    '80 mm roll, bold capital headings and a framed logo.',
    SLIP_TEMPLATE,
    {
      font: 'sans',
      baseSize: 12,
      uppercaseHeadings: true,
      logoShape: 'square',
      logoSize: 60,
      divider: 'solid',
    },
  ),
  preset(
    'slip-detailed',
    'Detailed thermal',
    '80 mm roll with item codes, sale time and tax details.',
    SLIP_TEMPLATE,
    {
      baseSize: 10,
      divider: 'dotted',
      logoPlacement: 'right',
      logoSize: 42,
      show: { sku: true, orderTime: true, taxNumber: true, notesBox: true },
    },
  ),
];

/**
 * Lays the overrides over the base design, leaving the base object unchanged. For example,
 * slip-compact turns four toggles off and keeps the other toggles of SLIP_TEMPLATE.
 */
function preset(
  id: string,
  label: string,
  hint: string,
  base: ReceiptTemplate,
  overrides: Overrides = {},
): TemplatePreset {
  // Merged one toggle at a time, because spreading the overrides below would put their partial
  // show in place of the base's full set. A missing overrides.show spreads to nothing.
  const show = { ...base.show, ...overrides.show };
  // designId and show come last so that the merged show wins over the partial one in the
  // overrides. The copy is shallow: nested objects such as labels stay shared with the base, so
  // changing them in one preset would change the others too.
  return { id, label, hint, template: { ...base, ...overrides, designId: id, show } };
}
