// The page of records that the tills share, and their conflicts.
export { SharedActivityPage } from './SharedActivityPage';
