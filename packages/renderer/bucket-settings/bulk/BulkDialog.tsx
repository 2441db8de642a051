import type { ReactNode } from 'react';
import {
  Dialog,
  DialogDescription,
  DialogTitle,
  FramedDialogContent,
  FramedDialogHeader,
  mergeClassNames,
} from '../../ui/index.ts';
import { HiddenItems } from '../../window/index.ts';

interface Props {
  isOpen: boolean;
  onOpenChange: (open: boolean) => void;
  title: string;
  description: ReactNode;
  hiddenCount: number | undefined;
  /** A run is under way: it cannot be closed. */
  isPending: boolean;
  /** A click beside it would lose what was filled in, or the names of those that failed. */
  isKept: boolean;
  /** There is nothing left to do in it. */
  isDone?: boolean;
  onOpenAutoFocus?: (event: Event) => void;
  /** Its body and its buttons. */
  children: ReactNode;
}

/** The frame of a dialog that changes many objects. It keeps its height, so that nothing moves while it is filled in. */
export function BulkDialog(props: Props) {
  const { isOpen, onOpenChange, title, description, hiddenCount, isPending, isKept, isDone = false } = props;
  return (
    <Dialog open={isOpen} onOpenChange={(next) => !isPending && onOpenChange(next)}>
      <FramedDialogContent
        className={mergeClassNames('max-w-dialog', !isDone && 'h-170')}
        hideClose={isPending}
        onInteractOutside={(event) => isKept && !isDone && event.preventDefault()}
        onOpenAutoFocus={props.onOpenAutoFocus}
      >
        <FramedDialogHeader>
          <DialogTitle>{title}</DialogTitle>
          <DialogDescription className="wrap-anywhere max-h-25 overflow-y-auto">
            {description}
          </DialogDescription>
          <HiddenItems count={hiddenCount} />
        </FramedDialogHeader>
        {props.children}
      </FramedDialogContent>
    </Dialog>
  );
}
