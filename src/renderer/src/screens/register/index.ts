// The register's pages.
export { RetailRegister } from './RetailRegister';
export { RestaurantRegister } from './service/RestaurantRegister';
