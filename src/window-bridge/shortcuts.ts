// Disables the browser's own shortcuts (developer tools, close, save, reload, zoom) and page menu.

/**
 * Injected as source text, so it can't refer to anything outside its own body. It only cancels the
 * browser's default action: the page's own listeners still receive every key.
 */
export function blockBrowserShortcuts(): void {
  const CARET_KEYS = ['arrowleft', 'arrowright', 'arrowup', 'arrowdown', 'home', 'end'];
  const EDITING_KEYS = [...CARET_KEYS, ...'acvxyz', 'backspace', 'delete', 'insert'];
  // With Shift, C opens the inspector, A the tab search, and Delete clears the browser's data.
  const SHIFTED_EDITING_KEYS = [...CARET_KEYS, 'v', 'z'];

  function isEditingShortcut({ key, code, ctrlKey, altKey, shiftKey }: KeyboardEvent): boolean {
    // Windows treats Ctrl+Alt as AltGr, which types characters such as @ and €.
    if (altKey) return ctrlKey && (key.length === 1 || key === 'Dead');
    // On a Cyrillic, Arabic or Indian layout, shortcuts go by the key's position.
    const name = /^[ -~]+$/.test(key) ? key : code.replace('Key', '');
    return (shiftKey ? SHIFTED_EDITING_KEYS : EDITING_KEYS).includes(name.toLowerCase());
  }

  function isBrowserShortcut(event: KeyboardEvent): boolean {
    const { key, altKey } = event;
    if (event.ctrlKey || event.metaKey) return !isEditingShortcut(event);
    // Full screen and Alt+F4 stay: they belong to the window rather than the browser.
    if (/^F\d+$/.test(key)) return key !== 'F11' && !(altKey && key === 'F4');
    // Shift+Esc opens the task manager, Alt+Home and the Browser* keys leave or reload the page.
    if (key === 'Escape') return event.shiftKey;
    return (altKey && key === 'Home') || /^Browser/.test(key);
  }

  // Registered first and for the capture phase, so no listener of the page can bypass them.
  const cancel = <Type extends keyof WindowEventMap>(
    type: Type,
    shouldCancel: (event: WindowEventMap[Type]) => boolean,
  ) =>
    addEventListener(type, (event) => shouldCancel(event) && event.preventDefault(), {
      capture: true,
      passive: false,
    });

  cancel('keydown', isBrowserShortcut);
  cancel('wheel', (event) => event.ctrlKey || event.metaKey);
  // The page menu offers Reload and opens on a long press. Text fields keep their menu, for pasting.
  cancel(
    'contextmenu',
    ({ target }) => !(target instanceof Element && target.matches('input, textarea')),
  );
}
