// Product pictures for every screen that lists products.
export { CategoryMotif } from './CategoryMotif';
export { ProductArt } from './ProductArt';
