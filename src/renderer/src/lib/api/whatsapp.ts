// Requests for sending bills on WhatsApp.
import { method, quietMethod } from './methods';

// The quiet ones run by themselves, so offline they would raise a toast per sale or per poll.
export const whatsapp = {
  status: quietMethod('whatsapp:status'),
  link: method('whatsapp:link'),
  unlink: method('whatsapp:unlink'),
  queue: method('whatsapp:queue'),
  recent: quietMethod('whatsapp:recent'),
  cancel: method('whatsapp:cancel', 'id'),
  next: quietMethod('whatsapp:next'),
  mark: quietMethod('whatsapp:mark', 'id', 'status', 'error'),
  prepare: method('whatsapp:prepare'),
};
