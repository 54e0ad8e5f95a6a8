// Questions that any screen can put to the person at the till, and wait for.

import type { Role } from '@shared/roles';
import type { User } from '@shared/routes/staff';
import { useState } from 'react';
import { create } from 'zustand';

export interface ConfirmRequest {
  title: string;
  message: string;
  confirmLabel?: string;
  /** For what can't be undone. */
  tone?: 'danger';
}

export interface OverrideRequest {
  /** What needs approval, in a few words. */
  action: string;
  /** The lowest role that may approve. */
  minRole: Role;
}

/** A request on the screen, with the way to answer it. */
export type Asked<Request, Answer> = Request & {
  id: number;
  answer: (answer: Answer) => void;
};

let lastId = 0;

interface DialogState {
  confirm: Asked<ConfirmRequest, boolean> | null;
  override: Asked<OverrideRequest, User | null> | null;
}

export const useDialogs = create<DialogState>(() => ({ confirm: null, override: null }));

/** Whether the person said yes. */
export function confirm(request: ConfirmRequest): Promise<boolean> {
  useDialogs.getState().confirm?.answer(false);
  return new Promise((resolve) => {
    const answer = (yes: boolean) => {
      resolve(yes);
      // An answer that comes late must not take the next question off the screen.
      useDialogs.setState(({ confirm }) => (confirm === asked ? { confirm: null } : {}));
    };
    const asked = { ...request, id: ++lastId, answer };
    useDialogs.setState({ confirm: asked });
  });
}

/** The member of staff who approved the action by their PIN, or nobody. */
export function requestOverride(action: string, minRole: Role = 'manager'): Promise<User | null> {
  useDialogs.getState().override?.answer(null);
  return new Promise((resolve) => {
    const answer = (approver: User | null) => {
      resolve(approver);
      useDialogs.setState(({ override }) => (override === asked ? { override: null } : {}));
    };
    const asked = { action, minRole, id: ++lastId, answer };
    useDialogs.setState({ override: asked });
  });
}

/** Answers whatever is open with no: whoever was asked is gone. */
export function dismissDialogs(): void {
  const { confirm, override } = useDialogs.getState();
  confirm?.answer(false);
  override?.answer(null);
}

/** An answered request keeps its words while its dialog leaves the screen. */
export function useLingering<Request>(request: Request | null): Request | null {
  const [last, setLast] = useState(request);
  if (request && request !== last) setLast(request);
  return request ?? last;
}
