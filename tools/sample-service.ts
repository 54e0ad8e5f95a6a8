// A restaurant in mid-service, for the pictures of the floor and the kitchen.
import type { KitchenTicketState } from '@shared/routes/kitchen';
import { sql } from '../src/main/database/sql';
import type { TestTill } from '../test/till';

interface Party {
  /** The table's position on the floor. */
  table: number;
  minutesSeated: number;
  dishes: Record<string, number>;
  steps: KitchenTicketState[];
  note?: string;
}

const PARTIES: Party[] = [
  {
    table: 3,
    minutesSeated: 52,
    dishes: { 'Hummus Plate': 2, 'Quinoa Salad': 1, 'Earl Grey': 2 },
    steps: ['preparing', 'ready', 'served', 'bill_requested'],
  },
  {
    table: 0,
    minutesSeated: 24,
    dishes: { 'Acai Bowl': 1, Cappuccino: 2 },
    steps: ['preparing', 'ready'],
  },
  {
    table: 2,
    minutesSeated: 15,
    dishes: { 'Avocado Toast': 2, 'Sweet Potato Fries': 1, Latte: 2 },
    steps: ['preparing'],
    note: 'One nut allergy',
  },
  { table: 6, minutesSeated: 9, dishes: { 'Quinoa Salad': 2, Mocha: 1 }, steps: ['preparing'] },
  {
    table: 7,
    minutesSeated: 4,
    dishes: { 'Avocado Toast': 1, 'Hummus Plate': 1, Americano: 3 },
    steps: [],
    note: 'Birthday: bring a candle',
  },
  { table: 9, minutesSeated: 2, dishes: { 'Acai Bowl': 1, Latte: 1 }, steps: [] },
];

export async function seatSampleParties(till: TestTill, token: string): Promise<void> {
  const tables = await till.ask('tables:list', null, token);
  const dish = sql<{ productId: string; name: string; unitPrice: number }>(
    'SELECT id AS productId, name, price AS unitPrice FROM products WHERE name = ?',
  );

  for (const { table, minutesSeated, dishes, steps, note } of PARTIES) {
    const { id: tableId = '', seats: guests = 1 } = tables[table] ?? {};
    const cover = await till.ask('tables:seat', { tableId, guests }, token);
    const openedAt = Date.now() - minutesSeated * 60_000;
    sql('UPDATE table_sessions SET opened_at = ? WHERE id = ?').run(openedAt, cover.id);
    const lines = Object.entries(dishes).map(([name, qty]) => {
      const product = dish.get(name);
      if (!product) throw new Error(`The sample menu has no "${name}".`);
      return { ...product, qty };
    });
    const { id: orderId } = await till.ask(
      'orders:save',
      { businessType: 'restaurant', mode: 'dine_in', tableSessionId: cover.id, lines, note },
      token,
    );
    await till.ask('kitchen:send', { orderId }, token);
    for (const state of steps) await till.ask('kitchen:state', { orderId, state }, token);
  }
  await till.ask('tables:book', { tableId: tables[1]?.id ?? '', name: 'Okafor family' }, token);
}
