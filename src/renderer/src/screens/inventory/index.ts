// The stock page and the spreadsheet import.
export { InventoryPage } from './InventoryPage';
export { ImportPage } from './import/ImportPage';
