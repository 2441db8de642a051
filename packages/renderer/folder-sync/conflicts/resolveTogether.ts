import type { BulkOutcome, ConflictChoice, SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import { answerOf } from '../../answers/answerOf.ts';
import { formatCount } from '../../text/formatNumbers.ts';

/** The main process takes no more at a time. */
const mostAtOnce = 500;
const mostReasons = 3;

/** Decides conflicts of one profile alike. Fails when that is not possible for all, and says for how many it was. */
export async function resolveTogether(
  conflicts: readonly SyncConflict[],
  choice: ConflictChoice,
  done = 'resolved',
): Promise<object> {
  let resolved = 0;
  const failed: BulkOutcome['failed'] = [];
  for (let at = 0; at < conflicts.length; at += mostAtOnce) {
    const batch = conflicts.slice(at, at + mostAtOnce);
    const relPaths = batch.map(({ relPath }) => relPath);
    const request = api.folderSyncResolveConflictsBulk(batch[0]!.profileId, relPaths, choice, batch);
    const outcome = await answerOf(request);
    resolved += outcome.resolved;
    failed.push(...outcome.failed);
    // What is in the way of all is in the way of the others, too.
    if (outcome.resolved === 0) break;
  }
  if (failed.length === 0) return {};
  const reasons = failed
    .slice(0, mostReasons)
    .map(({ relPath, error }) => [relPath, error].filter(Boolean).join(': '));
  throw new Error(
    [`${formatCount(resolved)} ${done}; ${formatCount(failed.length)} failed`, ...reasons].join('\n'),
  );
}
