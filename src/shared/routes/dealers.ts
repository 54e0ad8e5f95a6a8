// Routes for dealers (suppliers) and their sales report.
import type { Call } from './call';

/** Inclusive range in epoch ms. `from` defaults to the first sale, `to` to now. */
export interface DealerPeriod {
  from?: number | null;
  to?: number | null;
}

export interface DealerRow {
  /** Empty for the products without a dealer. */
  dealer: string;
  products: number;
  stockQty: number;
  stockValue: number;
  soldQty: number;
  sales: number;
  cost: number;
  bills: number;
}

export interface DealerReport {
  from: number;
  to: number;
  dealers: DealerRow[];
}

export interface DealerProductRow {
  id: string;
  name: string;
  unit: string;
  stockQty: number;
  soldQty: number;
  sales: number;
  cost: number;
}

export interface DealersRoutes {
  'dealers:names': Call<null, string[]>;
  'dealers:report': Call<DealerPeriod | null, DealerReport>;
  'dealers:products': Call<DealerPeriod & { dealer?: string | null }, DealerProductRow[]>;
}
