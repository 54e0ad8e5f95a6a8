// Routes for products, categories, modifiers, pictures, recognition, spreadsheets, stock and dealers.
import type { DealerPeriod } from '@shared/routes/dealers';
import { MANAGER, route, uid } from '../../dispatcher';
import { runReadJob } from '../../reader';
import { fetchStock } from '../sync/catalogue/run';
import { lowStockProducts, stockAlerts } from './alerts';
import { listBatches, setBatchExpiry } from './batches';
import { deleteCategory, listCategories, upsertCategory } from './categories';
import { dealerNames } from './dealers';
import { deleteModifierGroup, listModifierGroups, upsertModifierGroup } from './modifiers';
import { applyImages, matchImages } from './photo-match';
import { findProductPhoto, findProductPhotos, productPhotoCredit } from './photo-search/find';
import { imageThumbnail, saveProductImage } from './picture-files';
import { getProduct } from './product-row';
import { upsertProduct } from './product-save';
import { customPriceProduct, deleteProduct, findByBarcode, listProducts } from './products';
import { match } from './recognition/match';
import {
  cataloguePhotoSamples,
  deleteVector,
  forgetProduct,
  teachProduct,
} from './recognition/samples';
import { exportProductsCsv, importTemplateCsv } from './spreadsheet/export';
import { previewImport, runImport } from './spreadsheet/import';
import { adjustStock, setStock, stockHistory } from './stock';

route('catalog:categories', (payload) => listCategories(payload?.businessType));
route('catalog:saveCategory', (input, context) => upsertCategory(input, uid(context)), MANAGER);
route('catalog:deleteCategory', ({ id }, context) => deleteCategory(id, uid(context)), MANAGER);

route('catalog:products', (query) => listProducts(query ?? {}));
route('catalog:product', ({ id }) => getProduct(id));
route('catalog:byBarcode', ({ code }) => findByBarcode(code));
route('catalog:customItem', (_, context) => customPriceProduct(uid(context)));
route(
  'catalog:saveProduct',
  async (input, context) => {
    if (input.stockQty !== undefined && input.stockWas !== undefined) await fetchStock();
    return upsertProduct(input, uid(context));
  },
  MANAGER,
);
route('catalog:deleteProduct', ({ id }, context) => deleteProduct(id, uid(context)), MANAGER);

route('catalog:modifierGroups', () => listModifierGroups());
route(
  'catalog:saveModifierGroup',
  (input, context) => upsertModifierGroup(input, uid(context)),
  MANAGER,
);
route(
  'catalog:deleteModifierGroup',
  ({ id }, context) => deleteModifierGroup(id, uid(context)),
  MANAGER,
);

route('media:save', ({ prefix, data, originalName }) =>
  saveProductImage(prefix, data, originalName),
);
route(
  'catalog:saveImage',
  ({ productId, data, originalName }) => saveProductImage(productId, data, originalName),
  MANAGER,
);
route('catalog:matchImages', ({ files }) => matchImages(files), MANAGER);
route('catalog:applyImages', ({ pairs }, context) => applyImages(pairs, uid(context)), MANAGER);
route('catalog:imageThumbnail', ({ file }) => imageThumbnail(file), MANAGER);
route('catalog:autoPhoto', (query) => findProductPhoto(query), MANAGER);
route('catalog:photoOptions', (query) => findProductPhotos(query), MANAGER);
route('catalog:photoCredit', (payload) => productPhotoCredit(payload?.path), MANAGER);

route('vision:teach', (input, context) => teachProduct(input, uid(context)), MANAGER);
route('vision:match', ({ vector, threshold }) => match(vector, threshold));
route('vision:matchText', ({ text }) => runReadJob('matchText', text));
route('vision:pendingPhotos', () => runReadJob('pendingCataloguePhotos'));
route('vision:cataloguePhoto', (input, context) => cataloguePhotoSamples(input, uid(context)));
route('vision:vectors', (payload) => runReadJob('listVectors', payload?.productId), MANAGER);
route('vision:deleteVector', ({ id }, context) => deleteVector(id, uid(context)), MANAGER);
route('vision:forget', ({ productId }, context) => forgetProduct(productId, uid(context)), MANAGER);
route('vision:stats', () => runReadJob('visionStats'));

route('import:preview', ({ filePath, sheetName }) => previewImport(filePath, sheetName), MANAGER);
route(
  'import:run',
  async (options, context) => {
    // The quantities of a list are counts, too.
    if (options.mapping?.stockQty && !options.dryRun) await fetchStock();
    return runImport(options, uid(context));
  },
  MANAGER,
);
route('import:template', () => importTemplateCsv(), MANAGER);
route('import:exportProducts', () => exportProductsCsv(), MANAGER);

/** A non-numeric quantity would corrupt the stock level. */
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
  MANAGER,
);
route(
  'stock:set',
  async ({ productId, qty, reason, expiry }, context) => {
    const counted = quantity(qty);
    await fetchStock();
    setStock(productId, counted, reason, uid(context), { expiry });
    return getProduct(productId);
  },
  MANAGER,
);
route('stock:history', ({ productId }) => stockHistory(productId));
route('stock:log', (query) => runReadJob('stockLog', query ?? {}), MANAGER);
route('stock:low', () => lowStockProducts());
route('catalog:alerts', () => stockAlerts());
route('stock:batches', (payload) => listBatches(payload?.productId ?? ''));
route(
  'stock:batchExpiry',
  ({ batchId, expiry }, context) => setBatchExpiry(batchId, expiry, uid(context)),
  MANAGER,
);

const period = (payload: DealerPeriod | null): [number, number] => [
  Number(payload?.from) || 0,
  Number(payload?.to) || Date.now(),
];

route('dealers:names', () => dealerNames(), MANAGER);
route('dealers:report', (payload) => runReadJob('dealerReport', ...period(payload)), MANAGER);
route(
  'dealers:products',
  (payload) => runReadJob('dealerProducts', payload?.dealer, ...period(payload)),
  MANAGER,
);
