// The catalogue and the import template as CSV. Written by hand, because the spreadsheet library
// turns barcodes into exponents.
import { sql } from '../../../database/sql';
import { currentBranch } from '../../core/active-branch';
import { SOLD_HERE, stockExpr } from '../branch-view';
import { CUSTOM_PRICE_SKU } from '../products';
import { guardText } from './formula-guard';

type Value = string | number | null;

const NO_EXPONENT = new Intl.NumberFormat('en', {
  useGrouping: false,
  maximumSignificantDigits: 17,
});

function field(value: Value): string {
  const text = typeof value === 'number' ? NO_EXPONENT.format(value) : guardText(value ?? '');
  return /[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
}

const toCsv = (rows: Value[][]): string => rows.map((row) => row.map(field).join(',')).join('\n');

/** Without it, spreadsheet programs read the file in the computer's old code page. */
const BYTE_ORDER_MARK = '\ufeff';

/** The active products of the active branch. The result imports back without manual mapping. */
export function exportProductsCsv(): string {
  const branch = currentBranch();
  const select = sql<Value[]>(
    `SELECT p.sku, p.barcode, p.name, p.description, c.name AS category, p.price, p.cost,
       p.tax_rate, p.unit, ${stockExpr(branch)} AS stock_qty, p.low_stock, p.dealer, p.expiry_date
     FROM products p LEFT JOIN categories c ON c.id = p.category_id
     WHERE p.active = 1 AND p.sku <> '${CUSTOM_PRICE_SKU}' AND ${SOLD_HERE} ORDER BY p.name`,
  ).raw();
  const header = select.columns().map(({ name }) => name);
  return BYTE_ORDER_MARK + toCsv([header, ...select.all({ branch })]);
}

export const importTemplateCsv = (): string =>
  [
    'SKU,Barcode,Name,Category,Price,Cost,Quantity,Reorder Level,Tax,Unit,Notes',
    'ESP-001,8901234567890,Espresso,Coffee,4.2,1.1,100,20,8.875,each,"House blend, double shot"',
    'CAP-001,8901234567891,Cappuccino,Coffee,3.3,0.95,100,20,8.875,each,',
  ].join('\n');
