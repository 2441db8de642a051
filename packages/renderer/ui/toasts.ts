import { createStore, type StoreApi } from 'zustand';

/** What a screen pushes. */
export interface ToastRequest {
  title: string;
  message?: string;
  /** "info" by default. */
  variant?: ToastVariant;
  /** Milliseconds until it starts to leave; 4,000 unless the provider says otherwise. */
  duration?: number;
  /** Lets it leave earlier, when what it says does not hold any more. */
  until?: AbortSignal;
  /** One button under the message; the toast leaves after it. */
  action?: { label: string; onClick: () => void };
}

export type ToastVariant = 'info' | 'success' | 'error' | 'warning' | 'destructive';

/** The duration of a toast that stays until it is closed: nobody may be at the computer when a long run fails. */
export const UNTIL_CLOSED = 86_400_000;

/** A toast on the screen. */
export interface ToastRecord extends ToastRequest {
  id: string;
  variant: ToastVariant;
  duration: number;
  createdAt: number;
  leaving?: true;
}

/** How long a toast takes to leave, in milliseconds. */
const TOAST_EXIT_MS = 180;
const MOST_SHOWN = 4;
const REPEAT_MS = 2000;

export interface Toasts {
  /** The oldest first. */
  list: StoreApi<ToastRecord[]>;
  push: (request: ToastRequest) => void;
  dismiss: (id: string) => void;
}

/** The window's toasts, and the rules by which they come and go. */
export function createToasts(duration = 4000): Toasts {
  const list = createStore<ToastRecord[]>()(() => []);

  const change = (next: (toasts: ToastRecord[]) => ToastRecord[]) => list.setState(next, true);

  const dismiss = (id: string) => {
    change((toasts) => toasts.map((toast) => (toast.id === id ? { ...toast, leaving: true } : toast)));
    setTimeout(() => change((toasts) => toasts.filter((toast) => toast.id !== id)), TOAST_EXIT_MS);
  };

  const push = (request: ToastRequest) => {
    const toast: ToastRecord = {
      variant: 'info',
      duration,
      ...request,
      id: crypto.randomUUID(),
      createdAt: Date.now(),
    };
    const isRepeat = list
      .getState()
      .some(
        (shown) =>
          shown.title === toast.title &&
          shown.variant === toast.variant &&
          shown.message === toast.message &&
          toast.createdAt - shown.createdAt < REPEAT_MS,
      );
    if (isRepeat) return;
    change((toasts) => [...toasts, toast].slice(-MOST_SHOWN));
    const end = () => dismiss(toast.id);
    setTimeout(end, toast.duration);
    toast.until?.addEventListener('abort', end);
  };

  return { list, push, dismiss };
}
