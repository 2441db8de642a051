/*
 * Connects the service that moves folders to the window and to the program's background work.
 * Requests from the window become calls of one `PrefixMoveService`, and their outcome goes back
 * wrapped by `answer` or `answerCoded`. Progress takes the other way: that of a job is pushed to
 * the main window, that of a plan to the page that asked for it.
 */
import { folderMoveEvents, folderMoveRequests } from '@corvane/bridge/objects/folderMoves.ts';
import type { RequestRegistry, ShellWindow } from '@corvane/shell';
import type { BackgroundWork } from '../../connections/index.ts';
import { answer, answerCoded } from '../../requests/answer.ts';
import { push, registerHandlers } from '../../requests/bridge.ts';
import { PrefixMoveService, type PrefixMoveServices } from './jobs/prefixMoveService.ts';

interface PrefixMoveOptions extends Omit<PrefixMoveServices, 'emit'> {
  work: Pick<BackgroundWork, 'register' | 'listMirrors' | 'listJobPlaces' | 'tellMoved' | 'tellOwnedChanged'>;
  getMainWindow(): ShellWindow | null;
  /** Whether the signed-in profile allows changes. */
  mayChange(): boolean;
}

/** Answers the window's requests to rename and move folders, and keeps it informed of them. */
export function registerPrefixMoveIPCHandlers(requests: RequestRegistry, options: PrefixMoveOptions): void {
  const { work, getMainWindow } = options;
  const moves = new PrefixMoveService({
    ...options,
    // The window is looked up at each event, as it may be gone or another one by then; without
    // one, `push` gets undefined for the page.
    emit: (job) => push(getMainWindow()?.page, folderMoveEvents.onPrefixMoveProgress, job),
  });
  // What follows the spread replaces members of the same name that `asOwner` gives, so these must
  // stay below it.
  work.register({
    ...moves.asOwner('folder-moves', {
      phrase: 'folder moves',
      rank: 6,
      outcome: 'Folder moves can be resumed later.',
      ifLeft:
        'A folder move stops halfway: until you are back, a part of the folder is at its new place and the rest at the old one.',
    }),
    onIdentityChanged: () => moves.leave(),
    // The right to change is asked when work resumes, not when this is registered; without it
    // nothing goes on.
    resume: () => (options.mayChange() ? moves.goOn() : undefined),
    listOwned: () => moves.listOwned(),
    listHalfUploads: () => moves.listHalfUploads(),
    listJobPlaces: () => moves.listJobPlaces(),
  });
  registerHandlers(
    requests,
    folderMoveRequests,
  )({
    prefixMovePlan: (request, { page }) =>
      answerCoded('Could not plan the move', async () => {
        // Bucket and folder go along with each count as the request gave them, so the page can
        // tell which plan it belongs to.
        const { bucketName, sourcePrefix } = request;
        const plan = await moves.plan(request, (counted) =>
          push(page, folderMoveEvents.onPrefixMovePlanProgress, { bucketName, sourcePrefix, ...counted }),
        );
        return { plan };
      }),
    prefixMoveStart: (request) =>
      answerCoded('Could not start the move', async () => ({ job: await moves.startFromPlan(request) })),
    prefixMoveList: () => answer('Could not read the moves', () => ({ jobs: moves.listJobs() })),
    prefixMoveHalt: (id) =>
      answer('Could not pause the move', async () => ({ job: await moves.halt(String(id)) })),
    prefixMoveResume: (id) =>
      answer('Could not resume the move', async () => ({ job: await moves.start(String(id)) })),
    prefixMoveRetryFailures: (id) =>
      answer('Could not retry the move', async () => ({ job: await moves.retryFailures(String(id)) })),
    prefixMoveDiscard: (id) =>
      answer('Could not discard the move', async () => {
        const warning = await moves.discard(String(id));
        // Told once the discard has gone through; if that fails, the error skips this and goes to
        // `answer`.
        work.tellOwnedChanged();
        return { warning };
      }),
    prefixMoveClearFinished: () =>
      answer('Could not clear the moves', () => ({ removed: moves.clearFinished() })),
  });
}
