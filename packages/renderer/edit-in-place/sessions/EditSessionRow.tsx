/*
 * Shows one editing session as a list row and offers the actions that fit its status: resolve a
 * conflict, resume or retry, and stop. Resuming and stopping each run through their own guard,
 * whose pending state drives the button's spinner. Stopping asks first if there is unsaved work;
 * the answer from the dialog then goes through the same stop call as a direct stop, with a mode
 * added. Resolving just asks the store to bring up the conflict, whose dialog is rendered
 * elsewhere.
 */
import type { EditSession } from '@corvane/bridge/edit-in-place/editSession.ts';
import type { EditStopMode } from '@corvane/bridge/edit-in-place/requests.ts';
import { visibleName, visibleText } from '@corvane/bridge/visibleText.ts';
import { FilePen } from 'lucide-react';
import { useState } from 'react';
import { useSingleFlight } from '../../requests/index.ts';
import { objectUri } from '../../text/s3Addresses.ts';
import { Badge, Button, ItemName } from '../../ui/index.ts';
import { askAboutConflict } from '../editInPlaceStore.ts';
import {
  editSessionHasUnsavedWork,
  editSessionStatusLabel,
  editSessionStatusVariant,
} from './describeSession.ts';
import { StopEditingDialog } from './StopEditingDialog.tsx';
import { useResumeEditSession } from './useSessionRequest.ts';
import { useStopEditing } from './useStopEditing.ts';

/** An object that is open for editing, with what can be done about it. */
export function EditSessionRow({ session }: { session: EditSession }) {
  const {
    id,
    bucket,
    key,
    fileName,
    localPath,
    status,
    pausedReason,
    lastError,
    waiting,
    notes = [],
  } = session;
  // Used for the labels that a screen reader reads, so that the buttons of several rows can be
  // told apart by file.
  const name = visibleName(fileName);
  const uri = objectUri({ bucketName: bucket, key });
  // What the session waits for comes first, then the reason for the pause or the last error, and
  // the notes last. A paused session without a reason goes straight to its notes, not to its last
  // error. With no notes the join gives an empty text, and the paragraph is left out.
  const remark = waiting ?? (status === 'paused' ? pausedReason : lastError) ?? notes.join(' ');

  const resumeSession = useResumeEditSession();
  // Serves both Resume and Retry: the two differ in their label, not in the request.
  const resume = useSingleFlight(() => resumeSession(id));
  /** What the user is asked about, as it stood then. */
  const [asked, setAsked] = useState({ session, isOpen: false });
  // Keeps a copy of the session as it is now, so that the dialog's text does not change when an
  // upload ends or a conflict arises while the user is reading. Closing changes isOpen alone and
  // leaves that session in place.
  const ask = () => setAsked({ session, isOpen: true });
  // Takes the live session, not the copy that the dialog shows, and gets ask as well, so that the
  // stop itself can bring the dialog up.
  const stopSession = useStopEditing(session, ask);
  // The mode is left out when Stop is pressed with nothing unsaved; the dialog passes 'discard' or
  // 'upload-first'.
  const stop = useSingleFlight((mode?: EditStopMode) => stopSession(mode));

  return (
    // The keyboard goes on from here when its button is gone.
    <li tabIndex={-1} className="-outline-offset-2 flex gap-2.5 px-3 py-2">
      <FilePen aria-hidden className="mt-1.5 size-4 shrink-0 text-muted" />
      <div className="min-w-0 flex-1">
        <div className="flex items-center gap-2">
          <div className="min-w-0 flex-1 font-medium" title={visibleName(`${uri} — ${localPath}`)}>
            <ItemName name={fileName} />
          </div>
          <Badge variant={editSessionStatusVariant[status]}>{editSessionStatusLabel(session)}</Badge>
          {status === 'conflict' && (
            <Button size="sm" aria-label={`Resolve ${name}`} onClick={() => askAboutConflict(id)}>
              Resolve
            </Button>
          )}
          {(status === 'paused' || status === 'error') && (
            <Button
              variant="outline"
              size="sm"
              aria-label={status === 'paused' ? `Resume editing ${name}` : `Retry ${name}`}
              loading={resume.isPending}
              onClick={() => void resume.run()}
            >
              {status === 'paused' ? 'Resume' : 'Retry'}
            </Button>
          )}
          <Button
            variant="outline"
            size="sm"
            aria-label={`Stop editing ${name}`}
            loading={stop.isPending}
            onClick={() => (editSessionHasUnsavedWork(session) ? ask() : void stop.run())}
          >
            Stop
          </Button>
        </div>
        <div className="text-muted text-xs">
          <ItemName name={uri} />
        </div>
        {remark && <p className="wrap-anywhere text-muted text-xs">{visibleText(remark)}</p>}
      </div>
      <StopEditingDialog
        {...asked}
        onClose={() => setAsked({ ...asked, isOpen: false })}
        onChoose={(mode) => void stop.run(mode)}
      />
    </li>
  );
}
