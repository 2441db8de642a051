import { TriangleAlert } from 'lucide-react';
import { type ReactNode, useRef } from 'react';
import { BusyOverlay } from './BusyOverlay.tsx';
import { Button } from './Button.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from './Dialog.tsx';

export interface ConfirmDialogProps {
  open: boolean;
  /** Asked to close by Cancel, Escape and a click outside; while pending only with a `backgroundLabel`. */
  onOpenChange: (open: boolean) => void;
  title: ReactNode;
  description: ReactNode;
  /** Shown between the description and the buttons. */
  children?: ReactNode;
  confirmLabel: string;
  /** Takes the label's place while pending. */
  pendingLabel?: string;
  /** Says what it does to those who hear only the button, until it runs. */
  confirmAriaLabel?: string;
  /** The action runs and cannot be confirmed again. The dialog stays. */
  isPending?: boolean;
  /** Takes the place of "Cancel" while pending, for an action that goes on when the dialog is closed. */
  backgroundLabel?: string;
  confirmDisabled?: boolean;
  initialFocus?: 'cancel' | 'confirm';
  /** Covers the window with this text while pending. */
  overlayMessage?: string;
  /** Does it. The caller closes the dialog. */
  onConfirm: () => void;
}

/** Asks before something is deleted or cannot be undone. */
export function ConfirmDialog({
  open,
  onOpenChange,
  title,
  description,
  children,
  confirmLabel,
  pendingLabel,
  confirmAriaLabel,
  isPending = false,
  backgroundLabel,
  confirmDisabled = false,
  initialFocus = 'cancel',
  overlayMessage,
  onConfirm,
}: ConfirmDialogProps) {
  const cancel = useRef<HTMLButtonElement>(null);
  const confirm = useRef<HTMLButtonElement>(null);
  const isHeld = isPending && !backgroundLabel;

  return (
    <Dialog open={open} onOpenChange={(next) => !isHeld && onOpenChange(next)}>
      <DialogContent
        className="max-w-md gap-5"
        hideClose={isHeld}
        onOpenAutoFocus={(event) => {
          event.preventDefault();
          (initialFocus === 'confirm' ? confirm : cancel).current?.focus();
        }}
      >
        <DialogHeader>
          <DialogTitle>
            <TriangleAlert aria-hidden className="text-danger" />
            {title}
          </DialogTitle>
          <DialogDescription asChild>
            <div>{description}</div>
          </DialogDescription>
        </DialogHeader>
        {children}
        <DialogFooter>
          <Button ref={cancel} variant="outline" disabled={isHeld} onClick={() => onOpenChange(false)}>
            {(isPending && backgroundLabel) || 'Cancel'}
          </Button>
          <Button
            ref={confirm}
            variant="destructive"
            aria-label={isPending ? undefined : confirmAriaLabel}
            disabled={confirmDisabled}
            loading={isPending}
            {...(pendingLabel && { loadingText: pendingLabel })}
            onClick={onConfirm}
          >
            {confirmLabel}
          </Button>
        </DialogFooter>
        {isPending && overlayMessage && <BusyOverlay message={overlayMessage} />}
      </DialogContent>
    </Dialog>
  );
}
