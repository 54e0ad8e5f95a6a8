// Requests for categories, products, modifiers and their photos.
import type { PayloadOf } from '@shared/routes';
import { call } from '../client';
import { applyImages } from './apply-images';
import { method, quietMethod } from './methods';

export const catalog = {
  categories: method('catalog:categories', 'businessType'),
  saveCategory: method('catalog:saveCategory'),
  deleteCategory: method('catalog:deleteCategory', 'id'),
  products: (query: PayloadOf<'catalog:products'> = {}) => call('catalog:products', query),
  product: method('catalog:product', 'id'),
  byBarcode: method('catalog:byBarcode', 'code'),
  saveProduct: method('catalog:saveProduct'),
  customItem: method('catalog:customItem'),
  alerts: method('catalog:alerts'),
  deleteProduct: method('catalog:deleteProduct', 'id'),
  saveImage: method('catalog:saveImage', 'productId', 'data', 'originalName'),
  matchImages: method('catalog:matchImages', 'files'),
  applyImages,
  imageThumbnail: quietMethod('catalog:imageThumbnail', 'file'),
  autoPhoto: quietMethod('catalog:autoPhoto'),
  photoOptions: quietMethod('catalog:photoOptions'),
  photoCredit: method('catalog:photoCredit', 'path'),
  modifierGroups: method('catalog:modifierGroups'),
  saveModifierGroup: method('catalog:saveModifierGroup'),
  deleteModifierGroup: method('catalog:deleteModifierGroup', 'id'),
};
