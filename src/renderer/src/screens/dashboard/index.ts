// The dashboard page.
export { Dashboard } from './Dashboard';
