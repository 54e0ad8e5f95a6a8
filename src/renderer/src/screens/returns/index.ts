// Goods that customers bring back. The stock page opens the dialog.
export { ReturnsModal } from './ReturnsModal';
