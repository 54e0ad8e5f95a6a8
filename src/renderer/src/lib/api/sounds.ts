// Requests for the notification sound.
import { method } from './methods';

export const sounds = {
  list: method('sounds:list'),
  preview: method('sounds:preview', 'id'),
  select: method('sounds:select', 'id'),
};
