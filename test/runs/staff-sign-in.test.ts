// Branch choice and staff sign-in, through the real window.
import { afterAll, beforeAll, expect, it } from 'vitest';
import { holdRequests, interceptRequests } from '../intercept';
import { closeShopWindow, openShopWindow, till, token } from '../shop-window';
import { page } from '../window';

const TEAM = [
  { name: 'Marco Rossi', role: 'chef', pin: '100199' },
  {
    name: 'Noor Rahman',
    role: 'manager',
    pin: '1002',
    email: 'noor@shop.test',
    password: 'a good one',
  },
  { name: 'Sam Silva', role: 'cashier', pin: '1003' },
  { name: 'Ella Brown', role: 'cashier', pin: '1004' },
  { name: 'Li Wei', role: 'waitress', pin: '1005' },
] as const;

let harbour: string;

beforeAll(async () => {
  interceptRequests();
  await openShopWindow('Olive Corner', 'restaurant');
  for (const person of TEAM) await till.ask('staff:create', person, token);
  harbour = (await till.ask('branches:create', { name: 'Harbour Road' }, token)).id;
  const branchCashier = {
    name: 'Priya Nair',
    role: 'cashier',
    pin: '2001',
    branch: harbour,
  } as const;
  await till.ask('staff:create', branchCashier, token);
  await page.reload();
});

afterAll(closeShopWindow);

const lock = async () => {
  await page
    .getByRole('banner')
    .getByRole('button', { name: /Rossi|Rahman/ })
    .click();
  await page.getByText('Lock terminal').click();
};

it('lists only the branch’s staff, and sends a chef with a long PIN to the kitchen', async () => {
  await page.getByRole('button', { name: 'Open this branch: Harbour Road' }).click();
  await page.getByRole('button', { name: 'Priya Nair' }).waitFor();
  expect(await page.getByRole('listitem').count()).toBe(2);
  const pier = await till.ask('branches:create', { name: 'Pier' }, token);
  await till.ask(
    'staff:create',
    { name: 'Tom', role: 'cashier', pin: '2002', branch: harbour },
    token,
  );
  await page.getByRole('button', { name: 'Tom' }).waitFor();
  await page.getByRole('button', { name: 'Change branch' }).click();
  await page.getByRole('button', { name: 'Open this branch: Pier' }).waitFor();
  await till.ask('branches:delete', { id: pier.id }, token);
  await page.getByRole('button', { name: 'Open this branch: Main Branch' }).click();

  await page.getByPlaceholder('Search by name or role…').fill(' CHEF ');
  await expect.poll(() => page.getByRole('listitem').count()).toBe(1);
  await page.getByRole('button', { name: 'Marco Rossi' }).click();
  await page.keyboard.type('1003');
  await page.getByText('Incorrect PIN.').waitFor();
  // The pad doesn't know yet that his PIN is longer than four digits.
  await page.keyboard.type('100199');
  await page.keyboard.press('Enter');
  await page.getByText('Welcome back, Marco.').waitFor();
  await page.waitForURL(/#\/kitchen$/);
});

it('remembers the branch after locking, and signs in by e-mail and password', async () => {
  await lock();
  await page.getByRole('button', { name: 'Noor Rahman' }).click();
  await page.getByRole('button', { name: 'Use email and password' }).click();
  const [email, password] = [page.getByPlaceholder('Email'), page.getByPlaceholder('Password')];
  await email.fill('noor@shop.test');
  await password.fill('a bad one');
  await page.keyboard.press('Enter');
  await page.getByText('Email or password is incorrect.').waitFor();
  expect([await email.inputValue(), await password.inputValue()]).toEqual(['noor@shop.test', '']);
  await password.fill('a good one');
  const release = holdRequests();
  await page.keyboard.press('Enter');
  // The session would open under the hands of whoever comes next.
  for (const name of ['Continue as Noor Rahman', 'Change branch', 'Choose another business'])
    await page.getByRole('button', { name, disabled: true }).waitFor();
  release();
  await page.getByText('Welcome back, Noor.').waitFor();
  await page.waitForURL(/#\/sell$/);
});

it('follows a role that another till has changed, without a new sign-in', async () => {
  await page.clock.install();
  await lock();
  await page.getByRole('button', { name: 'Noor Rahman' }).click();
  await page.keyboard.type('1002');
  await page.getByRole('link', { name: 'Dashboard' }).waitFor();
  const noor = (await till.ask('staff:list', null, token)).find(
    ({ name }) => name === 'Noor Rahman',
  );
  for (const [role, state] of [
    ['cashier', 'detached'],
    ['manager', 'visible'],
  ] as const) {
    await till.ask('staff:update', { id: noor?.id ?? '', patch: { role } }, token);
    await page.clock.fastForward(15_000);
    await page.getByRole('link', { name: 'Dashboard' }).waitFor({ state });
  }
});

it('keeps the till open when the question before the owner’s sign-out is cancelled', async () => {
  const tap = (name: string) => page.getByRole('button', { name }).click();
  const question = page.getByText('Sign the owner out of this till?');
  await lock();
  await tap('Owner sign-in with Google or email');
  await question.waitFor();
  await tap('Cancel');
  await question.waitFor({ state: 'detached' });
  await tap('Change branch');
  await tap('Sign out');
  await question.waitFor();
  await tap('Cancel');

  await tap('Open this branch: Main Branch');
  await page.getByText('Who is on shift?').waitFor();
  expect(await till.ask('account:status')).toMatchObject({ signedIn: true });
});

it('fits the PIN form into a low window with a long shop name and several branches', async () => {
  const storeName = 'The Olive Corner Family Restaurant and Bakery of Harbour Road';
  await till.ask('settings:set', { storeName }, token);
  await page.setViewportSize({ width: 1100, height: 700 });
  await page.reload();
  await page.getByRole('button', { name: 'Open this branch: Main Branch' }).click();
  await page.getByRole('button', { name: 'Sam Silva' }).click();
  await page.getByText(`Welcome to ${storeName}`).waitFor();
  const column = page.locator('main > div:has(h1)');
  await expect.poll(() => column.evaluate((box) => box.scrollHeight - box.clientHeight)).toBe(0);
  await page.getByRole('button', { name: 'Continue as Sam Silva' }).click();
});

it('keeps every control on a phone’s screen, with a touch area of its own', async () => {
  // Returns the buttons that are cut off, or whose top or bottom edge hits another element.
  const obstructedButtons = () =>
    page
      .getByRole('main')
      .getByRole('button', { disabled: false })
      .evaluateAll((buttons) =>
        buttons.flatMap((button) => {
          const { left, right, top, bottom } = button.getBoundingClientRect();
          const hits = [top + 2, bottom - 2].map((y) =>
            button.ownerDocument.elementFromPoint((left + right) / 2, y),
          );
          const isClear = right <= 390 && hits.every((hit) => button.contains(hit));
          return isClear ? [] : [button.textContent];
        }),
      );
  await page.setViewportSize({ width: 390, height: 844 });
  for (const [tapped, shown] of [
    ['Sam Silva', 'Unlock terminal'],
    ['Change branch', 'Sign out'],
  ]) {
    await page.getByRole('button', { name: tapped }).click();
    await page.getByRole('button', { name: shown }).waitFor();
    await expect.poll(obstructedButtons).toEqual([]);
  }
});
