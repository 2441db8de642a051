/*
 * Settles a conflict in favour of the local side. Where the file is still there, nothing is sent
 * here: the decision goes to the approved uploads and the conflict is cleared, which leaves the
 * sending to the next run. Where the file is gone, its absence has to count as a real deletion,
 * and the profile's setting and the active profile's guard have to agree, before the object is
 * deleted. Each refusal throws before the conflict is settled, so it stays recorded.
 */
import type { SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { activeProfile } from '../../workbench/index.ts';
import type { ApprovedUploads } from '../push/approvedUploads.ts';
import { removeRemotely } from '../steps/removeRemotely.ts';
import { keyOf } from '../steps/step.ts';
import type { FolderAction } from './folderAction.ts';
import { describeObstacle } from './localFile.ts';
import { inDoubt, localChange, wording } from './refusals.ts';

/** Lets the next run send the local file; or deletes the object, where the file was deleted. */
export async function keepLocal(
  action: FolderAction,
  conflict: SyncConflict,
  approvedUploads: Pick<ApprovedUploads, 'add'>,
): Promise<void> {
  const { folder } = action.scope;
  // A check that fails must not pass for an absent file, since absence leads on to deleting the
  // object.
  const isPresent = await folder.isPresent(conflict.relPath).catch((error) => {
    throw inDoubt(error);
  });
  if (!isPresent) return await keepDeletion(action, conflict);
  // Settling without an entry forgets the path and clears the conflict, so this approval is all
  // that remains of the decision.
  approvedUploads.add(conflict);
  await action.settle(conflict.relPath);
}

async function keepDeletion(action: FolderAction, conflict: SyncConflict): Promise<void> {
  const { scope, control } = action;
  const { services, store, profile } = scope;
  const { relPath, kind, remoteEtag: eTag } = conflict;
  if (kind === 'remote-deleted') return await action.settle(relPath);
  await assertDeleted(action, relPath);
  if (!profile.deleteRemoteOnLocalDelete) {
    throw new Error(
      'The local file was deleted, but this profile does not mirror local deletes to S3, so keeping the local side would leave the remote file to be downloaded again. Choose Keep remote to restore it, or enable "delete remote on local delete" first.',
    );
  }
  if (!eTag) {
    throw new Error(
      'The reviewed remote revision is unknown; refresh the conflict before deleting the remote file',
    );
  }
  const check = services.workbench.profiles.check(
    activeProfile(services.workbench),
    'folderSync:resolveConflictDelete',
    `s3://${profile.bucketName}/${keyOf(scope, relPath)}`,
  );
  if (!check.allowed)
    throw new Error(check.error || 'Deleting the remote file is blocked by the active profile guard.');

  // No local file is left to describe, hence the blank fields. What counts is the ETag, which
  // names the revision that the user saw.
  const reviewed = { relPath, cached: { size: 0, mtimeMs: 0, md5: '', eTag } };
  const removal = await removeRemotely(scope, reviewed, control).catch((error) => {
    throw new Error(`Could not delete the remote file: ${messageOf(error)}`, { cause: error });
  });
  // The newer state takes the place of the recorded conflict, so that the next decision is about
  // what is there now.
  if (removal.kind === 'conflict') {
    store.conflicts.recordConflict(removal.conflict);
    throw new Error(
      'The remote file changed again after this conflict was detected; it was not deleted. Refresh and review it again.',
    );
  }
  if (removal.kind !== 'removed') throw new Error(localChange);
  await action.noteRemoteDeletion(relPath);
}

/** Fails for a file that is not there because it never was: that says nothing about its object. */
async function assertDeleted({ scope }: FolderAction, relPath: string): Promise<void> {
  const { store, profile, places } = scope;
  const place = await places.find(relPath);
  if (place.kind === 'refused') throw new Error(`${wording.unsafe}: ${place.reason}`);
  if (store.hashCaches.getHashEntry(profile.id, relPath)) return;
  // A free place has no obstacle and gets the general advice; a folder in the way gets the advice
  // to rename it.
  const advice = describeObstacle(place) ?? 'Choose Keep S3 to bring it here.';
  throw new Error(`The S3 version was never in this folder, so it was not deleted. ${advice}`);
}
