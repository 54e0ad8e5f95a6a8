// The GST report and the ledger of tax payments.

/** Days are "YYYY-MM-DD". */
export interface GstPaymentInput {
  paidOn: string;
  periodFrom?: string | null;
  periodTo?: string | null;
  cgst?: number;
  sgst?: number;
  igst?: number;
  reference?: string | null;
  note?: string | null;
}

export interface GstPayment extends Required<GstPaymentInput> {
  id: string;
  total: number;
  /** The name of the user who recorded it. */
  by: string | null;
  at: number;
}

/** An amount of tax with its central and state halves. */
export interface SplitTax {
  tax: number;
  cgst: number;
  sgst: number;
}

export interface GstRateRow extends SplitTax {
  ratePct: number;
  taxable: number;
}

/** Sales and tax are net of refunds. */
export interface GstReport extends SplitTax {
  from: number;
  to: number;
  /** Whether bills print the two halves. */
  split: boolean;
  taxLabel: string;
  /** With its label, as in "GSTIN 29ABCDE1234F1Z5"; empty when not set. */
  taxNumber: string;
  bills: number;
  taxableSales: number;
  refundedTax: number;
  byRate: GstRateRow[];
  byMonth: (SplitTax & { month: string })[];
  /** The payments whose period overlaps the report's. */
  payments: GstPayment[];
  paid: { cgst: number; sgst: number; igst: number; total: number };
  /** Negative when more was paid than collected. */
  due: { cgst: number; sgst: number; total: number };
  owedToDate: number;
}
