/*
 * Asks before a function goes live, showing the difference between the published and the current
 * code and the domains that it affects. It publishes nothing itself: the caller does so in
 * `onConfirm`, reports back through `isPending` and unmounts the dialog.
 */
import type { EdgeFunction } from '@corvane/bridge/publish/edge.ts';
import { UnifiedDiff } from '../../history/index.ts';
import { diffLines, drawLine, hunksOf } from '../../line-diff/index.ts';
import {
  Button,
  Dialog,
  DialogBody,
  DialogDescription,
  DialogTitle,
  FramedDialogContent,
  FramedDialogFooter,
  FramedDialogHeader,
} from '../../ui/index.ts';

interface Props {
  found: EdgeFunction;
  /**
   * While true, the dialog ignores every wish to close, so it cannot vanish during a publication
   * that goes on regardless.
   */
  isPending: boolean;
  onConfirm: () => void;
  onClose: () => void;
}

/** Shows what changes for visitors, and at which distributions, before a function goes live. */
export function PublishDialog({ found, isPending, onConfirm, onClose }: Props) {
  // The default gives the comparison a text to start from when the function was never published.
  const { name, code, published = '', usedBy } = found;
  // Flattens the hunks into one list of rows, each header before its own lines: a hunk with 3
  // operations gives 4 rows.
  const rows = hunksOf(diffLines(published, code)).flatMap(({ header, ops }) => [
    header,
    ...ops.map((op) => drawLine(op)),
  ]);
  return (
    <Dialog open onOpenChange={() => !isPending && onClose()}>
      <FramedDialogContent className="max-w-3xl" hideClose={isPending}>
        <FramedDialogHeader>
          <DialogTitle>Publish {name}?</DialogTitle>
          <DialogDescription>
            {usedBy.length
              ? `Visitors of ${usedBy.map(({ domainName }) => domainName).join(', ')} meet it at once.`
              : 'No distribution uses it yet.'}
          </DialogDescription>
        </FramedDialogHeader>
        <DialogBody>
          <UnifiedDiff rows={rows} />
        </DialogBody>
        <FramedDialogFooter>
          <Button variant="outline" disabled={isPending} onClick={onClose}>
            Cancel
          </Button>
          <Button loading={isPending} loadingText="Publishing…" onClick={onConfirm}>
            Publish
          </Button>
        </FramedDialogFooter>
      </FramedDialogContent>
    </Dialog>
  );
}
