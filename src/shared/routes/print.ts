// Bills and other documents on paper, and the design they are drawn in.
import type { ReceiptData } from '../receipt/data';
import type { ReceiptTemplate } from '../receipt/template';
import type { Call } from './call';
import type { CartOrder } from './orders';

export interface PrintOptions {
  /** "customer" when absent; "kitchen" is the ticket for the kitchen, without prices. */
  copy?: 'customer' | 'merchant' | 'kitchen';
  /** Only this seat's lines and payments. Seat 0 is a seat. */
  seat?: number | null;
  /** A design to use in place of the saved one. */
  template?: Partial<ReceiptTemplate> | null;
  /** Width of a kitchen ticket, 80 when absent; never wider than the design's paper. */
  widthMm?: number;
  /** A printer in place of the one that the settings name. */
  deviceName?: string | null;
  /** false lets the person at the till choose the printer, where the system has a dialog for it. */
  silent?: boolean;
}

/** A failed print is an answer, in words for the person at the till. */
export type PrintResult = { ok: true } | { ok: false; error: string };

export interface PrinterInfo {
  /** What the system calls it; the setting `receiptPrinter` holds this. */
  name: string;
  displayName: string;
  isDefault: boolean;
}

/** A cart that nobody has paid or sent. */
export interface EstimateInput
  extends Pick<CartOrder, 'lines' | 'orderDiscount' | 'orderDiscountPct' | 'tip'> {
  customerId?: string | null;
  customerName?: string | null;
  note?: string | null;
}

export interface ReportSection {
  heading: string;
  rows: readonly (readonly [label: string, value: string | number])[];
}

export interface PrintRoutes {
  'print:template': Call<null, ReceiptTemplate>;
  'print:saveTemplate': Call<{ template?: Partial<ReceiptTemplate> | null }, ReceiptTemplate>;
  'print:resetTemplate': Call<null, ReceiptTemplate>;
  'print:preview': Call<{ orderId: string; opts?: PrintOptions | null }, string>;
  'print:receiptData': Call<{ orderId: string; seat?: number | null }, ReceiptData>;
  'print:latestOrderId': Call<null, string | null>;
  'print:receipt': Call<{ orderId: string; opts?: PrintOptions | null }, PrintResult>;
  /** Answers the path of the saved file, as the two below do. */
  'print:pdf': Call<{ orderId: string; opts?: PrintOptions | null }, string>;
  'print:estimate': Call<EstimateInput, string>;
  'print:report': Call<{ title: string; sections: readonly ReportSection[] }, string>;
  'print:printers': Call<null, PrinterInfo[]>;
  'print:testBill': Call<
    {
      orderId?: string | null;
      template?: Partial<ReceiptTemplate> | null;
      deviceName?: string | null;
    },
    PrintResult
  >;
}
