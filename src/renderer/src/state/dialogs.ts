// The confirmation and manager-approval dialogs, which any screen can open and await.

import type { Role } from '@shared/roles';
import type { ApprovedAction } from '@shared/routes/auth';
import type { User } from '@shared/routes/staff';
import { useState } from 'react';
import { create } from 'zustand';

export interface ConfirmRequest {
  title: string;
  message: string;
  confirmLabel?: string;
  /** For actions that can't be undone. */
  tone?: 'danger';
  /** Another way to go on, which loses nothing. `choose` runs before `confirm` resolves to true. */
  other?: { label: string; choose: () => void };
}

export interface OverrideRequest {
  /** What needs approval, in a few words. */
  action: string;
  /** The lowest role that may approve. */
  minRole: Role;
  /** What the main process then lets through. */
  allows: ApprovedAction | null;
}

/** An open dialog's request, with the callback that resolves it. */
export type OpenDialog<Request, Answer> = Request & {
  id: number;
  answer: (answer: Answer) => void;
};

let lastId = 0;

interface DialogState {
  confirm: OpenDialog<ConfirmRequest, boolean> | null;
  override: OpenDialog<OverrideRequest, User | null> | null;
}

export const useDialogs = create<DialogState>(() => ({ confirm: null, override: null }));

/** Resolves to whether the user confirmed. */
export function confirm(request: ConfirmRequest): Promise<boolean> {
  useDialogs.getState().confirm?.answer(false);
  return new Promise((resolve) => {
    const answer = (yes: boolean) => {
      resolve(yes);
      // A late answer must not close a newer dialog.
      useDialogs.setState(({ confirm }) => (confirm === dialog ? { confirm: null } : {}));
    };
    const dialog = { ...request, id: ++lastId, answer };
    useDialogs.setState({ confirm: dialog });
  });
}

/** Resolves to the user who approved the action with their PIN, or null if cancelled. */
export function requestOverride(
  action: string,
  minRole: Role = 'manager',
  allows: ApprovedAction | null = null,
): Promise<User | null> {
  useDialogs.getState().override?.answer(null);
  return new Promise((resolve) => {
    const answer = (approver: User | null) => {
      resolve(approver);
      useDialogs.setState(({ override }) => (override === dialog ? { override: null } : {}));
    };
    const dialog = { action, minRole, allows, id: ++lastId, answer };
    useDialogs.setState({ override: dialog });
  });
}

/** Cancels any open dialog. Called when the user signs out or the session ends. */
export function dismissDialogs(): void {
  const { confirm, override } = useDialogs.getState();
  confirm?.answer(false);
  override?.answer(null);
}

/** Returns the last non-null value, so a closing dialog keeps its content during the animation. */
export function useLastValue<Request>(request: Request | null): Request | null {
  const [last, setLast] = useState(request);
  if (request && request !== last) setLast(request);
  return request ?? last;
}
