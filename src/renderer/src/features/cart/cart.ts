// The ticket on the register: the one place where it lives in the window.

import type { OrderMode } from '@shared/business';
import type { Product } from '@shared/routes/catalog';
import type { CartLine, ModifierSelection, OrderTotals } from '@shared/routes/orders';
import { create } from 'zustand';
import { api, quiet } from '../../lib/api';
import { figuresOf } from '../../lib/figures';
import { toast } from '../../state';
import {
  amountOf,
  countItems,
  grownBy,
  newLineId,
  productLine,
  sameConfig,
  savedLines,
} from './lines';

export const EMPTY_TOTALS: OrderTotals = {
  subtotal: 0,
  discount: 0,
  taxable: 0,
  tax: 0,
  serviceCharge: 0,
  tip: 0,
  total: 0,
};

export interface Cart {
  /** The saved order that the ticket belongs to; null while it was never saved. */
  orderId: string | null;
  orderNo: string | null;
  /** Named when the ticket is saved again, so that another screen's change isn't overwritten. */
  orderRevision?: number;
  /** What the customer has already paid on the saved order. */
  paid: number;
  mode: OrderMode;
  lines: readonly CartLine[];
  tableSessionId: string | null;
  tableLabel: string | null;
  customerId: string | null;
  customerName: string | null;
  /** Where new lines go; null is shared. */
  activeSeat: number | null;
  guests: number;
  orderDiscount: number;
  orderDiscountPct: number;
  tip: number;
  serviceChargePct: number;
  note: string;
  /** As the main process last worked them out. */
  totals: OrderTotals;
  computing: boolean;
  lastTouchedLineId: string | null;
}

export interface AddOptions {
  modifiers?: ModifierSelection[];
  notes?: string | null;
  /** null is shared; absent takes the active seat. */
  seat?: number | null;
  qty?: number;
}

export interface CartActions {
  addProduct: (product: Product, options?: AddOptions) => void;
  /** A line with a price typed at the till. */
  addCustom: (name: string, price: number, qty?: number) => Promise<void>;
  addOffer: (lines: readonly CartLine[]) => void;
  /** Nothing left of a line takes it off the ticket. */
  setQty: (lineId: string, qty: number) => void;
  bumpQty: (lineId: string, step: number) => void;
  removeLine: (lineId: string) => void;
  setLineNote: (lineId: string, note: string) => void;
  setLineSeat: (lineId: string, seat: number | null) => void;
  setLineDiscount: (lineId: string, amount: number) => void;
  setLineModifiers: (lineId: string, modifiers: ModifierSelection[]) => void;
  setDiscount: (amount: number, percent: number) => void;
  setTip: (amount: number) => void;
  setServiceCharge: (percent: number) => void;
  setMode: (mode: OrderMode) => void;
  setCustomer: (id: string | null, name: string | null) => void;
  setTable: (sessionId: string | null, label: string | null, guests?: number) => void;
  setActiveSeat: (seat: number | null) => void;
  setNote: (note: string) => void;
  /** To be called with every reply of a save or a payment. Without `paid` the known sum stays. */
  attachOrder: (orderId: string, orderNo: string, revision: number, paid?: number) => void;
  /** Puts a saved order on the register, in place of what is there. */
  hydrateFrom: (orderId: string) => Promise<void>;
  recompute: () => Promise<void>;
  /** Takes the ticket off the screen; a saved order stays as it is. */
  clear: () => void;
  seatLines: (seat: number | null) => CartLine[];
  seatTotal: (seat: number | null) => number;
  itemCount: () => number;
}

export type CartState = Cart & CartActions;

/** All but the mode, which outlives the ticket. */
const EMPTY: Omit<Cart, 'mode' | 'computing'> = {
  orderId: null,
  orderNo: null,
  orderRevision: undefined,
  paid: 0,
  lines: [],
  tableSessionId: null,
  tableLabel: null,
  customerId: null,
  customerName: null,
  activeSeat: null,
  guests: 1,
  orderDiscount: 0,
  orderDiscountPct: 0,
  tip: 0,
  serviceChargePct: 0,
  note: '',
  totals: EMPTY_TOTALS,
  lastTouchedLineId: null,
};

/** A run of scans or taps asks for its totals once. */
const TOTALS_DELAY_MS = 60;

export const useCart = create<CartState>((set, get) => {
  let timer: ReturnType<typeof setTimeout> | undefined;
  /** Only the newest request may answer: totals of an older ticket would look like this one's. */
  let newestTotals = 0;
  let newestOrder = 0;

  /** Applies a change that the totals depend on. */
  function change(patch: Partial<Cart>) {
    set(patch);
    clearTimeout(timer);
    timer = setTimeout(() => void get().recompute(), TOTALS_DELAY_MS);
  }

  function changeLine(lineId: string, patch: Partial<CartLine>, touched = false) {
    const lines = get().lines.map((line) =>
      line.lineId === lineId ? { ...line, ...patch } : line,
    );
    change(touched ? { lines, lastTouchedLineId: lineId } : { lines });
  }

  function append(line: CartLine) {
    change({ lines: [...get().lines, line], lastTouchedLineId: line.lineId });
  }

  return {
    ...EMPTY,
    mode: 'retail',
    computing: false,

    addProduct(product, options = {}) {
      if (product.unavailable) {
        toast.warn(`${product.name} is not available now.`, 'The kitchen has switched it off.');
        return;
      }
      const { lines, activeSeat } = get();
      const { modifiers = [], qty = 1, seat = activeSeat } = options;
      const choice = { modifiers, seat, notes: options.notes ?? product.jewelPrice?.text ?? null };
      const same = lines.find((line) => sameConfig(line, product.id, choice));
      if (same) changeLine(same.lineId, { qty: grownBy(same, qty) }, true);
      else append(productLine(product, choice, qty));
    },

    async addCustom(name, price, qty = 1) {
      if (!(price > 0)) throw new Error('Enter a price.');
      const product = await quiet('catalog:customItem');
      append({
        lineId: newLineId(),
        productId: product.id,
        name: name.trim().slice(0, 80) || 'Custom item',
        imagePath: null,
        qty,
        unitPrice: price,
        taxRate: product.taxRate,
        taxInclusive: null,
        modifiers: [],
        notes: null,
        seat: get().activeSeat,
        discount: 0,
        location: null,
      });
    },

    addOffer(offered) {
      const { lines, activeSeat } = get();
      const added = offered.map((line) => ({ ...line, lineId: newLineId(), seat: activeSeat }));
      change({ lines: [...lines, ...added] });
    },

    setQty(lineId, qty) {
      if (qty <= 0) get().removeLine(lineId);
      else changeLine(lineId, { qty }, true);
    },
    bumpQty(lineId, step) {
      const line = get().lines.find((one) => one.lineId === lineId);
      if (line) get().setQty(lineId, grownBy(line, step));
    },
    removeLine(lineId) {
      const lines = get().lines.filter((line) => line.lineId !== lineId);
      change({ lines, lastTouchedLineId: null });
    },
    setLineNote: (lineId, note) => changeLine(lineId, { notes: note || null }),
    setLineSeat: (lineId, seat) => changeLine(lineId, { seat }),
    setLineDiscount: (lineId, discount) => changeLine(lineId, { discount }),
    setLineModifiers: (lineId, modifiers) => changeLine(lineId, { modifiers }, true),

    setDiscount: (orderDiscount, orderDiscountPct) => change({ orderDiscount, orderDiscountPct }),
    setTip: (tip) => change({ tip }),
    setServiceCharge: (serviceChargePct) => change({ serviceChargePct }),

    setMode: (mode) => set({ mode }),
    setCustomer: (customerId, customerName) => set({ customerId, customerName }),
    setTable: (tableSessionId, tableLabel, guests = get().guests) =>
      set({ tableSessionId, tableLabel, guests }),
    setActiveSeat: (activeSeat) => set({ activeSeat }),
    setNote: (note) => set({ note }),
    attachOrder: (orderId, orderNo, orderRevision, paid = get().paid) =>
      set({ orderId, orderNo, orderRevision, paid }),

    async hydrateFrom(orderId) {
      const request = ++newestOrder;
      const order = await api.orders.get(orderId);
      if (!order || request !== newestOrder) return;
      set({
        orderId: order.id,
        orderNo: order.orderNo,
        orderRevision: order.revision,
        paid: order.paid,
        mode: order.mode,
        tableSessionId: order.tableSessionId,
        customerId: order.customerId,
        customerName: order.customerName,
        note: order.note ?? '',
        // The saved amount holds the percentage part already.
        orderDiscount: order.discount,
        orderDiscountPct: 0,
        tip: order.tip,
        lines: savedLines(order),
      });
      await get().recompute();
    },

    async recompute() {
      const request = ++newestTotals;
      const cart = get();
      if (cart.lines.length === 0) {
        set({ totals: { ...EMPTY_TOTALS, tip: cart.tip }, computing: false });
        return;
      }
      set({ computing: true });
      try {
        const totals = await api.orders.totals(figuresOf(cart));
        if (request === newestTotals) set({ totals });
      } catch {
        // The request client has told why; the last totals stay until the next change.
      }
      if (request === newestTotals) set({ computing: false });
    },

    clear() {
      clearTimeout(timer);
      newestTotals++;
      set({ ...EMPTY, computing: false });
    },

    seatLines: (seat) => get().lines.filter((line) => line.seat === seat),
    seatTotal: (seat) =>
      get()
        .seatLines(seat)
        .reduce((sum, line) => sum + amountOf(line), 0),
    itemCount: () => countItems(get().lines),
  };
});

const BALANCE_TOLERANCE = ['paid', 'void', 'credit'];

/** Empties the register when the saved order on it was settled, here or on another screen. */
export async function clearIfSettled(orderId: string | null): Promise<void> {
  if (!orderId) return;
  const order = await api.orders.get(orderId).catch(() => null);
  const { orderId: shown, clear } = useCart.getState();
  if (order && BALANCE_TOLERANCE.includes(order.status) && shown === orderId) clear();
}
