// DOM events with which pages notify the shell.

declare global {
  interface WindowEventMap {
    'pelluvo:branch-renamed': CustomEvent<{ id: string; name: string }>;
    /** A bill was put on pay later, or one was collected. */
    'credit:changed': Event;
  }
}

export function emitCreditChanged(): void {
  window.dispatchEvent(new Event('credit:changed'));
}

export function emitBranchRenamed(id: string, name: string): void {
  window.dispatchEvent(new CustomEvent('pelluvo:branch-renamed', { detail: { id, name } }));
}
