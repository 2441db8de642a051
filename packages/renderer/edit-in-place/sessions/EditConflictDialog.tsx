/*
 * Shows a conflict between a local save and the object on S3, and sends the user's choice to the
 * bridge. The session supplies both ETags and the wording, and a remote ETag of null switches the
 * dialog to the case of a deleted object. The three buttons share one guarded request, so a choice
 * that is under way blocks the others. Closing the dialog chooses nothing: it puts the conflict
 * off in the store, and the parent decides through isOpen whether the dialog stands.
 */
import type { EditSession } from '@corvane/bridge/edit-in-place/editSession.ts';
import type { EditConflictChoice } from '@corvane/bridge/edit-in-place/requests.ts';
import { TriangleAlert } from 'lucide-react';
import { useState } from 'react';
import { useSingleFlight } from '../../requests/index.ts';
import { objectUri } from '../../text/s3Addresses.ts';
import {
  Button,
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
  ExactName,
  focusSurface,
  PropertyRow,
} from '../../ui/index.ts';
import { putOffConflict } from '../editInPlaceStore.ts';
import { editConflictMessage } from './describeSession.ts';
import { useSessionRequest } from './useSessionRequest.ts';

interface Props {
  session: EditSession;
  /**
   * Comes from the parent, which keeps the dialog mounted with its last session while this is
   * false, so that it can fade out with its text intact.
   */
  isOpen: boolean;
}

/** Asks what is to become of a save whose object somebody else has changed meanwhile. */
export function EditConflictDialog({ session, isOpen }: Props) {
  const { id: sessionId, bucket, key, conflict } = session;
  // Null means that the object is gone. A session without conflict data gives undefined here,
  // which does not count as deleted, so the comparison must stay strict.
  const isDeleted = conflict?.remoteEtag === null;
  const resolve = useSessionRequest(
    (input: { sessionId: string; choice: EditConflictChoice }) => api.editInPlaceResolveConflict(input),
    "Couldn't resolve the conflict",
  );
  // Remembers which button was pressed, so that the spinner shows on that one alone. It is never
  // cleared, which does no harm because it counts just while a request is pending.
  const [chosen, setChosen] = useState<EditConflictChoice>();
  const { run, isPending } = useSingleFlight(async (choice: EditConflictChoice) => {
    setChosen(choice);
    await resolve({ sessionId, choice });
  });
  // Props for one button. 'Keep theirs' sets its own disabled after spreading these, because it
  // must also be blocked when there is no remote version to fetch; the order of the two matters
  // there.
  const buttonFor = (choice: EditConflictChoice) => ({
    loading: isPending && chosen === choice,
    disabled: isPending,
    onClick: () => void run(choice),
  });
  // The dialog reports true when it opens, which needs no action, and false when it closes, which
  // puts the conflict off under this session's id.
  return (
    // Where the choice takes long, it goes on without the dialog.
    <Dialog open={isOpen} onOpenChange={(open) => open || putOffConflict(sessionId)}>
      <DialogContent
        // The dialog comes by itself, while the user may be typing.
        onOpenAutoFocus={focusSurface}
      >
        <DialogHeader>
          <DialogTitle>
            <TriangleAlert aria-hidden className="text-warning" />
            Someone else changed this object
          </DialogTitle>
          <DialogDescription className="wrap-anywhere">{editConflictMessage(session)}</DialogDescription>
        </DialogHeader>
        <div>
          <PropertyRow label="Object" value={<ExactName name={objectUri({ bucketName: bucket, key })} />} />
          <PropertyRow label="You opened" value={conflict?.localEtag && `ETag ${conflict.localEtag}`} mono />
          <PropertyRow
            label="Now on S3"
            value={isDeleted ? 'Deleted' : `ETag ${conflict?.remoteEtag}`}
            mono={!isDeleted}
          />
        </div>
        <ul className="grid gap-1 text-muted">
          <li>
            <b>Keep theirs</b> replaces your local file with the version on S3
            {isDeleted && ' (unavailable — the object was deleted)'}.
          </li>
          <li>
            <b>Save mine as copy</b> uploads your file next to it under a new name and keeps editing that
            copy.
          </li>
          <li>
            <b>Overwrite</b> uploads your file over {isDeleted ? 'the deleted key' : 'their version'}.
          </li>
        </ul>
        <DialogFooter>
          <Button variant="outline" {...buttonFor('keep-theirs')} disabled={isPending || isDeleted}>
            Keep theirs
          </Button>
          <Button {...buttonFor('save-copy')}>Save mine as copy</Button>
          <Button variant="destructive" {...buttonFor('overwrite')}>
            Overwrite
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
