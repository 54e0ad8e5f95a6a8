// State and actions of the staff sign-in: choosing a branch and a user, then a PIN or password.
import { MIN_PIN_LENGTH } from '@shared/pin';
import type { SignInResult } from '@shared/routes/auth';
import type { Branch } from '@shared/routes/branches';
import type { User } from '@shared/routes/staff';
import { useCallback, useEffect, useState } from 'react';
import { api, quiet } from '../../lib/api';
import { describeFailure, setOwnerSignedOut, toast, useAction, useApp, useLoad } from '../../state';
import { confirmOwnerSignOut } from './owner-sign-out';
import { rememberPinLength } from './pin-lengths';

export type SignInMode = 'picker' | 'pin' | 'password';

export interface SelectionPictures {
  /** Keyed by business type; "background" is the page background. */
  business: Partial<Record<string, string>>;
  branch: string;
}

export function useStaffSignIn() {
  const branchId = useApp((app) => app.selectedBranchId);
  const [branches, setBranches] = useState<readonly Branch[]>([]);
  const [pictures, setPictures] = useState<SelectionPictures>({ business: {}, branch: '' });
  const [isChoosingBranch, setIsChoosingBranch] = useState(true);
  /** True until the first load has decided whether the branch screen can be skipped. */
  const [isInitialising, setIsInitialising] = useState(true);
  const [users, setUsers] = useState<readonly User[]>([]);
  const [user, setUser] = useState<User | null>(null);
  const [mode, setMode] = useState<SignInMode>('picker');
  const [pin, setPin] = useState('');
  const [error, setError] = useState<string | null>(null);
  const [isSigningOut, setIsSigningOut] = useState(false);
  // Somebody may be lent to the branch, or moved to a new one, while its sign-in screen is open.
  const latestUsers = useLoad(
    async () => {
      setBranches(await quiet('auth:branches'));
      return quiet('auth:users', { branchId });
    },
    [branchId],
    { enabled: !isChoosingBranch, pollMs: 15_000, discardStale: true },
  );

  // One action for all requests, so that no two run at once. They share the screen's error line.
  const { run, busy } = useAction((request: () => Promise<void>) =>
    request().catch((cause) => {
      setError(describeFailure(cause));
      setPin('');
    }),
  );

  const chooseBranch = useCallback(
    async (id: string) => {
      let isLoaded = false;
      await run(async () => {
        setError(null);
        setPin('');
        setUser(null);
        const staff = await api.auth.users(id);
        useApp.getState().setSelectedBranch(id);
        setUsers(staff);
        setUser(staff[0] ?? null);
        setMode(staff.length > 1 ? 'picker' : 'pin');
        isLoaded = true;
      });
      // Only once `busy` has ended: a pad that appears disabled would drop the first digits typed.
      if (isLoaded) setIsChoosingBranch(false);
    },
    [run],
  );

  useEffect(() => {
    api.auth.branding('selection').then(
      ({ businessImages, branchImage }) =>
        setPictures({ business: businessImages ?? {}, branch: branchImage ?? '' }),
      // The pictures are optional.
      () => {},
    );
    async function start() {
      const list = await api.auth.branches();
      setBranches(list);
      const app = useApp.getState();
      const remembered = list.find(({ id }) => id === app.selectedBranchId);
      if (!remembered) app.setSelectedBranch(null);
      const branch = remembered ?? (list.length === 1 ? list[0] : undefined);
      if (branch) await chooseBranch(branch.id);
    }
    start()
      .catch((cause) => setError(describeFailure(cause)))
      .finally(() => setIsInitialising(false));
  }, [chooseBranch]);

  /** Starts the session or shows the error. Returns whether the sign-in succeeded. */
  function applyResult(result: SignInResult, fallbackError: string): boolean {
    if (!result.ok) {
      setError(result.error || fallbackError);
      return false;
    }
    const { session } = result;
    useApp.getState().setSession(session);
    const [firstName] = session.user.name.replace(/^(Dr|Prof|Mrs?|Ms)\.? /i, '').split(' ');
    toast.success(`Welcome back, ${firstName}.`);
    return true;
  }

  const switchMode = (next: SignInMode) => {
    setError(null);
    setPin('');
    setMode(next);
  };

  const chooseBusiness = () => useApp.getState().setBusinessChoice(true);

  return {
    branches,
    branch: branches.find(({ id }) => id === branchId) ?? null,
    pictures,
    isChoosingBranch,
    isInitialising,
    users: latestUsers.data ?? users,
    user,
    mode,
    pin,
    error,
    /** Nobody may leave the form meanwhile: the session would open under the next person's hands. */
    busy,
    chooseBranch,
    switchMode,
    chooseBusiness,

    changeBranch() {
      useApp.getState().setSelectedBranch(null);
      setUsers([]);
      setUser(null);
      setPin('');
      setError(null);
      setIsChoosingBranch(true);
    },

    selectUser(chosen: User) {
      setUser(chosen);
      switchMode('pin');
    },

    changePin(typed: string) {
      setPin(typed);
      setError(null);
    },

    async submitPin(typed: string): Promise<void> {
      if (typed.length < MIN_PIN_LENGTH) return;
      await run(async () => {
        const result = await api.auth.loginPin(typed, user?.id, branchId);
        if (result.ok) rememberPinLength(result.session.user.id, typed.length);
        if (!applyResult(result, 'Incorrect PIN.')) setPin('');
      });
    },

    /** Returns false if the credentials were rejected, so that the form clears the password. */
    async submitPassword(email: string, password: string): Promise<boolean> {
      let keep = true;
      await run(async () => {
        setError(null);
        const result = await api.auth.loginPassword(email, password, branchId);
        keep = applyResult(result, 'Email or password is incorrect.');
      });
      return keep;
    },

    isSigningOut,
    /** Signs the owner out and opens the account form, unless staff sign in while it is waiting. */
    async ownerSignIn(): Promise<void> {
      // Ask before the server check: a question that opens late could catch a cashier's Enter.
      if (!(await confirmOwnerSignOut())) return;
      setIsSigningOut(true);
      try {
        // Check the server first: offline, the owner couldn't sign back in and the till would stay closed.
        await api.account.catalogue();
        if (useApp.getState().session) return;
        // Skipped if a staff sign-in is under way.
        await run(async () => {
          // The window signs the owner out even if the request fails.
          await api.account.signOut().catch(() => {});
          setOwnerSignedOut(true);
          chooseBusiness();
        });
      } catch (cause) {
        // The error is irrelevant to someone who has signed in meanwhile.
        if (!useApp.getState().session) toast.error(describeFailure(cause));
      } finally {
        setIsSigningOut(false);
      }
    },
  };
}

export type StaffSignIn = ReturnType<typeof useStaffSignIn>;
