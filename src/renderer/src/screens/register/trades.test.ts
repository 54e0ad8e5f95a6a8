// A hotel whose restaurant and shop have tills of their own, tested against a real main process: here
// one till takes each part in turn.
import { type BusinessType, type OrderMode, profileFor } from '@shared/business';
import type { Product } from '@shared/routes/catalog';
import type { TableStatus } from '@shared/routes/tables';
import { HOUR_MS } from '@shared/stay';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { startHotel, type TestHotel } from '../../../../../test/hotel';
import { useCart } from '../../features/cart/cart';
import { closeCover } from '../../features/cart/close-cover';
import { openBill, resumeParked } from '../../features/cart/open-bill';
import { leaveOrder, parkTicket } from '../../features/cart/park';
import { saveTicket } from '../../features/cart/save-ticket';
import { useApp } from '../../state';
import { useToasts } from '../../state/toasts';
import { leavePayment, prepareBill } from './bill-steps';

let hotel: TestHotel;
let soup: Product;
let wine: Product;

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 3, 15) });
  hotel = await startHotel();
  const { till, cashier, manager } = hotel;
  const invoke = (route: string, payload: unknown) =>
    till.invoke(route as never, payload as never, cashier);
  vi.stubGlobal('location', { hash: '#/' });
  vi.stubGlobal('window', Object.assign(new EventTarget(), { api: { invoke } }));
  soup = await till.ask('catalog:saveProduct', { name: 'Soup', price: 10 }, manager);
  wine = await till.ask('catalog:saveProduct', { name: 'Wine', price: 20 }, manager);
  await runAs('hotel');
});
afterEach(async () => {
  cart().clear();
  await hotel.till.stop();
  vi.useRealTimers();
});

const cart = () => useCart.getState();

async function runAs(businessType: BusinessType, serviceCharge = 0): Promise<void> {
  const { till, admin } = hotel;
  await till.ask('setup:switchMode', { businessType }, admin);
  useApp.setState({ settings: await till.ask('settings:set', { serviceCharge }, admin) });
}

async function payAll(): Promise<void> {
  expect(await prepareBill(() => true)).toBe(true);
  const { id: orderId, total: amount } = await saveTicket({ status: 'tendering' });
  const payment = { orderId, method: 'cash', amount };
  await closeCover((await hotel.till.ask('orders:tender', payment, hotel.cashier)).order);
  await leavePayment();
}

it.each<[BusinessType, number, OrderMode, BusinessType, number, number]>([
  ['restaurant', 12.5, 'dine_in', 'hotel', 0, 3.75],
  ['restaurant', 12.5, 'dine_in', 'retail', 0, 3.75],
  ['restaurant', 10, 'dine_in', 'restaurant', 12, 3],
  ['restaurant', 0, 'dine_in', 'restaurant', 10, 3],
  ['restaurant', 10, 'takeaway', 'hotel', 10, 0],
  ['hotel', 0, 'dine_in', 'restaurant', 10, 0],
  ['retail', 0, 'retail', 'restaurant', 10, 0],
])('keeps what a bill carries for service: %s %s %s, then %s %s', async (...row) => {
  const [trade, percent, mode, nextTrade, nextPercent, serviceCharge] = row;
  await runAs(trade, percent);
  cart().setMode(mode);
  cart().addProduct(soup);
  const parked = await saveTicket();
  await parkTicket();
  await runAs(nextTrade, nextPercent);
  await resumeParked(parked);
  const { register, modes } = profileFor(nextTrade);
  // Its register would turn any other mode into "Dine in".
  if (register === 'floor') expect(modes).toContain(cart().mode);
  cart().addProduct(wine);
  expect(await saveTicket()).toMatchObject({ id: parked.id, serviceCharge });
});

it('charges service for a parked take-away order once its guests sit down', async () => {
  await runAs('restaurant', 10);
  cart().setMode('takeaway');
  cart().addProduct(soup);
  const parked = await saveTicket();
  await parkTicket();
  await resumeParked(parked);
  cart().setMode('dine_in');
  expect(await saveTicket()).toMatchObject({ serviceCharge: 1 });
});

it('sells to the next customer without service after a room, and after another trade', async () => {
  const sell = async () => {
    cart().addProduct(soup);
    const { serviceCharge, mode } = await saveTicket();
    await parkTicket();
    return [mode, serviceCharge];
  };
  await runAs('hotel', 10);
  const { session, orderId } = await hotel.checkIn();
  await openBill({ sessionId: session.id });
  await parkTicket();
  expect(await sell()).toEqual(['retail', 0]);
  // A room without a bill, whose cover is closed while it is on the register.
  const payment = { orderId: orderId ?? '', method: 'cash', amount: 100 };
  await hotel.till.ask('orders:tender', payment, hotel.cashier);
  await openBill({ sessionId: session.id });
  expect(cart()).toMatchObject({ orderId: null, mode: 'dine_in' });
  cart().setTable(null, null, 1);
  expect(await sell()).toEqual(['retail', 0]);

  await runAs('restaurant', 10);
  cart().setMode('dine_in');
  expect(await sell()).toEqual(['dine_in', 1]);
  await runAs('retail', 10);
  expect(await sell()).toEqual(['retail', 0]);
});

it("keeps guests in their room who pay for soup at the restaurant's till", async () => {
  const { session, orderId } = await hotel.checkIn({ checkOutAt: Date.now() + 45 * HOUR_MS });
  const payment = { orderId: orderId ?? '', method: 'cash', amount: 200 };
  await hotel.till.ask('orders:tender', payment, hotel.cashier);
  await runAs('restaurant');
  await openBill({ sessionId: session.id });
  cart().addProduct(soup);
  await payAll();
  expect((await hotel.room())?.status).toBe('occupied');
  expect(useToasts.getState().toasts.at(-1)?.detail).toContain('check them out at the front desk');
});

it.each<[number, BusinessType, number | null, TableStatus]>([
  [100, 'restaurant', 20, 'needs_bussing'],
  [100, 'hotel', 20, 'needs_bussing'],
  // Then it can be a room itself.
  [0, 'restaurant', 20, 'occupied'],
  [100, 'hotel', 45, 'occupied'],
  [100, 'restaurant', null, 'occupied'],
])(
  'tells a table where reception checked guests in from a room: rooms at %d, paid at a %s till, %s hours',
  async (rate, trade, hours, status) => {
    const { till, manager, cashier } = hotel;
    await till.ask('tables:updateMany', { ids: ['101', '102'], patch: { rate } }, manager);
    const { id } = await till.ask('tables:save', { code: 'T1' }, manager);
    const checkOutAt = hours && Date.now() + hours * HOUR_MS;
    const { session } = await hotel.checkIn({ tableId: id, guestName: 'Omar', checkOutAt });
    await runAs('restaurant');
    await openBill({ sessionId: session.id });
    cart().addProduct(soup);
    await parkTicket();
    await runAs(trade);
    await openBill({ sessionId: session.id });
    await payAll();
    expect((await hotel.room(id))?.status).toBe(status);
    await runAs('hotel');
    expect(await till.ask('housekeeping:list', {}, cashier)).toEqual([]);
  },
);

it.each<BusinessType>(['restaurant', 'retail'])(
  'charges late guests who pay and leave at a %s till, and has their room cleaned',
  async (trade) => {
    const { session } = await hotel.checkIn({ checkOutAt: Date.now() + 20 * HOUR_MS });
    await openBill({ sessionId: session.id });
    const { id } = await saveTicket();
    await parkTicket();
    await runAs(trade);
    await openBill({ orderId: id }, 'resume');
    vi.setSystemTime(Date.now() + 25 * HOUR_MS);
    await payAll();
    const bill = await hotel.till.ask('orders:get', { id }, hotel.cashier);
    expect(bill).toMatchObject({ status: 'paid', total: 150 });
    await runAs('hotel');
    expect(await hotel.till.ask('housekeeping:list', {}, hotel.cashier)).toMatchObject([
      { table_id: '101', status: 'pending' },
    ]);
  },
);

it("puts a table's bill back among the parked tickets at a till without a floor", async () => {
  await runAs('restaurant');
  const seat = { tableId: '101', guests: 2 };
  const { id: sessionId } = await hotel.till.ask('tables:seat', seat, hotel.cashier);
  await openBill({ sessionId });
  cart().addProduct(soup);
  const parked = await saveTicket();
  await parkTicket();
  await runAs('retail');
  await resumeParked(parked);
  await leaveOrder();
  expect(await hotel.till.ask('orders:held', null, hotel.cashier)).toMatchObject([
    { id: parked.id },
  ]);
});
