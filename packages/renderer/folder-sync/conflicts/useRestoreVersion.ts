/*
 * Sends a chosen version of a file to be restored and holds what the view needs meanwhile: the
 * restore under way and the last problem. A local restore goes out directly, while one to the
 * bucket passes a review first. When the reply says the local file was modified, the user is
 * asked, and a yes sends the same wish again with force.
 */
import type { FileVersion, RestoreTarget } from '@corvane/bridge/folder-sync/conflicts.ts';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { useState } from 'react';
import { RequestFailure } from '../../answers/answerOf.ts';
import { messageOf } from '../../answers/messageOf.ts';
import { ReviewDeclined, useChange, useSingleFlight } from '../../requests/index.ts';
import { askToConfirm } from '../../ui/index.ts';
import { addressOf } from '../addressOf.ts';
import { refusable } from '../refusable.ts';
import { profilesKey } from '../useFolderSync.ts';

interface Restore {
  versionId: string;
  target: RestoreTarget;
  /** Overwrites what was changed in the folder since the last sync. */
  force?: boolean;
}

/** Brings earlier versions of a file back, one at a time. `onDone` is called when one is back. */
export function useRestoreVersion(profile: FolderSyncProfile, relPath: string, onDone: () => void) {
  const [restoring, setRestoring] = useState<Restore>();
  const [problem, setProblem] = useState('');
  const change = {
    request: ({ versionId, target, force }: Restore) =>
      refusable(api.folderSyncRestoreFileVersion(profile.id, relPath, versionId, target, force)),
    reason: 'Could not restore version',
    touches: () => [profilesKey],
  };
  const send = useChange(change);
  const sendToBucket = useChange({
    ...change,
    name: 'Rollback',
    // An empty prefix is filtered out, so no stray slash leads the key: "docs" and "a.txt" give
    // "docs/a.txt", no prefix gives "a.txt".
    review: () => ({
      operation: 's3-folder-sync',
      region: profile.region,
      resource: addressOf({ ...profile, s3Prefix: [profile.s3Prefix, relPath].filter(Boolean).join('/') }),
      details: [
        'Copies the selected historical version back to the current S3 key, then restores it locally.',
      ],
    }),
  });

  const { run: restore } = useSingleFlight(async ({ versionId }: FileVersion, target: RestoreTarget) => {
    const wanted = { versionId, target };
    setRestoring(wanted);
    setProblem('');
    try {
      try {
        await (target === 'local' ? send : sendToBucket)(wanted);
      } catch (error) {
        // Only this refusal can be overruled by the user; other errors go on to the outer catch. A
        // no returns without calling onDone, and finally still clears the state.
        if (!(error instanceof RequestFailure) || error.code !== 'LOCAL_MODIFIED') throw error;
        if (!(await askToOverwrite(error.reply))) return;
        // This takes the sender without a review, so a rollback that was already reviewed is not
        // put up again.
        await send({ ...wanted, force: true });
      }
      onDone();
    } catch (error) {
      // Declining the review is the user's own decision and leaves no message.
      if (!(error instanceof ReviewDeclined)) setProblem(messageOf(error, change.reason));
    } finally {
      setRestoring(undefined);
    }
  });
  return { restore, restoring, problem };
}

function askToOverwrite({ error }: { error?: string }): Promise<boolean> {
  return askToConfirm({
    title: 'Overwrite the local file?',
    message: `${error ?? 'The local file has unsynced changes.'}\n\nOverwrite the local file with this version anyway?`,
    confirmLabel: 'Overwrite',
  });
}
