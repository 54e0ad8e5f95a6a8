export { SharedActivityPage } from './SharedActivityPage';
