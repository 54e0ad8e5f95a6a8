// How each kind of business makes a sale from its sample catalogue, with the sum worked out by hand.
import type { BusinessType } from '@shared/business';
import { scan } from './scanner';
import {
  button,
  dialogsClosed,
  field,
  goTo,
  inDialog,
  labelled,
  page,
  see,
  space,
  tile,
} from './window';

export interface Trade {
  /** Rings the sale up, and leaves its ticket on the register. */
  ringUp(): Promise<void>;
  /** What the receipt must list. */
  lines: string[];
  /** Before tax. */
  subtotal: number;
  /** Takes the money in the open payment dialog, if not as cash there and then. */
  pay?(total: number): Promise<void>;
  /** Stock on hand after the sale, by product name. */
  stock?: Record<string, number>;
}

const search = (text: string) => field('Search or scan a barcode…').fill(text);

async function add(name: string, qty?: string): Promise<void> {
  await search(name);
  await tile(name).first().click();
  const quantity = field(`Quantity of ${name}`);
  await quantity.waitFor();
  if (!qty) return;
  await quantity.fill(qty);
  await quantity.press('Enter');
}

async function addWithOptions(name: string, options: RegExp[]): Promise<void> {
  await search(name);
  await tile(new RegExp(`^${name}`)).click();
  for (const option of options) await inDialog(option).click();
  await inDialog(/^Add to order/).click();
  await dialogsClosed();
}

/** Opens a bill on a table, room or bay of the floor plan, for a party of this size. */
async function occupy(floor: string, code: string, action: string, party: string): Promise<void> {
  await goTo(floor);
  await space(code).getByRole('button', { name: action }).click();
  await inDialog(party).click();
  await inDialog(/and open the bill$/).click();
  await page.waitForURL(/#\/sell/);
  await dialogsClosed();
}

export const TRADES: Record<BusinessType, Trade> = {
  retail: {
    async ringUp() {
      for (const code of ['5449000000996', '5000169005644', '5449000000996']) {
        await scan(page, code);
      }
    },
    lines: ['Still Water 500ml', 'Free Range Eggs (12)'],
    subtotal: 2 * 1 + 4.2,
    stock: { 'Still Water 500ml': 238 },
  },

  pharmacy: {
    async ringUp() {
      await search('ibup');
      await tile('Ibuprofen')
        .getByText(/A.*1.*2/)
        .waitFor();
      await add('Ibuprofen 400mg (10 tabs)', '3');
    },
    lines: ['Ibuprofen 400mg (10 tabs)'],
    subtotal: 3 * 1.8,
    stock: { 'Ibuprofen 400mg (10 tabs)': 177 },
  },

  hardware: {
    async ringUp() {
      await scan(page, '5012345000033');
      await see('Claw Hammer 16oz');
      await add('Twin & Earth Cable 2.5mm', '12.5');
    },
    lines: ['Claw Hammer 16oz', 'Twin & Earth Cable 2.5mm'],
    subtotal: 14.5 + 12.5 * 2.4,
    async pay() {
      await inDialog(/^Pay later/).click();
      await page.getByRole('dialog').getByLabel('Customer name').fill('Silva Builders');
      await inDialog(/^Save bill/).click();
      await inDialog(/^Start the next sale/).click();
      await goTo('Pay later');
      await button('Collect').click();
      await inDialog(/^Collect /).click();
      await see("Silva Builders's bill is paid in full.");
    },
    stock: { 'Twin & Earth Cable 2.5mm': 287.5 },
  },

  printing: {
    ringUp: () => add('A4 print · black & white', '40'),
    lines: ['A4 print · black & white'],
    subtotal: 40 * 2,
    stock: { 'A4 paper (75 gsm)': 2460, 'Black ink': 199_980 },
  },

  jewellery: {
    async ringUp() {
      await button(/Today's gold, silver and diamond rates/).click();
      await labelled('22K').fill('7200');
      await inDialog('Save rates').click();
      await dialogsClosed();
      await scan(page, 'JW-1001');
    },
    lines: ['Plain gold band'],
    // 4.25 g with 8% wastage at the new rate, and 350 a gram for making.
    subtotal: 4.25 * 1.08 * 7200 + 4.25 * 350,
    stock: { 'Plain gold band': 0 },
  },

  restaurant: {
    async ringUp() {
      await occupy('Tables', 'B01', 'Seat guests', '2');
      await addWithOptions('Latte', [/^Oat Milk/]);
      await button('Send to kitchen').click();
      await see(/^Ticket .* sent\.$/);
      await goTo('Kitchen & service');
      for (const step of [/^Accept & start/, /ready/i, /^Collected/, /^Send bill/, /^Open bill/]) {
        await page.getByRole('main').getByRole('button', { name: step }).first().click();
      }
    },
    lines: ['Latte', 'Oat Milk'],
    subtotal: 3.8 + 0.8,
  },

  hotel: {
    async ringUp() {
      await occupy('Rooms', '101', 'Check guests in', '3');
      await add('Breakfast Buffet', '3');
      await goTo('Rooms');
      await space('101').getByRole('button').first().click();
      await button('Check out and settle the bill').click();
    },
    lines: ['Extra guest', 'Breakfast Buffet'],
    subtotal: 65 + 15 + 3 * 12,
  },

  studio: {
    async ringUp() {
      await occupy('Studios', 'ST01', 'Start a sitting', '2');
      await addWithOptions('Portrait Session', [/^Coloured paper/, /^2 people/]);
      await add('Print 8x10 Premium', '2');
    },
    lines: ['Portrait Session 30 min', 'Coloured paper', 'Print 8x10 Premium'],
    subtotal: 4500 + 500 + 1200 + 2 * 350,
    stock: { 'Print 8x10 Premium': 148 },
  },

  carwash: {
    async ringUp() {
      await occupy('Bays', 'W01', 'Check a vehicle in', '1');
      await addWithOptions('Premium Wash', [/^SUV/, /^Tyre shine/]);
      await button('Print job ticket').click();
      await see(/^Ticket .* sent\.$/);
    },
    lines: ['Premium Wash & Wax', 'SUV / Van'],
    subtotal: 3800 + 700 + 700,
  },

  clinic: {
    async ringUp() {
      await goTo('Staff');
      await button('Register staff member').click();
      await page.getByLabel('Full legal name').fill('Meera Rao');
      await inDialog(/^Doctor/).click();
      for (const digit of '51515151') await inDialog(digit).click();
      await inDialog('Create staff & authorise PIN').click();
      await see('Meera Rao can now sign in.');

      await goTo('Patients');
      await labelled('Patient name').fill('Lena Hart');
      // The server learns of the new doctor with the next staff sync.
      await page.getByRole('option', { name: 'Meera Rao' }).waitFor({ state: 'attached' });
      await labelled('Consultation fee').fill('250');
      await button('Register and give token').click();
      await see('Token for');

      await goTo('Doctor');
      await button(/Lena Hart/).waitFor();
      await button('Call next').click();
      await labelled('Medicine or procedure').fill('ORS');
      await button(/^ORS sachet/).click();
      await button('Add').click();
      await button('Close patient · send to reception').click();
      await see('Lena Hart sent to reception for billing.');

      await goTo('Patients');
      await button('Bill').click();
    },
    lines: ['Consultation', 'ORS sachet'],
    subtotal: 250 + 25,
    stock: { 'ORS sachet': 149 },
  },
};
