// The app store: the shop's settings, the signed-in user and the boot state.
import type { Settings, SettingsPatch } from '@shared/routes/settings';
import type { User } from '@shared/routes/staff';
import type { SyncStatus } from '@shared/routes/sync';
import { isSameJson } from '@shared/values';
import { create } from 'zustand';
import { api } from '../lib/api';
import { onSessionLost, setToken } from '../lib/client';
import { configureCurrency } from '../lib/format';
import { dismissDialogs } from './dialogs';
import { ownerSignedOut } from './owner-signed-out';
import { readSyncStatus } from './sync';
import { applyTheme } from './theme';
import { toast } from './toasts';

interface SignedInSession {
  user: User;
  token: string;
  startedAt: number;
  branchId?: string;
  branchName?: string;
}

export interface AppState {
  /** True once the first `boot` has finished; never reset. */
  booted: boolean;
  settings: Settings | null;
  /**
   * The open business, or null on a till that was never linked. What is kept by user needs it too: an
   * owner has the same user id in each of their businesses.
   */
  shopId: string | null;
  session: Omit<SignedInSession, 'user'> | null;
  /** The signed-in user. Null exactly when `session` is. */
  user: User | null;
  sync: SyncStatus | null;
  needsSetup: boolean;
  /** The owner must choose which business this till runs. */
  needsBusinessChoice: boolean;
  /** The branch chosen before signing in. */
  selectedBranchId: string | null;
  /** Whether the register's bill panel is open. */
  billPanel: boolean;
  /** Incremented every 15 seconds; see the `live` option of `useLoad`. */
  refreshTick: number;

  /** Loads the initial state. Pass `businessOpened` after the owner chose one, to close the chooser. */
  boot: (options?: { businessOpened?: boolean }) => Promise<void>;
  refreshSettings: () => Promise<Settings>;
  patchSettings: (patch: SettingsPatch) => Promise<void>;
  setTheme: (theme: Settings['theme']) => Promise<void>;
  /** Takes over a name, role or photo that another till gave the signed-in user. */
  refreshUser: () => Promise<void>;
  patchUser: (patch: Partial<User>) => void;
  setSession: (session: SignedInSession | null) => void;
  signOut: () => Promise<void>;
  setSync: (sync: SyncStatus | null) => void;
  setSelectedBranch: (branchId: string | null) => void;
  setBusinessChoice: (on: boolean) => void;
  bumpRefresh: () => void;
  setBillPanel: (open: boolean) => void;
}

const SIGNED_OUT = { session: null, user: null, billPanel: false };

function applySettings(settings: Settings): Settings {
  configureCurrency(settings.currency, settings.currencySymbol);
  applyTheme(settings);
  return settings;
}

/** Handles `?signin=1`: signs the current user out and returns true if the parameter was set. */
async function consumeSignInParameter(): Promise<boolean> {
  const address = new URL(window.location.href);
  if (address.searchParams.get('signin') !== '1') return false;
  await api.auth.logout();
  setToken(null);
  address.searchParams.delete('signin');
  window.history.replaceState(window.history.state, '', address);
  return true;
}

export const useApp = create<AppState>((set, get) => ({
  booted: false,
  settings: null,
  shopId: null,
  ...SIGNED_OUT,
  sync: null,
  needsSetup: false,
  needsBusinessChoice: false,
  selectedBranchId: null,
  refreshTick: 0,

  async boot({ businessOpened = false } = {}) {
    if (await consumeSignInParameter())
      set({ ...SIGNED_OUT, needsBusinessChoice: true, selectedBranchId: null });
    const [settings, link, sync, staff, user] = await Promise.all([
      api.settings.get(),
      api.account.link(),
      readSyncStatus(),
      api.auth.count().catch(() => 0),
      api.auth.me().catch(() => null),
    ]);
    const isSetUp = settings.onboarded === 1 && staff > 0;

    // Decided without the vendor server, so a slow connection can't delay opening the shop.
    const mustChoose = !get().booted && (!isSetUp || !link.hasKey || ownerSignedOut());
    const needsBusinessChoice = mustChoose || (get().needsBusinessChoice && !businessOpened);

    const session = user && (get().session ?? { token: '', startedAt: Date.now() });
    setToken(session?.token || null);
    applySettings(settings);
    set({
      settings,
      shopId: link.shopId,
      sync,
      session,
      user,
      needsBusinessChoice,
      needsSetup: !isSetUp,
      booted: true,
    });
  },

  async refreshSettings() {
    const settings = applySettings(await api.settings.get());
    // Storing an equal record would re-render every screen that reads the settings.
    if (!isSameJson(settings, get().settings)) set({ settings });
    return settings;
  },

  async patchSettings(patch) {
    set({ settings: applySettings(await api.settings.set(patch)) });
  },

  async setTheme(theme) {
    applyTheme({ reduceMotion: get().settings?.reduceMotion, theme });
    try {
      set({ settings: applySettings(await api.settings.theme(theme)) });
    } catch {
      // The request client has shown the error; restore the stored theme.
      applyTheme(get().settings);
    }
  },

  async refreshUser() {
    const user = await api.auth.me();
    // Somebody else may have signed in meanwhile.
    if (user?.id === get().user?.id && !isSameJson(user, get().user)) set({ user });
  },

  patchUser(patch) {
    set(({ user }) => ({ user: user && { ...user, ...patch } }));
  },

  setSession(signedIn) {
    setToken(signedIn?.token ?? null);
    if (!signedIn) return set(SIGNED_OUT);
    const { user, ...session } = signedIn;
    window.location.hash = user.role === 'chef' ? '#/kitchen' : '#/sell';
    set({ session, user, billPanel: false });
  },

  async signOut() {
    // Sent before the token is cleared. The screen doesn't wait for the response.
    const logout = api.auth.logout();
    setToken(null);
    dismissDialogs();
    set(SIGNED_OUT);
    // The request client shows any error; the window is signed out either way.
    await logout.catch(() => {});
  },

  setSync: (sync) => set({ sync }),
  setSelectedBranch: (selectedBranchId) => set({ selectedBranchId }),
  setBusinessChoice: (on) =>
    set(
      on ? { needsBusinessChoice: true, selectedBranchId: null } : { needsBusinessChoice: false },
    ),
  bumpRefresh: () => set(({ refreshTick }) => ({ refreshTick: refreshTick + 1 })),
  setBillPanel: (billPanel) => set({ billPanel }),
}));

/** Updates the store from the main process's pushes. Returns the unsubscribe function. */
export function subscribeToMainEvents(): () => void {
  const unsubscribes = [
    window.api.on('sync:changed', (status) => useApp.getState().setSync(status)),
    onSessionLost(() => {
      dismissDialogs();
      useApp.setState(SIGNED_OUT);
      toast.info('Your session has ended. Please sign in again.');
    }),
  ];
  return () => {
    for (const unsubscribe of unsubscribes) unsubscribe();
  };
}
