// The till as a shop sees it: a visible window, an ordinary user, real key presses and clicks.
import { statSync } from 'node:fs';
import type { CDPSession } from 'playwright-core';
import { afterAll, beforeAll, describe, expect, it, vi } from 'vitest';
import { startVisibleTill, type VisibleTill } from '../visible-till';

/**
 * Real windows and key presses take longer than the one second that Vitest's polls allow by
 * default.
 */
const WAIT = { timeout: 15_000 };

describe.runIf(process.platform === 'linux')('the visible window', () => {
  let till: VisibleTill;
  let browser: CDPSession;
  /** Every target that appeared after start-up, and whether it still exists. */
  const opened = new Map<string, { url: string; isOpen: boolean }>();

  // Looked up anew on each call, because the crash test replaces `till.page`.
  const field = () => till.page.getByRole('textbox').first();
  const expectText = (text: string) => expect.poll(() => field().inputValue(), WAIT).toBe(text);
  // Prints one line per visible window that has a name, so a result of just "Pelluvo" also means
  // that no second named window is open.
  const windowTitles = () =>
    till.xdotool('search', '--onlyvisible', '--name', '.', 'getwindowname', '%@').trim();

  beforeAll(async () => {
    till = await startVisibleTill();
    // Waits for the field to be still and enabled.
    await field().click({ trial: true });
    // Turns the field's place in the page into a place on the screen, adding the height of any bar
    // above the page. With the window at 0, 0, no bar and the field at 20, 100, the click lands on
    // 80, 110.
    const [x, y] = await field().evaluate((input) => {
      const { left, top } = input.getBoundingClientRect();
      return [screenX + left + 60, screenY + outerHeight - innerHeight + top + 10].map(Math.round);
    });
    till.xdotool('mousemove', `${x}`, `${y}`, 'click', '1');

    browser = await till.browser.newBrowserCDPSession();
    await browser.send('Target.setDiscoverTargets', { discover: true });
    // Added after discovery is on, because the browser first reports the targets that exist
    // already. A closed target stays in the map, so one that opened only briefly is still noticed.
    browser.on('Target.targetCreated', ({ targetInfo: { targetId, url } }) =>
      opened.set(targetId, { url, isOpen: true }),
    );
    browser.on('Target.targetDestroyed', ({ targetId }) => {
      const target = opened.get(targetId);
      if (target) target.isOpen = false;
    });
  });

  afterAll(() => till?.stop());

  it('shows the page without a warning bar, and keeps its data private', async () => {
    expect(await till.page.evaluate('outerHeight - innerHeight')).toBe(0);
    expect(windowTitles()).toBe('Pelluvo');
    const { mode, uid } = statSync(till.userData);
    expect(uid).not.toBe(0);
    // The mask drops the file type's bits; 0o700 lets nobody but the owner in.
    expect(mode & 0o777).toBe(0o700);
  });

  it('ignores the browser’s shortcuts, and loses no key typed after them', async () => {
    const shortcuts = [
      ...['F12', 'ctrl+shift+j', 'ctrl+shift+i', 'ctrl+shift+c', 'shift+Escape'],
      ...['ctrl+w', 'ctrl+shift+w', 'ctrl+s', 'ctrl+p', 'ctrl+j', 'ctrl+n', 'ctrl+t', 'ctrl+u'],
      ...[
        'F1',
        'F3',
        'F5',
        'F7',
        'ctrl+r',
        'ctrl+plus',
        'alt+Home',
        'alt+Left',
        'ctrl+shift+Delete',
      ],
    ];
    // An x follows each shortcut at once. A lost key, a moved focus or a reload would leave fewer
    // than 22.
    for (const shortcut of shortcuts) till.xdotool('key', shortcut, 'x');
    // Button 4 is the wheel turned up, which with Ctrl would zoom the page; a pixel ratio of 1
    // below shows that it didn't.
    till.xdotool('keydown', 'ctrl', 'click', '--repeat', '3', '4', 'keyup', 'ctrl', 'key', 'y');
    await expectText(`${'x'.repeat(shortcuts.length)}y`);
    expect(await till.page.evaluate('devicePixelRatio')).toBe(1);
    expect([...opened.values()]).toEqual([]);
    expect(windowTitles()).toBe('Pelluvo');
  });

  it('keeps the editing shortcuts', async () => {
    // Typing "ab" over the old text, cutting it and pasting it twice gives "abab".
    till.xdotool('key', 'ctrl+a', 'a', 'b', 'ctrl+a', 'ctrl+x', 'ctrl+v', 'ctrl+v');
    await expectText('abab');
  });

  it('closes the developer tools that "Inspect" opens', async () => {
    // "Inspect" is the menu's last entry. The menu is a window of its own, without a name.
    const countWindows = () =>
      till.xdotool('search', '--onlyvisible', '--name', '').split('\n').length;
    const before = countWindows();
    // The pointer still rests on the field from the click in the set-up.
    till.xdotool('click', '3');
    await expect.poll(countWindows, WAIT).toBeGreaterThan(before);
    till.xdotool('key', 'End', 'Return');
    await expect
      .poll(() => [...opened.values()], WAIT)
      .toEqual([{ url: expect.stringMatching(/^devtools:/), isOpen: false }]);
    await expect.poll(windowTitles, WAIT).toBe('Pelluvo');
    till.xdotool('key', 'ctrl+a', 'z');
    await expectText('z');
  });

  it('takes keys again after the page has crashed', async () => {
    const { processInfo } = await browser.send('SystemInfo.getProcessInfo');
    // Only the page's processes are killed. The browser and the session to it live on, and the
    // last test uses them.
    for (const { type, id } of processInfo) if (type === 'renderer') process.kill(id, 'SIGKILL');
    await vi.waitFor(async () => {
      // Playwright never recovers from a crash, so the reloaded page needs a new connection.
      till.page = (await till.attach()).page;
      await expectText('');
    }, WAIT);
    await field().evaluate((input) => input.focus());
    till.xdotool('type', 'back');
    await expectText('back');
  });

  // Has to stay last, since it ends the browser that the other tests share.
  it('reports a killed browser and exits with an error', async () => {
    const { processInfo } = await browser.send('SystemInfo.getProcessInfo');
    for (const { type, id } of processInfo) if (type === 'browser') process.kill(id);
    expect(await till.exited).toEqual({
      code: 1,
      stderr: expect.stringContaining('closed unexpectedly'),
    });
  });
});
