import { method } from './methods';

export const me = {
  setPhoto: method('me:photo', 'photo'),
};
