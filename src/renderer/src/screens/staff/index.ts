// The till's staff accounts.
export { StaffPage } from './StaffPage';
