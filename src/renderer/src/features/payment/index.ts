// Taking payment for a ticket.
export { PaymentModal, type PaymentModalProps } from './PaymentModal';
