/*
 * Asks whether an unsaved change should be thrown away or uploaded before editing stops. It holds
 * no state and sends no request: the parent opens it, receives the chosen mode and is told when it
 * closes. The session's status and conflict select the sentence that explains what would be lost.
 */
import type { EditSession } from '@corvane/bridge/edit-in-place/editSession.ts';
import type { EditStopMode } from '@corvane/bridge/edit-in-place/requests.ts';
import {
  AlertDialog,
  AlertDialogAction,
  AlertDialogCancel,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '../../ui/index.ts';

interface Props {
  /** As it stood when the user wanted to stop it. */
  session: EditSession;
  isOpen: boolean;
  /**
   * Called for the two actions with their mode. Cancel has no handler of its own here and chooses
   * nothing.
   */
  onChoose: (mode: EditStopMode) => void;
  onClose: () => void;
}

/** Asks what is to become of a save that is not in the bucket, before its session ends. */
export function StopEditingDialog({ session, isOpen, onChoose, onClose }: Props) {
  // A change to open is ignored, and a change to closed is handed to the parent, which owns
  // isOpen.
  return (
    <AlertDialog open={isOpen} onOpenChange={(open) => open || onClose()}>
      <AlertDialogContent className="max-w-lg">
        <AlertDialogHeader>
          <AlertDialogTitle className="wrap-anywhere">Stop editing {session.fileName}?</AlertDialogTitle>
          <AlertDialogDescription>{describeLoss(session)}</AlertDialogDescription>
        </AlertDialogHeader>
        <AlertDialogFooter>
          <AlertDialogCancel>Cancel</AlertDialogCancel>
          <AlertDialogAction variant="destructive" onClick={() => onChoose('discard')}>
            Discard my changes
          </AlertDialogAction>
          <AlertDialogAction onClick={() => onChoose('upload-first')}>
            Upload my changes first
          </AlertDialogAction>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  );
}

function describeLoss({ status, conflict }: EditSession): string {
  // Tested first, so a session that still carries a conflict gets this text even while its status
  // is 'uploading'.
  if (status === 'conflict' || conflict)
    return "Your local save hasn't been uploaded because the object changed on S3. Discarding deletes your local copy.";
  if (status === 'uploading')
    return "Your latest save is uploading to S3 right now. Discarding cancels that upload and deletes your local copy; if the upload finishes first, you'll be told it reached S3.";
  // Covers the remaining statuses, for instance a paused session whose save is still waiting.
  return "Your latest save hasn't been uploaded to S3 yet. Discarding deletes your local copy.";
}
