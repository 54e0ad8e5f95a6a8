import { method } from './methods';

export const reports = {
  audit: method('reports:audit', 'limit'),
};
