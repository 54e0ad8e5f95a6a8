// The kitchen page.
export { KitchenPage } from './KitchenPage';
