// Taking the money for a ticket.
export { PaymentModal, type PaymentModalProps } from './PaymentModal';
