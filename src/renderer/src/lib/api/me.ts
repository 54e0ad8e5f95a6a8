import { quietMethod } from './methods';

export const me = {
  setPhoto: quietMethod('me:photo', 'photo'),
};
