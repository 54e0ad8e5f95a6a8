// The reports page.
export { ReportsPage } from './ReportsPage';
