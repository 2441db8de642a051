/*
 * Takes a folder through two steps in one form: the typed path is turned into a plan, and the
 * plan, once ticked, into a running move. `useMovePlan` holds the plan, and whether there is one
 * decides which button is shown and what submitting does. Typing another path drops the plan, so
 * the one that is started is the one on display. A failed start drops it too and leads back to the
 * first step, while a successful one closes the dialog and offers a toast.
 */
import type { PrefixMovePlan } from '@corvane/bridge/objects/folderMovePlan.ts';
import { useRef, useState } from 'react';
import { messageOf } from '../../answers/messageOf.ts';
import { usePricedRegion } from '../../connections/index.ts';
import { useSingleFlight } from '../../requests/index.ts';
import {
  Alert,
  Button,
  Dialog,
  DialogBody,
  DialogDescription,
  DialogTitle,
  ExactName,
  FramedDialogContent,
  FramedDialogFooter,
  FramedDialogHeader,
  TextField,
  useToast,
} from '../../ui/index.ts';
import { openTransfersPanel, type ToolDialogProps } from '../../window/index.ts';
import { ReadOnlyReason, useReadOnlyProfileGuard } from '../../workbench/index.ts';
import { CountingObjects } from './CountingObjects.tsx';
import { MovePlanReview } from './MovePlanReview.tsx';
import { PlanAcknowledgement } from './PlanAcknowledgement.tsx';
import { trimSlashes, typedFolder } from './typedFolder.ts';
import { useMovePlan } from './useMovePlan.ts';
import { useStartMove } from './useStartMove.ts';

type Props = Pick<ToolDialogProps, 'isOpen' | 'onOpenChange' | 'bucketName' | 'currentPath'>;

/** Plans the move of a folder to another path, and starts it once the user has looked over the plan. */
export function PrefixMoveDialog({ isOpen, onOpenChange, bucketName, currentPath: sourcePrefix }: Props) {
  const { push } = useToast();
  const isReadOnly = useReadOnlyProfileGuard();
  const source = trimSlashes(sourcePrefix);
  const [typed, setTyped] = useState(source);
  const { plan, isReviewing, error, review, drop } = useMovePlan({ bucketName, sourcePrefix });
  /** The plan that the user has looked over. */
  const [reviewedId, setReviewedId] = useState<string>();
  /** Why the move was not started. */
  const [refusal, setRefusal] = useState('');
  const field = useRef<HTMLInputElement>(null);
  const start = useStartMove();
  const isBilled = usePricedRegion() !== '';

  const destination = typedFolder(typed, source);
  const isSame = destination === source;
  // The "/" keeps siblings apart: "a/b/c" is inside "a/b", but "a/bc" is not.
  const isInside = destination.startsWith(`${source}/`);
  // A review needs the plan to be absent and a start needs it to be there, so `canReview` and
  // `canStart` exclude each other.
  const canReview = !plan && !isSame && !isInside && !isReviewing;
  const isBlocked = isReadOnly || !!plan?.warnings.some(({ severity }) => severity === 'blocking');
  // Compared by id, so that a tick given to an earlier plan does not count for a later one.
  const isReviewed = plan !== undefined && plan.id === reviewedId;
  const canStart = plan && isReviewed && !isBlocked;

  const { run: startMove, isPending } = useSingleFlight(async (plan: PrefixMovePlan) => {
    try {
      // A refusal has to arrive as a throw: whatever `start` returns counts as success.
      await start(plan);
    } catch (error) {
      // The dialog stays open with the reason, and the typed path is still there to be reviewed
      // again.
      setRefusal(messageOf(error, 'The move could not start.'));
      // The plan may be too old by now, or stand in the way of another move.
      return drop();
    }
    push({
      variant: 'success',
      title: 'Folder move started',
      message: 'Track it in Transfers. You can pause and resume it, even after restarting Corvane.',
      action: { label: 'Open Transfers', onClick: openTransfersPanel },
    });
    onOpenChange(false);
  });
  // Serves the form and the confirmation beside the tick. While a plan is not ticked, or is
  // blocked, neither branch applies and nothing happens.
  const submit = () => {
    if (canStart) void startMove(plan);
    if (!canReview) return;
    setRefusal('');
    // "trips/Oslo" is sent as "trips/Oslo/". The bucket root stays '', since "/" would be a prefix
    // of its own.
    review(destination && `${destination}/`);
  };
  // The plan goes as soon as the text changes, even if the new text leads to the same folder, as a
  // blank at its end may do.
  const type = (text: string) => {
    setTyped(text);
    // An error stays until the next review.
    if (plan || isReviewing) drop();
  };

  return (
    <Dialog open={isOpen} onOpenChange={(next) => !isPending && onOpenChange(next)}>
      <FramedDialogContent
        hideClose={isPending}
        className="max-w-dialog"
        onOpenAutoFocus={(event) => {
          // Keeps the dialog's own choice of focus from taking the place of the one below.
          event.preventDefault();
          // What is typed next renames the folder.
          field.current?.focus();
          // In "trips/Norway" this selects 6 to 12, "Norway". Without a "/" `lastIndexOf` gives
          // -1, so the selection begins at 0 and covers the whole name.
          field.current?.setSelectionRange(source.lastIndexOf('/') + 1, source.length);
        }}
      >
        <FramedDialogHeader>
          <DialogTitle>Rename or move folder</DialogTitle>
          <DialogDescription className="wrap-anywhere max-h-25 overflow-y-auto">
            S3 has no rename: every object under <ExactName name={`s3://${bucketName}/${sourcePrefix}`} /> is
            copied, verified and then deleted. Review the size{isBilled && ' and cost'} first.
          </DialogDescription>
        </FramedDialogHeader>
        <form
          className="contents"
          onSubmit={(event) => {
            // The browser would otherwise submit the form itself and load the page anew.
            event.preventDefault();
            submit();
          }}
        >
          <DialogBody className="flex flex-col gap-4">
            {isReadOnly && <ReadOnlyReason what="moving folders" />}
            <TextField
              ref={field}
              label="New folder path"
              // Beside a plan, an example would be taken for the folder's new path.
              placeholder={plan ? '(bucket root)' : 'archive/2026/photos'}
              value={typed}
              onChange={type}
              disabled={isPending}
              fault={isInside ? 'A folder cannot be moved inside itself.' : undefined}
              hint={`${isSame ? 'Choose a different path. ' : ''}Change the last part to rename the folder, or the whole path to move it. Leave empty to move the contents to the bucket root.`}
            />
            {isReviewing && <CountingObjects bucketName={bucketName} sourcePrefix={sourcePrefix} />}
            {(refusal || error) && <Alert variant="destructive">{refusal || error}</Alert>}
            {plan && <MovePlanReview plan={plan} />}
          </DialogBody>
          {plan && (
            <PlanAcknowledgement
              isTicked={isReviewed}
              disabled={isBlocked || isPending}
              onChange={(isTicked) => setReviewedId(isTicked ? plan.id : undefined)}
              onConfirm={submit}
            />
          )}
          <FramedDialogFooter className={plan && 'border-t-0'}>
            <Button variant="outline" disabled={isPending} onClick={() => onOpenChange(false)}>
              Cancel
            </Button>
            {plan ? (
              <Button type="submit" disabled={!canStart} loading={isPending} loadingText="Starting…">
                Start move
              </Button>
            ) : (
              <Button type="submit" disabled={!canReview} loading={isReviewing} loadingText="Reviewing…">
                Review move
              </Button>
            )}
          </FramedDialogFooter>
        </form>
      </FramedDialogContent>
    </Dialog>
  );
}
