// The requests for the catalogue, its stock and its dealers.
import type { DealerPeriod } from '../../../shared/routes/dealers';
import { route, uid } from '../../dispatcher';
import { lowStockProducts, stockAlerts } from './alerts';
import { listBatches, setBatchExpiry } from './batches';
import { deleteCategory, listCategories, upsertCategory } from './categories';
import { dealerNames, dealerProducts, dealerReport } from './dealers';
import { deleteModifierGroup, listModifierGroups, upsertModifierGroup } from './modifiers';
import {
  customPriceProduct,
  deleteProduct,
  findByBarcode,
  getProduct,
  listProducts,
  upsertProduct,
} from './products';
import { adjustStock, setStock, stockHistory, stockLog } from './stock';

const manager = { minRole: 'manager' } as const;

route('catalog:categories', (payload) => listCategories(payload?.businessType));
route('catalog:saveCategory', (input, context) => upsertCategory(input, uid(context)), manager);
route('catalog:deleteCategory', ({ id }, context) => deleteCategory(id, uid(context)), manager);

route('catalog:products', (query) => listProducts(query ?? {}));
route('catalog:product', ({ id }) => getProduct(id));
route('catalog:byBarcode', ({ code }) => findByBarcode(code));
route('catalog:customItem', (_, context) => customPriceProduct(uid(context)));
route('catalog:saveProduct', (input, context) => upsertProduct(input, uid(context)), manager);
route('catalog:deleteProduct', ({ id }, context) => deleteProduct(id, uid(context)), manager);

route('catalog:modifierGroups', () => listModifierGroups());
route(
  'catalog:saveModifierGroup',
  (input, context) => upsertModifierGroup(input, uid(context)),
  manager,
);
route(
  'catalog:deleteModifierGroup',
  ({ id }, context) => deleteModifierGroup(id, uid(context)),
  manager,
);

/** A quantity that is no number would leave the stock without a figure. */
function quantity(value: unknown): number {
  if (typeof value !== 'number' || !Number.isFinite(value)) throw new Error('Enter a quantity.');
  return value;
}

route(
  'stock:adjust',
  ({ productId, delta, reason, expiry }, context) => {
    adjustStock(productId, quantity(delta), reason, uid(context), null, { expiry });
    return getProduct(productId);
  },
  manager,
);
route(
  'stock:set',
  ({ productId, qty, reason, expiry }, context) => {
    setStock(productId, quantity(qty), reason, uid(context), { expiry });
    return getProduct(productId);
  },
  manager,
);
route('stock:history', ({ productId }) => stockHistory(productId));
route('stock:log', (query) => stockLog(query ?? {}), manager);
route('stock:low', () => lowStockProducts());
route('catalog:alerts', () => stockAlerts());
route('stock:batches', (payload) => listBatches(payload?.productId ?? ''));
route(
  'stock:batchExpiry',
  ({ batchId, expiry }, context) => setBatchExpiry(batchId, expiry, uid(context)),
  manager,
);

const period = (asked: DealerPeriod | null): [number, number] => [
  Number(asked?.from) || 0,
  Number(asked?.to) || Date.now(),
];

route('dealers:names', () => dealerNames(), manager);
route('dealers:report', (payload) => dealerReport(...period(payload)), manager);
route(
  'dealers:products',
  (payload) => dealerProducts(payload?.dealer, ...period(payload)),
  manager,
);
