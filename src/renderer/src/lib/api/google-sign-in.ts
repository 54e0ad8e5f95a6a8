// The owner's Google sign-in. When the till runs in a browser it uses a pop-up.
import { quiet } from '../client';

/**
 * Starts a Google sign-in through the main process and polls for its outcome. In a browser it also
 * steers a pop-up kept in `googleWindow`, which is closed on failure, on cancel and once an
 * outcome is no longer pending.
 */
const GOOGLE_HOST = 'accounts.google.com';

let googleWindow: Window | null = null;

function closePopup(): void {
  googleWindow?.close();
  googleWindow = null;
}

/** Must be called synchronously from the click, or the browser blocks the pop-up. */
function openPopup(): Window {
  const opened = window.open('', '_blank', 'popup,width=520,height=720');
  if (!opened)
    throw new Error('Allow pop-ups for Pelluvo, then choose Continue with Google again.');
  // Cuts the pop-up's link back to this window before Google's page loads there.
  opened.opener = null;
  return opened;
}

function requireGoogleUrl(address: string): string {
  const url = URL.canParse(address) ? new URL(address) : null;
  // The host must match exactly; an address that doesn't parse is null here and fails as well.
  if (url?.protocol !== 'https:' || url.host !== GOOGLE_HOST) {
    throw new Error('The sign-in server returned an unexpected Google address.');
  }
  return url.href;
}

export async function googleStart(): Promise<{ expiresAt: number; redirected: false }> {
  const inBrowser = window.api.platform === 'web';
  if (inBrowser) {
    closePopup();
    // Opened blank before the first `await`, while the click still counts; the address follows
    // with the reply.
    googleWindow = openPopup();
  }
  try {
    const { url, expiresAt } = await quiet('account:googleStart', { openBrowser: !inBrowser });
    if (inBrowser) googleWindow?.location.replace(requireGoogleUrl(url));
    return { expiresAt, redirected: false };
  } catch (error) {
    closePopup();
    throw error;
  }
}

export async function googlePoll() {
  const outcome = await quiet('account:googlePoll');
  if (!outcome.pending) closePopup();
  return outcome;
}

export function googleCancel(): Promise<void> {
  closePopup();
  return quiet('account:googleCancel');
}
