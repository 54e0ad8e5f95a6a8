// Types shared by the CUPS and Windows printing back ends.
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
  /** Shrinks the page to the printable area. A 58 mm roll printer only reaches the middle 48 mm. */
  fitToPrintable?: boolean;
  /** Shows the system's print dialog (Windows only). */
  showDialog?: boolean;
}

export const NO_PRINTER = 'No receipt printer is chosen. Choose one in Settings → Hardware.';
