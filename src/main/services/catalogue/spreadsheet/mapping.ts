// Guesses which column holds which product field from a sheet's headers.
import type { ImportField, ImportMapping } from '@shared/routes/import';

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
const isPartial = (header: string, word: string) => header.includes(word) || word.includes(header);

/** All exact matches are made before any partial one. A header goes to one field at most. */
export function guessMapping(headers: readonly string[]): ImportMapping {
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
  }
  return mapping;
}
