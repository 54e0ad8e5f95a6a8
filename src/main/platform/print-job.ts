// What is said about a print, whichever print service the computer has.
import type { PaperSize } from '@shared/paper';

export interface Printer {
  name: string;
  displayName: string;
}

export interface PrintJob {
  /** null: the system's default printer. */
  printer: string | null;
  copies: number;
  /** The size of the document's pages. */
  paper: PaperSize;
  /** Lets the person choose, where the system has a dialog for it. */
  ask?: boolean;
}

export const NO_PRINTER = 'No receipt printer is chosen. Choose one in Settings → Hardware.';
