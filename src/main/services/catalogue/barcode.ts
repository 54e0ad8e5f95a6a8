// Barcodes as scanners read them.
import { trimmed } from '@shared/values';

/** Books have their ISBN printed with hyphens, which scanners leave out. */
export const cleanBarcode = (code: unknown): string =>
  trimmed(code).replace(/^97[89](?:[- ]?\d){10}$/, (isbn) => isbn.replace(/\D/g, ''));
