// The controls in a real browser: keyboard routing, focus, touch and timers.
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { openFixtureBeforeEach } from '../../../../test/fixture-page';
import { placeOf, tapQuickly } from '../../../../test/quick-taps';

let page: Page;
openFixtureBeforeEach(new URL('./kit.fixture.tsx', import.meta.url), (opened) => {
  page = opened;
});

const log = () => page.evaluate(() => (window as unknown as { log: string[] }).log);
const openDialogs = () =>
  page.evaluate(() =>
    [...document.querySelectorAll('[role=dialog]')]
      .filter((dialog) => !dialog.closest('[inert]'))
      .map((dialog) => dialog.ariaLabel ?? dialog.querySelector('h2')?.textContent),
  );
/** Clicks without waiting for animations, which are paused. */
const press = (name: string) =>
  page.getByRole('button', { name, exact: true }).last().dispatchEvent('click');

it('closes only the top overlay on each Escape', async () => {
  await press('Open');
  await press('Go on');
  expect(await openDialogs()).toEqual(['First', 'Second']);
  await page.keyboard.press('Escape');
  expect(await openDialogs()).toEqual(['First']);
  await page.locator('[aria-haspopup=dialog]').dispatchEvent('click');
  expect(await openDialogs()).toEqual(['First', 'Choose a date']);
  await page.keyboard.press('Escape');
  expect(await openDialogs()).toEqual(['First']);
  await page.keyboard.press('Escape');
  expect(await openDialogs()).toEqual([]);
});

it('stays open after a slow double tap on what opened it, and closes on a tap beside it', async () => {
  await press('Open');
  const backdrop = page.locator('.bg-scrim');
  await backdrop.dispatchEvent('click');
  expect(await openDialogs()).toEqual(['First']);
  await page.clock.runFor(600);
  await backdrop.dispatchEvent('click');
  expect(await openDialogs()).toEqual([]);
});

it('sends typed digits to the topmost pad and submits a PIN once', async () => {
  await page.keyboard.type('12,5');
  await press('Open');
  await page.keyboard.type('99');
  await press('Go on');
  await page.keyboard.type('12345');
  await page.keyboard.press('Enter');
  await page.clock.runFor(1000);
  await page.keyboard.press('Enter');
  expect(await log()).toEqual(['PIN 1234']);
  expect(await page.getByTestId('amount').textContent()).toBe('12.5');

  await page.keyboard.press('Backspace');
  await page.keyboard.type('7');
  await page.clock.runFor(1000);
  expect(await log()).toEqual(['PIN 1234', 'PIN 1237']);
});

it('keeps figures on their side of an Arabic name, and copies it without hidden marks', async () => {
  const medicine = page.getByTestId('medicine');
  const look = () =>
    medicine.evaluate(({ firstChild: text }) => {
      const range = document.createRange();
      const left = (part: string) => {
        const at = text?.nodeValue?.indexOf(part) ?? -1;
        range.setStart(text as Node, at);
        range.setEnd(text as Node, at + part.length);
        return range.getBoundingClientRect().left;
      };
      const clipboardData = new DataTransfer();
      const parts = ['محمد', '20', '100', '1234', 'الأمين', '·', '5', 'mg', '3 a'].map(left);
      range.selectNodeContents(text as Node);
      getSelection()?.removeAllRanges();
      getSelection()?.addRange(range);
      document.dispatchEvent(new ClipboardEvent('copy', { clipboardData }));
      return {
        isInOrder: parts.every((part, index) => index === 0 || part > Number(parts[index - 1])),
        copied: clipboardData.getData('text/plain'),
      };
    });
  expect(await look()).toEqual({
    isInOrder: true,
    copied: 'محمد 20 100 1234 الأمين · 500 mg, 3 a day',
  });
  await page.keyboard.type('5');
  expect(await look()).toEqual({
    isInOrder: true,
    copied: 'محمد 20 100 1234 الأمين · 5 mg, 3 a day',
  });
});

it('reads a price in any notation, typed or pasted', async () => {
  const field = page.getByLabel('Price');
  for (const [text, price] of [
    ['1.250,00', 1250],
    ['1.250.000,5', 1250000.5],
    ['1,250.00', 1250],
    ['1,250.125', 1250.125],
    ['12,50,000', 1250000],
    ['1,250', 1250],
    ['0,125', 0.125],
    ['12,50', 12.5],
    ['1.25', 1.25],
  ] as const) {
    await field.pressSequentially(text);
    expect(Number(await field.inputValue()), `${text} typed`).toBe(price);
    await field.fill('');
    await page.keyboard.insertText(text);
    expect(Number(await field.inputValue()), `${text} pasted`).toBe(price);
    await field.fill('');
  }
});

it('carries digits typed just before a PIN is submitted over to the next entry', async () => {
  await press('Open');
  await press('Go on');
  for (const digit of '515152') await press(digit);
  await page.clock.runFor(100);
  for (const digit of '34') await press(digit);
  await page.clock.runFor(100);
  expect(await log()).toEqual(['PIN 5151', 'PIN 5234']);
});

it('keeps every digit when touches overlap', async () => {
  await page.clock.runFor(1000);
  const cdp = await page.context().newCDPSession(page);
  await cdp.send('Emulation.setTouchEmulationEnabled', { enabled: true, maxTouchPoints: 2 });
  const fingerOn = async (key: string, id: number) => {
    const box = await page.getByRole('button', { name: key, exact: true }).boundingBox();
    if (!box) throw new Error(`There is no key ${key}.`);
    return { id, x: box.x + box.width / 2, y: box.y + box.height / 2 };
  };
  const [one, two, three] = [
    await fingerOn('1', 0),
    await fingerOn('2', 1),
    await fingerOn('3', 2),
  ];
  const touch = (type: 'touchStart' | 'touchEnd', ...touchPoints: (typeof one)[]) =>
    cdp.send('Input.dispatchTouchEvent', { type, touchPoints });
  await touch('touchStart', one);
  await touch('touchEnd');
  await touch('touchStart', one);
  await touch('touchStart', one, two);
  await touch('touchEnd', one);
  await touch('touchStart', two, three);
  // The digits keep the order of the touches, whichever finger lifts first.
  await touch('touchEnd', three);
  await touch('touchEnd');
  await expect.poll(() => page.getByTestId('amount').textContent()).toBe('1123');
});

it.each(['mouse', 'finger'] as const)(
  'counts the quick taps of a %s only for what was there when they set out',
  async (hand) => {
    await page.clock.resume();
    const tap = async (name: string, times: number) => {
      const place = await placeOf(page.getByText(name, { exact: true }).first());
      await tapQuickly(page, place, times, hand);
    };
    await tap('Share', 2);
    await tap('Weigh Milk', 2);
    await tap('Sell', 3);
    const first = ['share true', 'share false', 'weigh Milk', 'weigh Milk', 'sell Tea'];
    await expect.poll(log).toEqual(first);
    // Playwright waits until the next button takes taps, as a person does.
    await page.getByRole('button', { name: 'Sell' }).first().click();
    expect(await log()).toEqual([...first, 'sell Milk']);
  },
);

it.each([
  ['a double tap, from what turns up at once', 'Sell', 0, 300],
  ['any tap soon after it, from what turns up late', 'Weigh Tea', 250, 500],
])('holds back %s', async (_, name, changesAfterMs, heldBackMs) => {
  // Recorded, because a busy machine may look only once the cover has gone.
  await page.evaluate(() => {
    const { animate } = Element.prototype;
    Element.prototype.animate = function (frames, ms) {
      if (frames && 'visibility' in frames) (window as unknown as { log: unknown[] }).log.push(ms);
      return animate.call(this, frames, ms);
    };
  });
  const { x, y } = await placeOf(page.getByRole('button', { name }).first());
  await page.mouse.click(x, y);
  await page.clock.runFor(changesAfterMs);
  await page.evaluate(() => (window as unknown as { restock: () => void }).restock());
  await page.clock.runFor(50);
  const coverMs = Number((await log())[1]);
  expect(coverMs).toBeGreaterThan(heldBackMs - 100);
  expect(coverMs).toBeLessThanOrEqual(heldBackMs);
});

it('takes no tap on a list item that somebody else has just moved', async () => {
  const { x, y } = await placeOf(page.getByText('Weigh Milk'));
  const hit = await page.evaluate(
    async ([x, y]) => {
      (window as unknown as { restock: () => void }).restock();
      await null;
      return document.elementFromPoint(x, y)?.closest('button')?.textContent;
    },
    [x, y] as const,
  );
  expect(hit).toBeUndefined();
  await page.getByText('Weigh Tea').click();
  expect(await log()).toEqual(['weigh Tea']);
});

it('answers or reopens a dialog only with a new press of Enter', async () => {
  await page.keyboard.press('Tab');
  const enter = async (...waits: number[]) => {
    const seen = [];
    for (const wait of waits) {
      await page.clock.runFor(wait);
      await page.keyboard.press('Enter');
      seen.push((await openDialogs()).length);
    }
    return seen;
  };
  expect(await enter(0, 100, 300, 200)).toEqual([1, 1, 1, 2]);
  await page.keyboard.press('Escape');
  await page.keyboard.press('Escape');
  await page.clock.runFor(1000);
  await page.keyboard.down('Enter');
  await page.clock.runFor(1000);
  await page.keyboard.down('Enter');
  expect(await openDialogs()).toEqual(['First']);
});

it('presses the key of the pad that was reached by Tab, instead of submitting', async () => {
  await press('Open');
  await press('Go on');
  await page.keyboard.type('12');
  await page.getByRole('button', { name: 'Clear' }).last().focus();
  await page.keyboard.press('Tab');
  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  await page.keyboard.type('345');
  await page.clock.runFor(1000);
  expect(await log()).toEqual(['PIN 1345']);
});

it('submits with Enter after a tap on the pad, though Tab was pressed before', async () => {
  await press('Open');
  await press('Go on');
  await page.keyboard.press('Tab');
  for (const name of '123') await page.getByRole('button', { name }).last().click({ force: true });
  await page.keyboard.press('Enter');
  expect(await log()).toEqual(['PIN 123']);
});

it('unmounts a closed dialog after its timeout, unless it was reopened', async () => {
  const dialogs = page.locator('[role=dialog]');
  await press('Open');
  await page.keyboard.press('Escape');
  await page.clock.runFor(300);
  await press('Open');
  await page.clock.runFor(300);
  expect(await dialogs.count()).toBe(1);
  await page.keyboard.press('Escape');
  await page.clock.runFor(440);
  expect(await dialogs.count()).toBe(1);
  await page.clock.runFor(20);
  expect(await dialogs.count()).toBe(0);
});

it('keeps Tab inside a dialog and restores the focus on close', async () => {
  const focused = () =>
    page.evaluate(() => document.activeElement?.ariaLabel ?? document.activeElement?.textContent);
  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  const seen = [];
  for (const key of ['Tab', 'Shift+Tab', 'Tab']) {
    await page.keyboard.press(key);
    seen.push(await focused());
  }
  expect(seen).toEqual(['Close', 'Go on', 'Close']);
  await page.keyboard.press('Escape');
  expect(await focused()).toBe('Open');
});

it('copies text when the Clipboard API is denied', async () => {
  const copied = await page.evaluate(async () => {
    const texts: string[] = [];
    document.addEventListener('copy', () => texts.push(String(document.getSelection())));
    navigator.clipboard.writeText = () => Promise.reject(new Error('refused'));
    document.querySelector('button')?.focus();
    const { copyText } = window as unknown as { copyText: (text: string) => Promise<boolean> };
    return [await copyText('two\nlines'), texts, document.activeElement?.textContent];
  });
  expect(copied).toEqual([true, ['two\nlines'], 'Open']);
});

it('checks the type and size of a dropped picture before saving it', async () => {
  const drop = (size: number, type: string) =>
    page.evaluate(
      ([size, type]) => {
        const dataTransfer = new DataTransfer();
        dataTransfer.items.add(new File([new Uint8Array(size)], `${size}`, { type }));
        const frame = document.querySelector('[aria-label="Add photo"]');
        frame?.dispatchEvent(new DragEvent('drop', { dataTransfer, bubbles: true }));
      },
      [size, type] as const,
    );
  const limit = 10 * 1024 * 1024;
  const cases: [number, string, string[]][] = [
    [5, 'text/plain', ['warn | That file is not an image.']],
    [
      limit + 1,
      'image/png',
      ['warn | That picture is larger than 10 MB. | Choose a smaller picture.'],
    ],
    [204_800, 'image/png', ['save 204800']],
    [
      204_801,
      'image/png',
      [
        'save 204801',
        'info | Picture compressed. | It was 201 KB, so Pelluvo saved a smaller copy (200 KB or less).',
      ],
    ],
  ];
  const expected: string[] = [];
  for (const [size, type, lines] of cases) {
    await drop(size, type);
    expected.push(...lines);
    await expect.poll(log).toEqual(expected);
  }
});
