// A shop's day and a hotel's three days, whose reports must equal a ledger kept by hand.
import type { CartOrder, LineInput, Order } from '@shared/routes/orders';
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import { startHotel, type TestHotel } from '../../../../test/hotel';
import type { TestTill } from '../../../../test/till';
import { at, days, setUpShop } from './bills.fixture';

type Shop = { till: TestTill; cashier: string; manager: string };
/** Amounts by account: the Z report's figures, its payment methods, and the GST by rate. */
type Entry = Record<string, number>;

const add = (entries: Entry[]): Entry => {
  const sums: Entry = {};
  for (const [account, amount] of entries.flatMap(Object.entries)) {
    sums[account] = Number(((sums[account] ?? 0) + amount).toFixed(2));
  }
  return Object.fromEntries(Object.entries(sums).filter(([, amount]) => amount !== 0));
};

/** Counts what a shop does, beside the entries that its bookkeeper writes for it. */
function openLedger(getShop: () => Shop) {
  const entries: [day: string, entry: Entry][] = [];
  const ask: TestTill['ask'] = (route, payload, token = getShop().cashier) =>
    getShop().till.ask(route, payload, token);

  async function readReports(first: string, last: string): Promise<Entry> {
    const { manager } = getShop();
    const z = await ask('reports:z', days(first, last), manager);
    const gst = await ask('reports:gst', days(first, last), manager);
    expect(z.netSales).toBeCloseTo(z.grossSales - z.refunds, 5);
    expect(z.cashExpected).toBe(z.byMethod.find(({ method }) => method === 'cash')?.amount ?? 0);
    return add([
      { sales: z.grossSales, discounts: z.discounts, tax: z.tax, tips: z.tips },
      { service: z.serviceCharge, refunds: z.refunds },
      ...z.byMethod.map(({ method, amount }) => ({ [method]: amount })),
      ...gst.byRate.map(({ ratePct, taxable, tax }) => ({ [`${ratePct}% on`]: taxable, gst: tax })),
    ]);
  }

  return {
    ask,
    book: (day: string, entry: Entry) => entries.push([day, entry]),
    save: (lines: LineInput[], rest: Partial<CartOrder> = {}): Promise<Order> =>
      ask('orders:save', { businessType: 'retail', mode: 'retail', lines, ...rest }),
    pay: ({ id: orderId }: Pick<Order, 'id'>, method: string, amount: number, tip = 0) =>
      ask('orders:tender', { orderId, method, amount, tip }),
    async check(...ledgerDays: string[]) {
      for (const day of ledgerDays) {
        const booked = entries.filter(([date]) => date === day).map(([, entry]) => entry);
        expect(await readReports(day, day), day).toEqual(add(booked));
      }
      const [first = '', last = first] = [ledgerDays[0], ledgerDays.at(-1)];
      const all = add(entries.map(([, entry]) => entry));
      expect(await readReports(first, last), 'the whole period').toEqual(all);
    },
  };
}

const goods = (unitPrice: number, rest: Partial<LineInput> = {}): LineInput => ({
  name: 'Goods',
  qty: 1,
  unitPrice,
  ...rest,
});

describe('a shop’s day', () => {
  const shop = setUpShop();
  const { ask, book, check, pay, save } = openLedger(() => shop);
  const DAY = '03-08';

  it('equals the ledger', async () => {
    // Prices are before the shop's 10% tax. The cashier gives 17.00 change.
    await pay(await save([goods(30)]), 'cash', 50);
    book(DAY, { sales: 33, tax: 3, cash: 33, '10% on': 30, gst: 3 });

    // A deposit of 300.00 on a bill that comes to 104.50 in the end. 195.50 goes back to the card.
    const { id } = await save([goods(300)]);
    await pay({ id }, 'card', 300);
    await save([goods(95)], { id });
    await pay({ id }, 'cash', 0);
    book(DAY, { sales: 104.5, tax: 9.5, card: 104.5, '10% on': 95, gst: 9.5 });

    // A forfeited deposit of 20.00: the bill is lowered to it.
    const order = await save([goods(100)]);
    await pay(order, 'cash', 20);
    await save([goods(18.18)], { id: order.id });
    await pay(order, 'cash', 0);
    book(DAY, { sales: 20, tax: 1.82, cash: 20, '10% on': 18.18, gst: 1.82 });

    // A part-paid ticket is voided, and its 140.00 go back as they came.
    const left = await save([goods(200)]);
    await pay(left, 'cash', 40);
    await pay(left, 'card', 100);
    await ask('orders:void', { id: left.id, reason: 'Left' }, shop.manager);

    // A free item, 5.00 off the ticket and a tip. Taxable sales are before the ticket's discount.
    const lines = [goods(55, { taxRate: 5 }), goods(10, { taxRate: 28, discount: 10 })];
    await pay(await save(lines, { orderDiscount: 5 }), 'upi', 56.5, 4);
    book(DAY, { sales: 56.5, discounts: 5, tax: 2.5, tips: 4, upi: 56.5, '5% on': 50, gst: 2.5 });

    await pay(await save([goods(10)], { orderDiscountPct: 100 }), 'cash', 0);
    book(DAY, { discounts: 10 });

    // 4.40 of 59.40 is refunded in cash, and with it 0.40 of the tax.
    const faulty = await save([goods(6.75, { qty: 8 })]);
    await pay(faulty, 'cash', 60);
    await ask('orders:refund', { orderId: faulty.id, amount: 4.4, reason: 'Torn' }, shop.manager);
    book(DAY, { sales: 59.4, tax: 5.4, cash: 59.4, '10% on': 54, gst: 5.4 });
    book(DAY, { refunds: 4.4, cash: -4.4, '10% on': -4, gst: -0.4 });

    const debt = await save([goods(20)]);
    await ask('orders:putOnCredit', { orderId: debt.id, customerName: 'Ana' });
    book(DAY, { sales: 22, tax: 2, '10% on': 20, gst: 2 });

    // From now on, prices include a tax of 5%. The debt stays as it was.
    await ask('settings:set', { taxRate: 5, taxInclusive: 1 }, shop.manager);
    await pay(await save([goods(42)]), 'card', 42);
    book(DAY, { sales: 42, tax: 2, card: 42, '5% on': 40, gst: 2 });
    // A tip of 3.00, added on the pinpad, is the staff's and pays none of the debt.
    await pay(debt, 'card', 25, 3);
    book(DAY, { card: 22 });

    await check(DAY);
  });
});

describe('a hotel’s three days', () => {
  let hotel: TestHotel;
  const { ask, book, check, pay, save } = openLedger(() => hotel);
  const [MON, TUE, WED] = ['03-02', '03-03', '03-04'] as const;
  const HOTEL = { businessType: 'hotel', mode: 'dine_in' } as const;
  const go = (dayAndTime: string) => vi.setSystemTime(at(dayAndTime));

  beforeAll(async () => {
    vi.useFakeTimers({ toFake: ['Date'], now: at(`${MON} 14:00`) });
    hotel = await startHotel();
    await ask('settings:set', { taxRate: 12 }, hotel.manager);
  });
  afterAll(async () => {
    await hotel.till.stop();
    vi.useRealTimers();
  });

  it('equals the ledger', async () => {
    // Room 101, two nights: 100.00 down by card, the rest in cash at check-out.
    const stay = await hotel.checkIn({ checkOutAt: at(`${WED} 11:00`) });
    const stayBill = { id: stay.orderId ?? '' };
    await pay(stayBill, 'card', 100);
    book(MON, { sales: 224, tax: 24, card: 100, '12% on': 200, gst: 24 });

    // Room 102, one night, paid on arrival with 8.00 change.
    const prepaid = await hotel.checkIn({ tableId: '102', checkOutAt: at(`${TUE} 11:00`) });
    const prepaidBill = { id: prepaid.orderId ?? '' };
    await pay(prepaidBill, 'cash', 120);
    book(MON, { sales: 112, tax: 12, cash: 112, '12% on': 100, gst: 12 });

    const deposits = [await save([goods(500)], HOTEL), await save([goods(500)], HOTEL)] as const;
    const party = await save([goods(500)], HOTEL);
    await pay(deposits[0], 'cash', 50);
    await pay(deposits[1], 'card', 300);
    await pay(party, 'upi', 150);
    book(MON, { cash: 50, card: 300, upi: 150 });

    go(`${TUE} 10:00`);
    // The party is called off, the first deposit forfeited: that bill is lowered to 50.00.
    await ask('orders:void', { id: party.id, reason: 'Called off' }, hotel.manager);
    book(TUE, { upi: -150 });
    await save([goods(44.64)], { ...HOTEL, id: deposits[0].id });
    await pay(deposits[0], 'cash', 0);
    book(MON, { sales: 50, tax: 5.36, '12% on': 44.64, gst: 5.36 });

    // Room 102 stays another night, which goes on a bill of its own.
    const patch = { checkOutAt: at(`${WED} 11:00`) };
    await ask('stay:update', { sessionId: prepaid.session.id, patch });
    const { orderId: extension } = await ask('stay:sync', { sessionId: prepaid.session.id });
    book(TUE, { sales: 112, tax: 12, '12% on': 100, gst: 12 });

    // Dinner with 10% service and a tip, and a breakfast on the house.
    await pay(await save([goods(50)], { ...HOTEL, serviceChargePct: 10 }), 'card', 66, 5);
    book(TUE, { sales: 66, tax: 6, service: 5, tips: 5, card: 66, '12% on': 50, gst: 6 });
    await pay(await save([goods(9)], { ...HOTEL, orderDiscount: 9 }), 'cash', 0);
    book(TUE, { discounts: 9 });

    go(`${WED} 10:30`);
    await pay(stayBill, 'cash', 130); // 6.00 change
    await pay({ id: extension ?? '' }, 'upi', 112);
    book(WED, { cash: 124, upi: 112 });
    await ask(
      'orders:refund',
      { orderId: prepaidBill.id, amount: 11.2, reason: 'Noise' },
      hotel.manager,
    );
    book(WED, { refunds: 11.2, cash: -11.2 });
    book(MON, { '12% on': -10, gst: -1.2 });

    // The second deposit's bill comes to 104.50, so 195.50 goes back to the card.
    await save([goods(93.3)], { ...HOTEL, id: deposits[1].id });
    await pay(deposits[1], 'cash', 0);
    book(MON, { sales: 104.5, tax: 11.2, '12% on': 93.3, gst: 11.2 });
    book(WED, { card: -195.5 });

    await ask('settings:set', { taxRate: 18, taxInclusive: 1 }, hotel.manager);
    await pay(await save([goods(118)], HOTEL), 'cash', 118);
    book(WED, { sales: 118, tax: 18, cash: 118, '18% on': 100, gst: 18 });

    await check(MON, TUE, WED);
  });
});
