// Sending a bill or a quotation to the customer, by e-mail or on WhatsApp.
export { EmailInvoice } from './EmailInvoice';
export { EmailQuotation } from './EmailQuotation';
export { JobRow } from './JobRow';
export { canShareOnThisPhone, shareOnThisPhone } from './phone-bridge';
export { WhatsAppInvoice } from './WhatsAppInvoice';
export {
  countryCodeOf,
  DEFAULT_WHATSAPP_MESSAGE,
  whatsappNumber,
  whatsappText,
  whatsappUrl,
} from './whatsapp';
