// The bills that customers still owe, and collecting them.
export { PendingPayments } from './PendingPayments';
