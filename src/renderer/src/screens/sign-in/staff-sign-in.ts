// The staff sign-in: which branch, who, and the PIN or password that proves it.

import type { SignInResult } from '@shared/routes/auth';
import type { Branch } from '@shared/routes/branches';
import type { User } from '@shared/routes/staff';
import { useCallback, useEffect, useRef, useState } from 'react';
import { api } from '../../lib/api';
import { SHORTEST_PIN } from '../../lib/pin';
import { setOwnerSignedOut, toast, useApp } from '../../state';
import { rememberPinLength } from './long-pins';

export type SignInMode = 'picker' | 'pin' | 'password';

export interface SelectionPictures {
  /** By business type, and "background". */
  business: Partial<Record<string, string>>;
  branch: string;
}

export function useStaffSignIn() {
  const branchId = useApp((app) => app.selectedBranchId);
  const [branches, setBranches] = useState<readonly Branch[]>([]);
  const [pictures, setPictures] = useState<SelectionPictures>({ business: {}, branch: '' });
  const [choosingBranch, setChoosingBranch] = useState(true);
  /** Until it is clear that somebody has to choose a branch. */
  const [isSettling, setIsSettling] = useState(true);
  const [users, setUsers] = useState<readonly User[]>([]);
  const [user, setUser] = useState<User | null>(null);
  const [mode, setMode] = useState<SignInMode>('picker');
  const [pin, setPin] = useState('');
  const [error, setError] = useState<string | null>(null);
  const [busy, setBusy] = useState(false);
  const [isLeaving, setIsLeaving] = useState(false);
  /** Read within one press: two quick ones must not send two sign-ins. */
  const working = useRef(false);

  const run = useCallback(async (work: () => Promise<void>) => {
    if (working.current) return;
    working.current = true;
    setBusy(true);
    try {
      await work();
    } catch (failure) {
      setError((failure as Error).message);
      setPin('');
    }
    working.current = false;
    setBusy(false);
  }, []);

  const chooseBranch = useCallback(
    (id: string) =>
      run(async () => {
        setError(null);
        setPin('');
        setUser(null);
        const staff = await api.auth.users(id);
        useApp.getState().setSelectedBranch(id);
        setUsers(staff);
        setUser(staff[0] ?? null);
        setMode(staff.length > 1 ? 'picker' : 'pin');
        setChoosingBranch(false);
      }),
    [run],
  );

  useEffect(() => {
    api.auth.branding('selection').then(
      ({ businessImages, branchImage }) =>
        setPictures({ business: businessImages ?? {}, branch: branchImage ?? '' }),
      // The cards do without pictures.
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
      .catch((failure: Error) => setError(failure.message))
      .finally(() => setIsSettling(false));
  }, [chooseBranch]);

  function take(result: SignInResult, refusal: string): boolean {
    if (!result.ok) {
      setError(result.error || refusal);
      return false;
    }
    const { session } = result;
    useApp.getState().setSession(session);
    toast.success(`Welcome back, ${session.user.name.split(' ')[0]}.`);
    return true;
  }

  const show = (next: SignInMode) => {
    setError(null);
    setPin('');
    setMode(next);
  };

  const chooseBusiness = () => useApp.getState().setBusinessChoice(true);

  return {
    branches,
    branch: branches.find(({ id }) => id === branchId) ?? null,
    pictures,
    choosingBranch,
    isSettling,
    users,
    user,
    mode,
    pin,
    error,
    busy,
    chooseBranch,
    show,
    chooseBusiness,

    changeBranch() {
      useApp.getState().setSelectedBranch(null);
      setUsers([]);
      setUser(null);
      setPin('');
      setError(null);
      setChoosingBranch(true);
    },

    pick(chosen: User) {
      setUser(chosen);
      show('pin');
    },

    type(typed: string) {
      setPin(typed);
      setError(null);
    },

    async submitPin(typed: string): Promise<void> {
      if (typed.length < SHORTEST_PIN) return;
      await run(async () => {
        const result = await api.auth.loginPin(typed, user?.id, branchId);
        if (result.ok) rememberPinLength(result.session.user.id, typed.length);
        if (!take(result, 'Incorrect PIN.')) setPin('');
      });
    },

    /** Answers whether the password may stay in its field. */
    async submitPassword(email: string, password: string): Promise<boolean> {
      let keep = true;
      await run(async () => {
        setError(null);
        const result = await api.auth.loginPassword(email, password, branchId);
        keep = take(result, 'Email or password is incorrect.');
      });
      return keep;
    },

    isLeaving,
    /** Leaves the till to its owner's online sign-in. Staff may sign in while the server is asked. */
    async ownerSignIn(): Promise<void> {
      setIsLeaving(true);
      try {
        // Without a network nobody could sign in there, and the shop would stand outside its own till.
        await api.account.catalogue();
        if (working.current || useApp.getState().session) return;
        await api.account.signOut().catch(() => {});
        setOwnerSignedOut(true);
        chooseBusiness();
      } catch (failure) {
        // Whoever has begun to work meanwhile has no use for it.
        if (!useApp.getState().session) toast.error((failure as Error).message);
      } finally {
        setIsLeaving(false);
      }
    },
  };
}

export type StaffSignIn = ReturnType<typeof useStaffSignIn>;
