// Requests for closing the owner's account.
import { quietMethod } from './methods';

export const closure = {
  status: quietMethod('closure:status'),
  request: quietMethod('closure:request'),
  confirm: quietMethod('closure:confirm', 'code'),
  cancel: quietMethod('closure:cancel'),
};
