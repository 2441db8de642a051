import { visibleText } from '@corvane/bridge/visibleText.ts';
import { type LucideIcon, X } from 'lucide-react';
import { createContext, type ReactNode, useContext, useEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import { useStore } from 'zustand';
import { Button } from './Button.tsx';
import { mergeClassNames } from './mergeClassNames.ts';
import { outcomeIcons } from './outcomes.ts';
import { createToasts, type ToastRecord, type Toasts, type ToastVariant } from './toasts.ts';

/** The nearest provider's `push`; screens read it with `useToast`. */
const ToastContext = createContext<Pick<Toasts, 'push'> | undefined>(undefined);

/** Where its toasts stand. */
const ViewportContext = createContext<HTMLElement | null>(null);

interface ToastProviderProps {
  children: ReactNode;
  /** Milliseconds until a toast starts to leave that does not say so itself; 4,000 by default. */
  duration?: number;
}

/**
 * Lets everything within it push toasts, and shows them at the foot of the sidebar. Its content gives way to them, and
 * so do dialogs, so that they never cover what someone is about to press.
 */
export function ToastProvider({ children, duration }: ToastProviderProps) {
  const [{ list, push, dismiss }] = useState(() => createToasts(duration));
  const [context] = useState({ push });
  const toasts = useStore(list);
  const [viewport, setViewport] = useState<HTMLElement | null>(null);
  useRoom(viewport);
  return (
    <ToastContext value={context}>
      <ViewportContext value={viewport}>{children}</ViewportContext>
      <div
        ref={setViewport}
        data-slot="toast-viewport"
        aria-live="polite"
        aria-atomic="true"
        className="pointer-events-none fixed bottom-0 left-0 z-60 flex max-h-[50dvh] w-(--spacing-sidebar) max-w-80 flex-col overflow-y-auto px-2 *:mb-2"
      >
        {toasts.map((toast) => (
          <ToastItem key={toast.id} toast={toast} onDismiss={() => dismiss(toast.id)} />
        ))}
      </div>
    </ToastContext>
  );
}

/** Keeps the height that the toasts take in `--spacing-toasts`. */
function useRoom(viewport: HTMLElement | null): void {
  useEffect(() => {
    if (!viewport) return;
    const observer = new ResizeObserver(() => {
      document.documentElement.style.setProperty('--spacing-toasts', `${viewport.offsetHeight}px`);
    });
    observer.observe(viewport);
    return () => observer.disconnect();
  }, [viewport]);
}

/** A notice below the toasts that stays for as long as it is rendered. */
export function LastingNotice({ children }: { children: ReactNode }) {
  const viewport = useContext(ViewportContext);
  const notice = (
    <div
      role="status"
      className="pointer-events-auto order-last shrink-0 animate-toast-in rounded-lg border border-line bg-floating px-3 py-2 text-ink text-sm shadow-sheet"
    >
      {children}
    </div>
  );
  return viewport && createPortal(notice, viewport);
}

/** Pushes toasts: short notices that leave by themselves. */
export function useToast(): Pick<Toasts, 'push'> {
  const context = useContext(ToastContext);
  if (!context)
    throw new Error('useToast() must be called inside <ToastProvider>.  Wrap your root component.');
  return context;
}

/** The icon of each variant. */
const toastVariantIcons: Record<ToastVariant, LucideIcon> = {
  ...outcomeIcons,
  error: outcomeIcons.danger,
  destructive: outcomeIcons.danger,
};

/** The colours of the edge and the icon. */
const tones: Record<ToastVariant, string> = {
  info: 'before:bg-line-strong [&>svg]:text-muted',
  success: 'before:bg-success [&>svg]:text-success',
  error: 'before:bg-danger [&>svg]:text-danger',
  warning: 'before:bg-warning [&>svg]:text-warning',
  destructive: 'before:bg-danger [&>svg]:text-danger',
};

function ToastItem({ toast, onDismiss }: { toast: ToastRecord; onDismiss: () => void }) {
  const { title, message, variant, action, leaving } = toast;
  const Icon = toastVariantIcons[variant];
  return (
    <div
      role={variant === 'error' || variant === 'destructive' ? 'alert' : 'status'}
      data-variant={variant}
      data-leaving={leaving}
      className={mergeClassNames(
        'pointer-events-auto relative flex shrink-0 animate-toast-in gap-2.5 overflow-hidden py-3 pr-10 pl-4',
        'rounded-lg border border-line bg-floating text-ink text-sm shadow-menu',
        'before:absolute before:inset-y-0 before:left-0 before:w-0.75',
        'data-leaving:pointer-events-none data-leaving:animate-toast-out',
        tones[variant],
      )}
    >
      <Icon aria-hidden className="mt-0.5 size-4 shrink-0" />
      <div className="min-w-0 flex-1 select-text">
        <div className="wrap-anywhere max-h-[round(down,15dvh,1.25rem)] overflow-y-auto">
          <p className="font-semibold">{visibleText(title)}</p>
          {message && <p className="text-muted">{visibleText(message)}</p>}
        </div>
        {action && (
          <Button
            variant="outline"
            size="sm"
            className="mt-2 max-w-full"
            onClick={() => {
              action.onClick();
              onDismiss();
            }}
          >
            <span className="truncate">{action.label}</span>
          </Button>
        )}
      </div>
      <Button
        variant="ghost"
        size="icon"
        className="absolute top-2 right-2 size-compact text-muted"
        onClick={onDismiss}
      >
        <X aria-hidden />
        <span className="sr-only">Close</span>
      </Button>
    </div>
  );
}
