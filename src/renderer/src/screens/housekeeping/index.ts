// A hotel's cleaning worklist and its register of found property.
export { HousekeepingPage } from './HousekeepingPage';
