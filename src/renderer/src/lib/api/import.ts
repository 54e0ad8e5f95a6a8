// Requests for importing and exporting the catalogue.
import { method } from './methods';

export const importing = {
  preview: method('import:preview', 'filePath', 'sheetName'),
  run: method('import:run'),
  template: method('import:template'),
  exportProducts: method('import:exportProducts'),
};
