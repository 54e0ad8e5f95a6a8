// Creating and editing the offers that the register sells.
export { SalePage } from './SalePage';
