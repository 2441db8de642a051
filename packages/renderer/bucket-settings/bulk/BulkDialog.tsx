import type { ReactNode } from 'react';
import { formatCount } from '../../text/formatNumbers.ts';
import { goesOnNote } from '../../text/goesOnNote.ts';
import {
  Button,
  Dialog,
  DialogBody,
  DialogDescription,
  DialogTitle,
  FramedDialogContent,
  FramedDialogFooter,
  FramedDialogHeader,
  mergeClassNames,
  Progress,
} from '../../ui/index.ts';
import { HiddenItems } from '../../window/index.ts';

interface Props {
  isOpen: boolean;
  onOpenChange: (open: boolean) => void;
  title: string;
  description: ReactNode;
  hiddenCount: number | undefined;
  /** A run is under way: it cannot be closed, unless that is counted. */
  isPending: boolean;
  /** How far a run is that goes on when the dialog is closed. It takes the place of the rest. */
  progress?: { done: number; total: number } | undefined;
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
  const { isOpen, onOpenChange, title, description, hiddenCount, progress, isKept, isDone = false } = props;
  const isHeld = props.isPending && !progress;
  return (
    <Dialog open={isOpen} onOpenChange={(next) => !isHeld && onOpenChange(next)}>
      <FramedDialogContent
        className={mergeClassNames('max-w-dialog', !isDone && !progress && 'h-170')}
        hideClose={isHeld}
        onInteractOutside={(event) => isKept && !isDone && !progress && event.preventDefault()}
        onOpenAutoFocus={props.onOpenAutoFocus}
      >
        <FramedDialogHeader>
          <DialogTitle>{title}</DialogTitle>
          <DialogDescription className="wrap-anywhere max-h-25 overflow-y-auto">
            {description}
          </DialogDescription>
          <HiddenItems count={hiddenCount} />
        </FramedDialogHeader>
        {progress ? <BulkProgress {...progress} onClose={() => onOpenChange(false)} /> : props.children}
      </FramedDialogContent>
    </Dialog>
  );
}

function BulkProgress({ done, total, onClose }: { done: number; total: number; onClose: () => void }) {
  return (
    <>
      <DialogBody className="flex flex-col gap-2">
        <Progress aria-label="Objects dealt with" value={(100 * done) / total} />
        <p role="status" className="font-medium tabular-nums">
          {formatCount(done)} of {formatCount(total)} objects
        </p>
        <p className="text-muted">{goesOnNote}</p>
      </DialogBody>
      <FramedDialogFooter>
        <Button variant="outline" autoFocus onClick={onClose}>
          Continue in background
        </Button>
      </FramedDialogFooter>
    </>
  );
}
