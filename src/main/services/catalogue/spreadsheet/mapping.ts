// Guesses which column holds which product field from a sheet's headers.
import type { ImportField, ImportMapping } from '@shared/routes/import';
import type { CellValue } from './sheet';

/** Earlier fields choose their column first. */
// biome-ignore format: one line per field is easier to scan.
const SYNONYMS: Record<ImportField, string[]> = {
  name: ['name', 'productname', 'product', 'item', 'itemname', 'description', 'title', 'particulars', 'goods'],
  sku: ['sku', 'code', 'itemcode', 'productcode', 'ref', 'reference', 'articleno', 'partno', 'plu'],
  barcode: ['barcode', 'ean', 'upc', 'gtin', 'ean13', 'scancode', 'bar code'],
  price: ['price', 'sellprice', 'sellingprice', 'retail', 'retailprice', 'mrp', 'rate', 'unitprice', 'saleprice'],
  cost: ['cost', 'costprice', 'buyprice', 'purchaseprice', 'wholesale', 'landedcost'],
  stockQty: ['qty', 'quantity', 'stock', 'stockqty', 'onhand', 'instock', 'balance', 'count', 'units'],
  lowStock: ['lowstock', 'reorder', 'reorderlevel', 'minstock', 'minimum', 'threshold', 'parlevel'],
  category: ['category', 'group', 'department', 'type', 'section', 'class'],
  taxRate: ['tax', 'taxrate', 'vat', 'gst', 'vatrate', 'taxpercent'],
  unit: ['unit', 'uom', 'measure', 'units of measure'],
  description: ['notes', 'details', 'longdescription', 'productdescription'],
  expiryDate: ['expiry', 'expirydate', 'exp', 'expdate', 'expires', 'bestbefore', 'useby', 'usebydate'],
  dealer: ['dealer', 'supplier', 'vendor', 'distributor', 'dealername', 'suppliername'],
};

export const IMPORT_FIELDS = Object.keys(SYNONYMS) as ImportField[];

const norm = (header: string): string => header.toLowerCase().replace(/[^a-z0-9]/g, '');

const isExact = (header: string, word: string) => header === word;
/** A single letter or none, as of "Nº" or "#", is part of many words and says nothing. */
const isPartial = (header: string, word: string) =>
  header.length > 1 && (header.includes(word) || word.includes(header));

/** Whether the column numbers the rows. As SKUs, its numbers would match any other numbered list. */
const numbersRows = (rows: CellValue[][], column: number): boolean =>
  rows.length > 1 && rows.every((row, index) => Number(row[column]) === index + 1);

/**
 * All exact matches are made before any partial one. A header goes to one field at most. `rows` are
 * the first of the sheet.
 */
export function guessMapping(headers: readonly string[], rows: CellValue[][] = []): ImportMapping {
  const mapping: ImportMapping = {};
  let free = headers;
  for (const matches of [isExact, isPartial]) {
    for (const field of IMPORT_FIELDS) {
      if (mapping[field]) continue;
      const header = free.find((text) => SYNONYMS[field].some((word) => matches(norm(text), word)));
      if (!header) continue;
      mapping[field] = header;
      free = free.filter((other) => other !== header);
    }
    free = free.filter((header) => !numbersRows(rows, headers.indexOf(header)));
  }
  return mapping;
}
