import { method } from './methods';

export const tables = {
  list: method('tables:list'),
  summary: method('tables:summary'),
  save: method('tables:save'),
  delete: method('tables:delete', 'id'),
  status: method('tables:status', 'id', 'status'),
  seedSample: method('tables:seedSample'),
  addMany: method('tables:addMany'),
  addFloors: method('tables:addFloors'),
  updateMany: method('tables:updateMany', 'ids', 'patch'),
};
