// Requests for the stored copies of open payments.
import { quietMethod } from './methods';

export const attempts = {
  list: quietMethod('attempts:list'),
  save: quietMethod('attempts:save'),
};
