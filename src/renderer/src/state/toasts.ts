// The queue of toasts. Each is dismissed after it has been on screen for its `duration`.
import { create } from 'zustand';
import type { NoticeKind } from '../ui';

export interface ToastMessage {
  id: string;
  kind: NoticeKind;
  title: string;
  detail?: string;
  /** In milliseconds. */
  duration: number;
}

interface ToastState {
  toasts: readonly ToastMessage[];
  /** Returns the new toast's id. */
  push: (kind: NoticeKind, title: string, detail?: string) => string;
  dismiss: (id: string) => void;
}

const MAX_TOASTS = 5;

const newId = () => `t_${Date.now().toString(36)}${Math.random().toString(36).slice(2, 6)}`;

export const useToasts = create<ToastState>((set) => ({
  toasts: [],
  push(kind, title, detail) {
    const toast = { id: newId(), kind, title, detail, duration: kind === 'error' ? 7000 : 3600 };
    set(({ toasts }) => ({ toasts: [...toasts.slice(1 - MAX_TOASTS), toast] }));
    return toast.id;
  },
  dismiss(id) {
    set(({ toasts }) => ({ toasts: toasts.filter((toast) => toast.id !== id) }));
  },
}));

const pushAs = (kind: NoticeKind) => (title: string, detail?: string) =>
  useToasts.getState().push(kind, title, detail);

export const toast = {
  success: pushAs('success'),
  error: pushAs('error'),
  info: pushAs('info'),
  warn: pushAs('warn'),
};
