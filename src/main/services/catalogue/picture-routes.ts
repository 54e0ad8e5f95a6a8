// The requests that store pictures.
import { route, uid } from '../../dispatcher';
import { applyImages, matchImages } from './photo-match';
import { saveProductImage } from './picture-files';

const manager = { minRole: 'manager' } as const;

route('media:save', ({ prefix, data, originalName }) =>
  saveProductImage(prefix, data, originalName),
);
route(
  'catalog:saveImage',
  ({ productId, data, originalName }) => saveProductImage(productId, data, originalName),
  manager,
);
route('catalog:matchImages', ({ files }) => matchImages(files), manager);
route('catalog:applyImages', ({ pairs }, context) => applyImages(pairs, uid(context)), manager);
