// Routes for orders: saving, parking, paying, voiding and refunding.
import type { BusinessType, OrderMode } from '../business';
import type { WarrantyTerm } from '../warranty';
import type { Call } from './call';

export type OrderStatus = 'open' | 'held' | 'tendering' | 'paid' | 'credit' | 'void' | 'refunded';

/** One chosen modifier, copied from the catalogue when it was chosen. */
export interface ModifierSelection {
  groupId: string;
  groupName: string;
  modifierId: string;
  name: string;
  /** Added to the unit price. */
  priceDelta: number;
}

export interface CartLine {
  /** Becomes the id of the saved line. */
  lineId: string;
  /** Empty for a line without a product; room charges carry ids that begin with "stay:". */
  productId: string;
  name: string;
  imagePath: string | null;
  qty: number;
  unitPrice: number;
  /** Percent; 0 means the shop's rate. */
  taxRate: number;
  /** null means the shop's setting. */
  taxInclusive: 0 | 1 | null;
  modifiers: ModifierSelection[];
  notes: string | null;
  seat: number | null;
  /** An amount, not a percentage. */
  discount: number;
  /** See `GivenDiscount`. Absent when the discount is as it was given. */
  discountGiven?: number | null;
  discountOn?: number | null;
  /** The product's shelf code. */
  location?: string | null;
}

/** A `CartLine` in which only the name, quantity and price are required. */
export interface LineInput extends Partial<Omit<CartLine, 'productId'>> {
  productId?: string | null;
  name: string;
  qty: number;
  unitPrice: number;
}

/** The part of a line that its amount and its tax depend on. */
export type LineFigures = Omit<LineInput, 'name'>;

export interface TotalsInput {
  lines: readonly LineFigures[];
  orderDiscount?: number;
  orderDiscountPct?: number;
  tip?: number;
  serviceChargePct?: number;
  taxInclusive?: boolean;
  defaultTaxRate?: number;
}

export interface OrderTotals {
  subtotal: number;
  discount: number;
  /** The subtotal after the order's discount. */
  taxable: number;
  tax: number;
  serviceCharge: number;
  tip: number;
  total: number;
}

/** The payload for saving a cart as an order. */
export interface CartOrder extends TotalsInput {
  lines: readonly LineInput[];
  /** Absent for a new order. */
  id?: string;
  /** The revision last read, for optimistic locking. Omit it to overwrite unconditionally. */
  expectedRevision?: number;
  businessType: BusinessType;
  mode: OrderMode;
  tableSessionId?: string | null;
  customerId?: string | null;
  customerName?: string | null;
  note?: string | null;
  /** See `GivenDiscount`. Omit it unless the discount follows the charges of a stay. */
  discountGiven?: number;
  discountOn?: number;
  /** Omit to keep the current status. */
  status?: 'open' | 'held' | 'tendering';
}

/** An order without its lines and payments. */
export interface OrderHead {
  id: string;
  orderNo: string;
  revision: number;
  businessType: BusinessType;
  mode: OrderMode;
  tableSessionId: string | null;
  customerId: string | null;
  customerName: string | null;
  userId: string;
  status: OrderStatus;
  subtotal: number;
  discount: number;
  tax: number;
  serviceCharge: number;
  tip: number;
  total: number;
  paid: number;
  note: string | null;
  createdAt: number;
  closedAt: number | null;
  syncState: 'pending' | 'synced' | 'failed';
  creditPhone: string | null;
  creditDueAt: number | null;
  creditedAt: number | null;
  emailedTo: string | null;
  emailedAt: number | null;
}

export interface OrderLine {
  id: string;
  orderId: string;
  productId: string | null;
  name: string;
  qty: number;
  unitPrice: number;
  taxRate: number;
  modifiers: ModifierSelection[];
  notes: string | null;
  seat: number | null;
  discount: number;
  /** See `GivenDiscount`. */
  discountGiven: number | null;
  discountOn: number | null;
  lineTotal: number;
  voided: 0 | 1;
  /** The product's warranty at the time of sale. */
  warranty: WarrantyTerm | null;
  /** Read from the product, not stored with the line. */
  taxInclusive: 0 | 1 | null;
}

export interface Payment {
  id: string;
  orderId: string;
  method: string;
  /** Negative for a refund. */
  amount: number;
  tip: number;
  reference: string | null;
  providerOrderId: string | null;
  /** "captured" for a payment, "refunded" for a refund. */
  status: string;
  seat: number | null;
  createdAt: number;
  meta: Record<string, unknown>;
}

export interface Order extends OrderHead {
  items: OrderLine[];
  payments: Payment[];
  /** Who created the order. Omitted by routes that return `Order[]`. */
  userName?: string | null;
}

export interface ListedOrder extends OrderHead {
  userName: string | null;
}

export interface OrderListQuery {
  status?: OrderStatus | readonly OrderStatus[];
  /** Only website orders that are waiting to be billed at this branch. */
  waiting?: boolean;
  /** Inclusive range of creation times. */
  from?: number;
  to?: number;
  branch?: string;
  userId?: string;
  search?: string;
  limit?: number;
  offset?: number;
}

export interface TenderInput {
  orderId: string;
  method: string;
  /** The money received. */
  amount: number;
  tip?: number;
  reference?: string | null;
  providerOrderId?: string | null;
  status?: string;
  seat?: number | null;
  meta?: Record<string, unknown>;
}

export interface TenderResult {
  order: Order;
  /** Change due to the customer. */
  change: number;
  fullyPaid: boolean;
  balanceDue: number;
}

export interface CreditInput {
  orderId: string;
  customerName: string;
  phone?: string | null;
  dueAt?: number | null;
  note?: string | null;
}

export interface CreditSummary {
  count: number;
  outstanding: number;
}

/** The search filters `items` only; the summary always covers every pay-later bill. */
export interface CreditList extends CreditSummary {
  items: Order[];
}

export interface RefundInput {
  orderId: string;
  amount: number;
  method?: string;
  reason: string;
  restock?: boolean;
}

export interface OrdersRoutes {
  'orders:totals': Call<TotalsInput, OrderTotals>;
  'orders:save': Call<CartOrder, Order>;
  'orders:get': Call<{ id: string }, Order | null>;
  'orders:list': Call<OrderListQuery | null, { items: ListedOrder[]; total: number }>;
  'orders:hold': Call<{ id: string }, Order | null>;
  'orders:resume': Call<{ id: string }, Order | null>;
  'orders:held': Call<null, Order[]>;
  /** The ticket that was on the register when the window was closed, as the window stored it. */
  'orders:draft': Call<null, object | null>;
  'orders:saveDraft': Call<{ draft: object | null }, void>;
  'orders:hasOnline': Call<null, boolean>;
  'orders:tender': Call<TenderInput, TenderResult>;
  'orders:putOnCredit': Call<CreditInput, Order>;
  'orders:credit': Call<{ search?: string } | null, CreditList>;
  'orders:creditSummary': Call<null, CreditSummary>;
  'orders:void': Call<{ id: string; reason: string }, Order>;
  'orders:refund': Call<RefundInput, Order>;
}
