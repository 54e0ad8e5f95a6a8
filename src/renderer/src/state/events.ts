// News between pages and the shell, sent as events of the window.

declare global {
  interface WindowEventMap {
    'pelluvo:branch-renamed': CustomEvent<{ id: string; name: string }>;
    /** A bill was put on pay later, or one was collected. */
    'credit:changed': Event;
  }
}

export function tellCreditChanged(): void {
  window.dispatchEvent(new Event('credit:changed'));
}

export function tellBranchRenamed(id: string, name: string): void {
  window.dispatchEvent(new CustomEvent('pelluvo:branch-renamed', { detail: { id, name } }));
}
