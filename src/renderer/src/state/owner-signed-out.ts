// Remembers on this till that the owner left the online account, also over a restart.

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
    // A window without storage forgets; the owner then only chooses once more.
  }
}
