// The register's pages.
export { RetailRegister } from './RetailRegister';
