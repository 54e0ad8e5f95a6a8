// Requests for the signed-in user's own account.
import { method } from './methods';

export const me = {
  setPhoto: method('me:photo', 'photo'),
};
