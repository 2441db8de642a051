/*
 * Connects edit sessions with the window's requests and with the app's background work. One
 * `EditSessions` object serves both, so a request and a pause act on the same sessions. Handlers
 * check their input first and answer with a refusal where it is wrong; otherwise the reply of the
 * sessions goes back as it is. The sweep of old folders starts at once and nobody waits for it:
 * its failure is only logged.
 */
import {
  EDIT_CONFLICT_CHOICES,
  EDIT_STOP_MODES,
  editRequests,
} from '@corvane/bridge/edit-in-place/requests.ts';
import type { RequestRegistry } from '@corvane/shell';
import type { BackgroundWork } from '../../connections/index.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { refuse } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { isFilled, isKey } from '../../requests/inputs.ts';
import type { EditServices } from './editServices.ts';
import { EditSessions } from './editSessions.ts';

const invalid = (error: string) => refuse(error, 'INVALID_INPUT');
const noSession = () => invalid('A valid session id is required.');

/** Lets the window open objects in the user's own programs. */
export function registerEditInPlace(
  requests: RequestRegistry,
  { work, ...services }: EditServices & { work: Pick<BackgroundWork, 'register'> },
): void {
  const sessions = new EditSessions(services);
  sessions
    .sweep()
    .catch((error) => console.warn('[editInPlace] Old folders are still there:', messageOf(error)));
  work.register({
    name: 'editInPlace',
    stop: () => sessions.pauseAll(),
    resume: () => sessions.restore(),
    onIdentityChanged: () => sessions.pauseForeign(),
    onObjectMoved: (move) => sessions.follow(move),
    // Answers nothing when all is on S3. With a.txt and b.txt unsynced, the phrase ends in
    // "(a.txt, b.txt)".
    describeWork() {
      const names = sessions.unsyncedSessionNames();
      return names.length > 0
        ? {
            phrase: `edit-in-place changes not yet on S3 (${names.join(', ')})`,
            rank: 9,
            outcome: 'Edited files are kept on this computer: resume them after the next start.',
          }
        : undefined;
    },
    suspend: () => sessions.close(),
  });
  registerHandlers(
    requests,
    editRequests,
  )({
    editInPlaceStart(input) {
      // A request without input is treated like one without a bucket, and so refused instead of
      // throwing here.
      const { bucket, key } = input ?? {};
      if (!isFilled(bucket)) return invalid('A valid bucket name is required.');
      if (!isKey(key)) return invalid('A valid object key is required.');
      // By convention such a key stands for a folder. It gets a code of its own, apart from
      // invalid input.
      if (key.endsWith('/'))
        return refuse("Folders can't be edited in place. Open a file instead.", 'FOLDER');
      return sessions.start({ bucket, key });
    },
    editInPlaceList: () => ({ success: true, sessions: sessions.list() }),
    editInPlaceStop(input) {
      const { sessionId, mode } = input ?? {};
      if (!isFilled(sessionId)) return noSession();
      // A mode may be left out: `endWork` then refuses to drop changes that are still pending.
      if (mode && !EDIT_STOP_MODES.includes(mode)) {
        return invalid(`mode must be one of ${EDIT_STOP_MODES.join(', ')}.`);
      }
      return sessions.stop(sessionId, mode);
    },
    editInPlaceResume: (input) =>
      isFilled(input?.sessionId) ? sessions.resume(input.sessionId) : noSession(),
    editInPlaceResolveConflict(input) {
      const { sessionId, choice } = input ?? {};
      if (!isFilled(sessionId)) return noSession();
      // Unlike a stop mode, a choice is required: undefined is not in the list and is refused.
      if (!EDIT_CONFLICT_CHOICES.includes(choice)) {
        return invalid(`choice must be one of ${EDIT_CONFLICT_CHOICES.join(', ')}.`);
      }
      return sessions.resolveConflict(sessionId, choice);
    },
  });
}
