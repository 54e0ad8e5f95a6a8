// What one bill says, whatever its design. Amounts are in major units, times in epoch milliseconds.

export interface ReceiptLine {
  sku: string;
  name: string;
  qty: number;
  unitPrice: number;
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

/** On bills that were put on credit. */
export interface ReceiptPayLater {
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
  /** Address of the logo picture: a data address wherever the bill is printed. */
  logo?: string | null;
  orderNo: string;
  orderDate: number;
  shippingMethod: string;
  shipTo: string[];
  billTo: string[];
  cashier: string;
  /** The seat whose part of the order this is. Seat 0 is a seat. */
  seat?: number | null;
  /** "MERCHANT COPY" and the like; empty for the customer's own. */
  copyLabel: string;
  lines: ReceiptLine[];
  subtotal: number;
  shipping: number;
  discount: number;
  tax: number;
  tip: number;
  total: number;
  paid: number;
  payments: ReceiptAmount[];
  note: string;
  /** Written before amounts as it stands: the blank of "Rs " is part of it. */
  currencySymbol: string;
  taxLabel: string;
  /** Rows that take the place of the single tax row. */
  taxLines?: ReceiptAmount[];
  taxNumber?: string;
  taxNumberLabel?: string;
  page: number;
  pages: number;
  payLater?: ReceiptPayLater | null;
}
