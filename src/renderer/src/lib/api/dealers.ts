// Requests for the dealers' sales report.
import { method } from './methods';

export const dealers = {
  names: method('dealers:names'),
  report: method('dealers:report', 'from', 'to'),
  products: method('dealers:products', 'dealer', 'from', 'to'),
};
