// The choices, switches and words that the bill designer offers, in the order they are shown.
import type { ReceiptLabel, ReceiptTemplate, ReceiptToggle } from '@shared/receipt/template';

/**
 * Binds the values to the type of one template field, so a misspelt value doesn't compile. A value
 * that is left out of a list goes unnoticed.
 */
type Options<Key extends keyof ReceiptTemplate> = readonly {
  value: ReceiptTemplate[Key];
  label: string;
}[];

/**
 * `as const` keeps the ids as literal types. Without it, `PanelId` below would widen to any
 * string.
 */
export const PANELS = [
  { id: 'paper', label: 'Paper & style', icon: 'image' },
  { id: 'blocks', label: 'What to show', icon: 'grid' },
  { id: 'wording', label: 'Wording', icon: 'pencil' },
  { id: 'sample', label: 'Preview data', icon: 'receipt' },
] as const;

export type PanelId = (typeof PANELS)[number]['id'];

/**
 * The widths in these labels are plain text. Layout code takes its number from `paperWidthMm`, so
 * the two have to be kept in agreement.
 */
export const PAPERS: Options<'paper'> = [
  { value: 'thermal58', label: '58 mm thermal roll' },
  { value: 'thermal80', label: '80 mm thermal roll' },
  { value: 'a5', label: 'A5 sheet (148 mm)' },
  { value: 'a4', label: 'A4 sheet (210 mm)' },
];

export const FONTS: Options<'font'> = [
  { value: 'sans', label: 'Sans — Segoe UI / Arial' },
  { value: 'serif', label: 'Serif — Georgia' },
  { value: 'mono', label: 'Monospace — till classic' },
  { value: 'condensed', label: 'Condensed — fits more' },
];

/**
 * `DASHES` in LayoutCard.tsx is looked up by these same values, so a new divider needs a stroke
 * pattern there too.
 */
export const DIVIDERS: Options<'divider'> = [
  { value: 'wave', label: 'Wave' },
  { value: 'dotted', label: 'Dotted' },
  { value: 'dashed', label: 'Dashed' },
  { value: 'solid', label: 'Solid' },
  { value: 'none', label: 'None' },
];

/**
 * The layout sketch has a corner radius for each of these values: 3 for a circle, 1.5 for
 * "Rounded" and 0 for no frame. A new shape needs one as well.
 */
export const LOGO_SHAPES: Options<'logoShape'> = [
  { value: 'circle', label: 'Circle' },
  { value: 'square', label: 'Rounded' },
  { value: 'bare', label: 'No frame' },
];

/** The stored value names the heading's side, so "right" prints the logo at the left. */
export const LOGO_PLACEMENTS: Options<'logoPlacement'> = [
  { value: 'right', label: 'Left' },
  { value: 'center', label: 'Centre' },
  { value: 'left', label: 'Right' },
];

/**
 * The key names a flag in the template's `show`, and the optional third item becomes the hint
 * beside the switch.
 */
type Toggle = readonly [key: ReceiptToggle, label: string, hint?: string];

/**
 * The names double as headings in `BlocksPanel`, which shows the groups and switches in the order
 * written here. The compiler rejects an unknown flag but doesn't demand a complete list:
 * `platformBranding`, for one, is part of `show` and has no switch here.
 */
export const TOGGLE_GROUPS: Readonly<Record<string, readonly Toggle[]>> = {
  Header: [
    ['logo', 'Shop logo'],
    ['title', 'Title', 'Your shop name, or a title you type under Wording.'],
    ['orderNo', 'Order number'],
    ['orderDate', 'Order date'],
    ['orderTime', 'Time of sale'],
    ['shippingMethod', 'Order type', 'Dine in, takeaway, delivery.'],
    ['taxNumber', 'Tax / VAT number'],
  ],
  Customer: [
    ['shipTo', 'Ship to block'],
    ['billTo', 'Bill to block'],
  ],
  Items: [
    ['sku', 'Item code (SKU)'],
    ['unitPrice', 'Unit price column'],
    ['modifiers', 'Add-ons under the item'],
    ['lineNotes', 'Item notes'],
  ],
  Totals: [
    ['notesBox', 'Notes box'],
    ['subtotal', 'Subtotal'],
    ['shipping', 'Shipping line'],
    ['discount', 'Discount'],
    ['tax', 'Tax'],
    ['tip', 'Gratuity'],
    ['payments', 'How it was paid'],
    ['balance', 'Balance due'],
  ],
  Footer: [
    ['barcode', 'Barcode'],
    ['barcodeNumber', 'Number under the barcode'],
    ['thanks', 'Thank-you line'],
    ['storeAddress', 'Shop address'],
    ['pageNumber', 'Page number'],
  ],
};

/**
 * The title has to stay first, because `WordingPanel` stretches the first field across the full
 * row. These keys are separate from the switches above: `servedBy` can be renamed but has no
 * switch, and `sku` has a switch but no wording.
 */
export const LABEL_FIELDS: readonly (readonly [key: ReceiptLabel, label: string])[] = [
  ['title', 'Bill title (Receipt or Invoice prints your shop name)'],
  ['orderNo', 'Order number'],
  ['orderDate', 'Order date'],
  ['shippingMethod', 'Order type'],
  ['shipTo', 'Ship to'],
  ['billTo', 'Bill to'],
  ['servedBy', 'Served by'],
  ['itemDescription', 'Item column'],
  ['qty', 'Quantity column'],
  ['price', 'Price column'],
  ['itemTotal', 'Line total column'],
  ['notes', 'Notes'],
  ['subtotal', 'Subtotal'],
  ['shipping', 'Shipping'],
  ['discount', 'Discount'],
  ['tax', 'Tax'],
  ['tip', 'Gratuity'],
  ['total', 'Total'],
  ['balance', 'Balance due'],
  ['taxNumber', 'Tax number'],
  ['page', 'Page'],
  ['of', '"of"'],
];
