// The history of orders, with reprints, voids and refunds.
export { OrdersPage } from './OrdersPage';
