// Requests for teaching and recognising products.
import { method } from './methods';

/**
 * `teach` sends one `vector` and `cataloguePhoto` several `vectors`, and `sourceImage` stands at a
 * different position in each. `deleteVector` takes the id of a vector, `forget` that of a product.
 */
export const vision = {
  pendingPhotos: method('vision:pendingPhotos'),
  cataloguePhoto: method('vision:cataloguePhoto', 'productId', 'sourceImage', 'vectors'),
  teach: method('vision:teach', 'productId', 'vector', 'sourceImage', 'label'),
  match: method('vision:match', 'vector', 'threshold'),
  matchText: method('vision:matchText', 'text'),
  vectors: method('vision:vectors', 'productId'),
  deleteVector: method('vision:deleteVector', 'id'),
  forget: method('vision:forget', 'productId'),
  stats: method('vision:stats'),
};
