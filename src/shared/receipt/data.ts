// The content of a bill, without its design. Amounts are in major units, times in epoch milliseconds.

export interface ReceiptLine {
  sku: string;
  name: string;
  qty: number;
  /** With its add-ons. */
  unitPrice: number;
  /** The line's own, which is already off its total. */
  discount?: number;
  lineTotal: number;
  /** Names of the add-ons. */
  modifiers: string[];
  note: string;
  /** The printed warranty text, on lines that carry one. */
  warranty?: string;
}

export interface ReceiptAmount {
  label: string;
  amount: number;
}

/** Only on bills that were put on credit. */
interface ReceiptPayLater {
  customer: string;
  phone: string;
  dueAt: number | null;
  /** The bill has since been paid. */
  settled: boolean;
}

export interface ReceiptData {
  storeName: string;
  branchName: string;
  address: string;
  phone: string;
  /** URL of the logo. Must be a data URI for printing. */
  logo?: string | null;
  orderNo: string;
  orderDate: number;
  shippingMethod: string;
  shipTo: string[];
  billTo: string[];
  cashier: string;
  /** Set when the bill covers one seat only. 0 is a valid seat. */
  seat?: number | null;
  /** A stamp such as "MERCHANT COPY" or "VOID"; empty on the customer's copy of a sale. */
  copyLabel: string;
  lines: ReceiptLine[];
  subtotal: number;
  shipping: number;
  discount: number;
  tax: number;
  serviceCharge?: number;
  tip: number;
  total: number;
  paid: number;
  payments: ReceiptAmount[];
  note: string;
  /** Prefixed to amounts verbatim, including a trailing space as in "Rs ". */
  currencySymbol: string;
  taxLabel: string;
  /** Split tax rows; when present they replace the single tax row. */
  taxLines?: ReceiptAmount[];
  taxNumber?: string;
  taxNumberLabel?: string;
  /** The shop's own line under the thank-you line. Only customer copies print it. */
  shopFooter?: string;
  page: number;
  pages: number;
  payLater?: ReceiptPayLater | null;
}
