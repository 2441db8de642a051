/*
 * Frames a dialog about one file: the title and the exact path in the header, where a long path
 * wraps and scrolls, and the caller's children in the body.
 */
import type { ReactNode } from 'react';
import {
  Dialog,
  DialogBody,
  DialogDescription,
  DialogTitle,
  ExactName,
  FramedDialogContent,
  FramedDialogHeader,
} from '../../ui/index.ts';

interface Props {
  /**
   * Held by the caller. The dialog never changes it, but asks through `onClose`, which is called
   * for closing and not for opening.
   */
  open: boolean;
  onClose: () => void;
  title: string;
  relPath: string;
  className: string;
  children: ReactNode;
}

/** A dialog about one file of a synced folder. */
export function FileDialog({ open, onClose, title, relPath, className, children }: Props) {
  return (
    <Dialog open={open} onOpenChange={(next) => !next && onClose()}>
      <FramedDialogContent className={className}>
        <FramedDialogHeader>
          <DialogTitle>{title}</DialogTitle>
          <DialogDescription className="wrap-anywhere max-h-20 overflow-y-auto">
            <ExactName name={relPath} />
          </DialogDescription>
        </FramedDialogHeader>
        <DialogBody className="flex flex-col gap-3">{children}</DialogBody>
      </FramedDialogContent>
    </Dialog>
  );
}
