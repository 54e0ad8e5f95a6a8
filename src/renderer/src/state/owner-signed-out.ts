// Remembers, across restarts, that the owner signed out of the online account on this till.

const KEY = 'pelluvo.accountSignedOut';

export function ownerSignedOut(): boolean {
  try {
    return localStorage.getItem(KEY) === '1';
  } catch {
    return false;
  }
}

export function setOwnerSignedOut(on: boolean): void {
  try {
    if (on) localStorage.setItem(KEY, '1');
    else localStorage.removeItem(KEY);
  } catch {
    // Without local storage the flag is lost, which only affects the screen shown at start-up.
  }
}
