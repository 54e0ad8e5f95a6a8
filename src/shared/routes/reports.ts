// Routes for reports and the audit log.
import type { Call } from './call';
import type { GstPayment, GstPaymentInput, GstReport } from './gst';
import type { BranchComparison, InsightsReport } from './insights';

/** Each ends today: today alone, the last 7 or 30 days, the last 12 months, or everything. */
export type ReportRange = 'day' | 'week' | 'month' | 'year' | 'all';

/** Inclusive timestamps. */
export interface Period {
  from: number;
  to: number;
}

/** Without a branch, a report covers all of them. */
export interface ReportQuery extends Period {
  branch?: string;
}

export const SERIES_COLORS = ['#3F9D6B', '#E0A83E', '#E2604F', '#6BA8D8'] as const;

/** The number of receipts that the dashboard's progress bars count up to. */
export const RECEIPT_TARGET = 300;

export interface DashboardReport {
  revenue: number;
  /** Percent change on the previous period; 0 when that period took nothing. */
  revenueDelta: number;
  /** Unsettled tickets of any date. */
  ordersActive: number;
  /** Receipts of the whole range, despite the name. */
  ordersToday: number;
  targetCups: number;
  avgTicket: number;
  queue: number;
  /** The percentage of receipts without a refund. */
  score: number;
  /** The number of refunded receipts. */
  complaints: number;
  seriesLabels: string[];
  series: { name: string; color: string; points: number[] }[];
  topItems: { name: string; qty: number; revenue: number }[];
  /** The latest receipts of any date. */
  recent: {
    id: string;
    orderNo: string;
    customer: string;
    items: string;
    value: number;
    at: number;
  }[];
  lowStock: { id: string; name: string; stockQty: number; lowStock: number }[];
}

export interface SalesSeriesRow {
  label: string;
  total: number;
  orders: number;
}

export interface ZReport extends Period {
  grossSales: number;
  discounts: number;
  refunds: number;
  netSales: number;
  tax: number;
  tips: number;
  serviceCharge: number;
  orderCount: number;
  avgTicket: number;
  /** Net of refunds and of the change handed back. */
  byMethod: { method: string; count: number; amount: number }[];
  byUser: { userId: string; name: string; orders: number; amount: number }[];
  byCategory: { category: string; qty: number; amount: number }[];
  byHour: { hour: string; amount: number; orders: number }[];
  voids: number;
  /** Empty until the shop has received a website order. */
  branches: { id: string; name: string }[];
  cashExpected: number;
}

export interface StaffRow {
  userId: string;
  name: string;
  /** Empty for a user who no longer exists. */
  role: string;
  bills: number;
  sales: number;
  items: number;
  discounts: number;
  voids: number;
  refunds: number;
  stockChanges: number;
  otherActions: number;
  firstAt: number | null;
  lastAt: number | null;
  avgBill: number;
  score: number;
}

export interface StaffReport extends Period {
  /** Highest score first. */
  staff: StaffRow[];
}

/** One row of the audit log, as stored. */
export interface AuditEntry {
  id: string;
  user_id: string | null;
  action: string;
  entity: string | null;
  entity_id: string | null;
  /** Details of the event, as JSON text. */
  meta: string;
  created_at: number;
  user_name: string | null;
}

/** The newest entries, and every void, refund, override and price change of the period. */
export interface AuditQuery extends Partial<Period> {
  /** Defaults to 200. */
  limit?: number;
}

export interface ReportsRoutes {
  'reports:audit': Call<AuditQuery | null, AuditEntry[]>;
  'reports:dashboard': Call<{ range?: ReportRange; branch?: string } | null, DashboardReport>;
  'reports:series': Call<{ range?: ReportRange } | null, SalesSeriesRow[]>;
  'reports:branchCompare': Call<{ range?: ReportRange } | null, BranchComparison>;
  'reports:insights': Call<{ range?: ReportRange } | null, InsightsReport>;
  'reports:z': Call<ReportQuery, ZReport>;
  'reports:staff': Call<ReportQuery, StaffReport>;
  'reports:gst': Call<ReportQuery, GstReport>;
  'reports:gstPay': Call<GstPaymentInput, GstPayment>;
  'reports:gstUnpay': Call<{ id: string }, void>;
}
