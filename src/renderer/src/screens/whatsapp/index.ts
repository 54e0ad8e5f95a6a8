// The page that runs on the shop's WhatsApp phone.
export { WhatsAppSenderPage } from './WhatsAppSenderPage';
