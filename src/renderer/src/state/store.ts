// What every screen of the window shares: the shop's settings, who is signed in, how far the start is.

import type { Settings, SettingsPatch } from '@shared/routes/settings';
import type { User } from '@shared/routes/staff';
import type { SyncStatus } from '@shared/routes/sync';
import { create } from 'zustand';
import { api } from '../lib/api';
import { onSessionLost, setToken } from '../lib/client';
import { configureCurrency } from '../lib/format';
import { dismissDialogs } from './dialogs';
import { ownerSignedOut } from './owner-signed-out';
import { readSyncStatus } from './sync';
import { applyTheme } from './theme';
import { toast } from './toasts';

export interface SignedInSession {
  user: User;
  token: string;
  startedAt: number;
  branchId?: string;
  branchName?: string;
}

export interface AppState {
  /** The first start has ended; it never becomes false again. */
  booted: boolean;
  settings: Settings | null;
  session: Omit<SignedInSession, 'user'> | null;
  /** The signed-in user. Null exactly when `session` is. */
  user: User | null;
  sync: SyncStatus | null;
  needsSetup: boolean;
  /** The owner has to say which business this till runs. */
  needsBusinessChoice: boolean;
  /** The branch chosen before signing in. */
  selectedBranchId: string | null;
  /** The register's bill panel. */
  billPanel: boolean;
  /** Rises every 15 seconds: live lists load again. */
  refreshTick: number;

  /** Starts the window. `businessOpened`: the owner has just made the choice, so it ends with this start. */
  boot: (options?: { businessOpened?: boolean }) => Promise<void>;
  refreshSettings: () => Promise<Settings>;
  patchSettings: (patch: SettingsPatch) => Promise<void>;
  setTheme: (theme: Settings['theme']) => Promise<void>;
  patchUser: (patch: Partial<User>) => void;
  setSession: (session: SignedInSession | null) => void;
  signOut: () => Promise<void>;
  setSync: (sync: SyncStatus | null) => void;
  setSelectedBranch: (branchId: string | null) => void;
  setBusinessChoice: (on: boolean) => void;
  bumpRefresh: () => void;
  setBillPanel: (open: boolean) => void;
}

const NOBODY = { session: null, user: null, billPanel: false };

function applySettings(settings: Settings): Settings {
  configureCurrency(settings.currency, settings.currencySymbol);
  applyTheme(settings);
  return settings;
}

/** The address may ask for the owner's sign-in: whoever is signed in leaves first. */
async function signInAsked(): Promise<boolean> {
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
  ...NOBODY,
  sync: null,
  needsSetup: false,
  needsBusinessChoice: false,
  selectedBranchId: null,
  refreshTick: 0,

  async boot({ businessOpened = false } = {}) {
    if (await signInAsked()) set({ ...NOBODY, needsBusinessChoice: true, selectedBranchId: null });
    const [settings, link, sync, staff, user] = await Promise.all([
      api.settings.get(),
      api.account.link(),
      readSyncStatus(),
      api.auth.count().catch(() => 0),
      api.auth.me().catch(() => null),
    ]);
    const isSetUp = settings.onboarded === 1 && staff > 0;

    // The owner's server isn't asked: it may be slow, and a shop wants to open.
    const mustChoose = !get().booted && (!isSetUp || !link.hasKey || ownerSignedOut());
    const needsBusinessChoice = mustChoose || (get().needsBusinessChoice && !businessOpened);

    const session = user && (get().session ?? { token: '', startedAt: Date.now() });
    setToken(session?.token || null);
    applySettings(settings);
    set({
      settings,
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
    // The same record again would redraw every screen that reads it.
    if (JSON.stringify(settings) !== JSON.stringify(get().settings)) set({ settings });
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
      // The request client has told why; the window goes back to the theme that is stored.
      applyTheme(get().settings);
    }
  },

  patchUser(patch) {
    set(({ user }) => ({ user: user && { ...user, ...patch } }));
  },

  setSession(signedIn) {
    setToken(signedIn?.token ?? null);
    if (!signedIn) return set(NOBODY);
    const { user, ...session } = signedIn;
    window.location.hash = user.role === 'chef' ? '#/kitchen' : '#/sell';
    set({ session, user, billPanel: false });
  },

  async signOut() {
    // The request leaves with the token; the screen need not wait for its answer.
    const farewell = api.auth.logout();
    setToken(null);
    dismissDialogs();
    set(NOBODY);
    // A failure has been announced, and changes nothing: this window has let go of the session.
    await farewell.catch(() => {});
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

/** Keeps the store in step with what the main process tells; answers the function that ends it. */
export function subscribeToMainEvents(): () => void {
  const ends = [
    window.api.on('sync:changed', (status) => useApp.getState().setSync(status)),
    onSessionLost(() => {
      dismissDialogs();
      useApp.setState(NOBODY);
      toast.info('Your session has ended. Please sign in again.');
    }),
  ];
  return () => {
    for (const end of ends) end();
  };
}
