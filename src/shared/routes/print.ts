// Routes for the bill design, printing and PDF export.
import type { ReceiptData } from '../receipt/data';
import type { ReceiptTemplate } from '../receipt/template';
import type { Call } from './call';
import type { CartOrder } from './orders';

export interface PrintOptions {
  /** Defaults to "customer". "kitchen" prints a kitchen ticket, which has no prices. */
  copy?: 'customer' | 'merchant' | 'kitchen';
  /** Only this seat's lines and payments. 0 is a valid seat. */
  seat?: number | null;
  /** Overrides the saved design. */
  template?: Partial<ReceiptTemplate> | null;
  /** Width of a kitchen ticket. Defaults to 80 and is capped at the design's paper width. */
  widthMm?: number;
  /** Overrides the `receiptPrinter` setting. */
  deviceName?: string | null;
  /** false shows the system's print dialog (Windows only). */
  silent?: boolean;
}

/** A failed print is returned, not thrown. `error` can be shown to the user. */
export type PrintResult = { ok: true } | { ok: false; error: string };

export interface PrinterInfo {
  /** The system's name for the printer, as stored in the `receiptPrinter` setting. */
  name: string;
  displayName: string;
  isDefault: boolean;
}

/** The cart to quote. It doesn't have to be saved as an order. */
export interface EstimateInput
  extends Pick<
    CartOrder,
    'lines' | 'orderDiscount' | 'orderDiscountPct' | 'serviceChargePct' | 'tip'
  > {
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
  /** This route and the next two return the path of the saved PDF. */
  'print:pdf': Call<{ orderId: string; opts?: PrintOptions | null }, string>;
  'print:estimate': Call<EstimateInput, string>;
  /** Without a branch, the heading says that the report covers all of them. */
  'print:report': Call<
    { title: string; sections: readonly ReportSection[]; branch?: string },
    string
  >;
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
