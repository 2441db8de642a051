import type { EditSession } from '@corvane/bridge/edit-in-place/editSession.ts';
import type { EditStopMode } from '@corvane/bridge/edit-in-place/requests.ts';
import { RequestFailure } from '../../answers/answerOf.ts';
import { messageOf } from '../../answers/messageOf.ts';
import { useChange } from '../../requests/index.ts';
import { useToast } from '../../ui/index.ts';
import { askAboutConflict } from '../editInPlaceStore.ts';
import { readingTime } from '../readingTime.ts';

/** Ends a session. Without a mode, one with a save that is not in the bucket goes on, and the user is to be asked. */
export function useStopEditing({ id: sessionId }: EditSession, ask: () => void) {
  const { push } = useToast();
  const stop = useChange({
    request: (mode: EditStopMode | undefined) => api.editInPlaceStop({ sessionId, mode }),
  });
  return async (mode?: EditStopMode): Promise<void> => {
    try {
      await stop(mode);
    } catch (error) {
      const code = error instanceof RequestFailure ? error.code : undefined;
      // The session has ended in another way meanwhile.
      if (code === 'NOT_FOUND') return;
      if (code === 'PENDING_CHANGES') return ask();
      if (code === 'CONFLICT') askAboutConflict(sessionId);
      const message = `${messageOf(error, 'Try again.')} Your local copy was kept.`;
      push({ variant: 'error', title: "Couldn't stop editing", message, duration: readingTime(message) });
    }
  };
}
