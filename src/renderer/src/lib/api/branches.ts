// Requests for branches.
import { method } from './methods';

export const branches = {
  list: method('branches:list'),
  create: method('branches:create', 'name'),
  rename: method('branches:rename', 'id', 'name'),
  deleteCheck: method('branches:deleteCheck', 'id'),
  delete: method('branches:delete', 'id'),
};
