// What each dealer's goods sold for.
export { DealerPage } from './DealerPage';
