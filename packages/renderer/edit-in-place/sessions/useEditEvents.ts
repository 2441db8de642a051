import type { EditEvent } from '@corvane/bridge/edit-in-place/requests.ts';
import { useEffect, useRef } from 'react';
import { useStore } from 'zustand';
import { credentialsStore, untilSessionSettles } from '../../connections/index.ts';
import { objectUri } from '../../text/s3Addresses.ts';
import { shortenName, type ToastRequest, useToast } from '../../ui/index.ts';
import { openTransfersPanel } from '../../window/index.ts';
import { applyEditEvent, editInPlaceStore, readEditSessions } from '../editInPlaceStore.ts';
import { readingTime } from '../readingTime.ts';
import { isPausedWithChanges } from './describeSession.ts';

/** Follows the objects that are open for editing, and tells the user what becomes of his saves. */
export function useEditEvents(): void {
  const { push } = useToast();
  useEffect(() => {
    const end = api.onEditInPlaceEvent((event) => {
      applyEditEvent(event);
      const notice = noticeOf(event);
      if (notice) push({ duration: readingTime(notice.message), ...notice });
    });
    readEditSessions().catch((error) => console.warn('[Edit in place] No list of open objects:', error));
    return end;
  }, [push]);

  const profileName = useStore(credentialsStore, (state) => state.profileName);
  const waiting = useStore(
    editInPlaceStore,
    // Who signs in as somebody else knows why his sessions are paused, and hears of them once he is back.
    ({ sessions }) =>
      sessions.filter(
        (session) =>
          isPausedWithChanges(session) &&
          (session.pausedBy !== 'identity' || session.profile === profileName),
      ).length,
  );
  const isWarned = useRef(false);
  useEffect(() => {
    if (waiting === 0) isWarned.current = false;
    if (waiting === 0 || isWarned.current) return;
    let isPast = false;
    // Who is about to leave an account is not told of what pauses there.
    void untilSessionSettles().then(() => {
      if (isPast) return;
      isWarned.current = true;
      push({
        variant: 'warning',
        title: `${waiting === 1 ? '1 edit session is' : `${waiting} edit sessions are`} paused with unsaved changes`,
        message:
          'Your saves are kept on this computer and are not on S3 yet. Resume the session to upload them.',
        duration: 15_000,
        action: { label: 'Review', onClick: openTransfersPanel },
      });
    });
    return () => {
      isPast = true;
    };
  }, [waiting, push]);
}

function noticeOf({ type, session, message }: EditEvent): (ToastRequest & { message: string }) | undefined {
  const name = shortenName(session.fileName);
  const place = `${name} → ${objectUri({ bucketName: session.bucket, key: session.key })}`;
  switch (type) {
    case 'error':
      return {
        variant: 'error',
        title: `Edit in place: ${name}`,
        message: message || session.lastError || 'Something went wrong.',
      };
    case 'uploaded':
      return {
        variant: 'success',
        title: 'Saved to S3',
        message: message ? `${message} ${place}` : place,
      };
    case 'started':
      return message
        ? { title: `Editing ${name}`, message }
        : {
            variant: 'success',
            title: `Editing ${name}`,
            message: 'Saves upload back to S3. Stop the session from the Transfers panel.',
          };
    case 'resolved':
      return message ? { variant: 'success', title: `Editing ${name}`, message } : undefined;
    case 'moved': {
      const address = objectUri({ bucketName: session.bucket, key: session.key });
      return { title: `${name} has moved`, message: `What you save in it goes to ${address} from now on.` };
    }
    case 'stopped':
      return message ? { title: `Stopped editing ${name}`, message } : undefined;
    case 'paused':
      return message ? { title: `Paused editing ${name}`, message } : undefined;
    default:
      return undefined;
  }
}
