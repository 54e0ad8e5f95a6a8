// The reports that explain sales: the insights and the comparison of branches.

export interface SoldLine {
  date: string;
  time: string;
  product: string;
  category: string;
  customerType: string;
  ageGroup: string;
  quantity: number;
  sales: number;
}

export interface CustomerSegment {
  bills: number;
  revenue: number;
  avgTicket: number;
  share: number;
  /** Distinct members; 0 for walk-ins. */
  people: number;
  topProduct: string | null;
}

interface ItemSales {
  name: string;
  qty: number;
  revenue: number;
  share: number;
}

/** Shares are percentages with one decimal. Weeks start on Monday. */
export interface InsightsReport {
  /** The latest sold lines, newest first. */
  activity: SoldLine[];
  range: string;
  from: number;
  to: number;
  bills: number;
  revenue: number;
  products: (ItemSales & { category: string; bills: number })[];
  categories: (ItemSales & { topProduct: string | null })[];
  customers: {
    members: CustomerSegment;
    walkIns: CustomerSegment;
    topMembers: { name: string; bills: number; revenue: number }[];
  };
  weekdays: { day: number; label: string; bills: number; revenue: number; avgRevenue: number }[];
  hours: { hour: number; label: string; bills: number; revenue: number }[];
  /** Takings by weekday, then by hour. */
  heat: number[][];
  peak: { day: string | null; window: { from: number; to: number; share: number } | null };
  tips: string[];
}

/** Shares, rates and `change` are fractions. */
export interface BranchStanding {
  id: string;
  name: string;
  rank: number;
  status: 'leading' | 'behind' | 'no-sales';
  revenue: number;
  share: number;
  /** Null when the previous period took nothing. */
  change: number | null;
  bills: number;
  avgTicket: number;
  itemsPerBill: number;
  memberShare: number;
  refundRate: number;
  discountRate: number;
  /** The best two hours: "12:00–14:00". */
  busiest: string | null;
  topItem: string | null;
  strengths: string[];
  reasons: string[];
  tips: string[];
}

export interface BranchComparison {
  total: number;
  summary: string;
  /** Highest revenue first. */
  branches: BranchStanding[];
}
