import type { RestoreTarget } from '@corvane/bridge/folder-sync/conflicts.ts';
import type { Outcome } from '@corvane/bridge/folder-sync/outcome.ts';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { isFailedCondition } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { copyVersion } from '../../s3/copying/copyVersion.ts';
import { findObject, headObject, type ObjectHead } from '../../s3/findObject.ts';
import { isObjectArchived } from '../../s3/restoreHeader.ts';
import { keepNullVersion } from '../../s3/versioning.ts';
import { conditionToReplace } from '../../s3/writeOnCondition.ts';
import { type ActionParts, actOnFolder, type FolderAction } from '../conflicts/folderAction.ts';
import { readLocalFile } from '../conflicts/localFile.ts';
import { LocalChangeError } from '../steps/receiveFile.ts';
import { keyOf } from '../steps/step.ts';

export interface RestoreOrder {
  relPath: string;
  versionId: string;
  target: RestoreTarget;
  /** Whether local changes may be lost that are not in the bucket. */
  isForced: boolean;
}

type RestoreOutcome = Outcome & { code?: 'LOCAL_MODIFIED' };

/** There are local changes that the user would lose: they may agree to that. */
class LocalEditsError extends Error {}

const wording = { unsafe: 'Unsafe restore path', unreadable: 'Could not read the local file' };

/** Brings an earlier version of a file back to the profile's folder, and to the bucket when that is wanted. Never fails. */
export async function restoreFileVersion(
  parts: ActionParts,
  profile: FolderSyncProfile,
  order: RestoreOrder,
): Promise<RestoreOutcome> {
  let lacks: string | undefined;
  try {
    const restored = await actOnFolder(parts, profile, async (action) => {
      try {
        lacks = await restore(action, order);
      } catch (error) {
        action.control.signal.throwIfAborted();
        throw error;
      }
    });
    if (!restored) return { ok: false, error: 'Wait for the active transfer to finish' };
  } catch (error) {
    const isEdited = error instanceof LocalEditsError || error instanceof LocalChangeError;
    return { ok: false, error: messageOf(error), ...(isEdited && { code: 'LOCAL_MODIFIED' }) };
  }
  if (lacks) parts.events.error(profile.id, `“${order.relPath}” was restored in S3 without ${lacks}.`);
  return { ok: true };
}

/** Answers what the new object in the bucket lacks of the version. */
async function restore(action: FolderAction, order: RestoreOrder): Promise<string | undefined> {
  const { scope, control } = action;
  const { client, profile, store } = scope;
  const { relPath, versionId, target, isForced } = order;
  const readLocal = () => readLocalFile(scope, relPath, wording, control.signal);
  const local = await readLocal();
  const synced = store.hashCaches.getHashEntry(profile.id, relPath);
  if (local.found && local.found.md5 !== synced?.md5 && !isForced) {
    throw new LocalEditsError(
      'The local file has changes that have not been synced. Restoring would overwrite them; sync or back them up first, or restore with force.',
    );
  }

  const key = keyOf(scope, relPath);
  const current = await findObject(client, profile.bucketName, key);
  const isCurrent = current !== undefined && (current.VersionId ?? 'null') === versionId;
  const version = isCurrent ? current : await headObject(client, profile.bucketName, key, versionId);
  const { ETag: eTag, ContentLength: size = 0 } = version;
  if (!eTag) throw new Error('S3 did not return a revision for the selected version');
  if (isObjectArchived(version))
    throw new Error('This version is in an archive. Restore it there first, then try again.');

  // What the bucket has by then: neither side changes the other before one of them changes again.
  let inStepWith = current?.ETag;
  let lacks: string | undefined;
  const copyBack = async () => {
    if ((await readLocal()).found?.md5 !== local.found?.md5) throw new LocalChangeError();
    const copied = await makeCurrent(action, { key, versionId }, current);
    inStepWith = copied.ETag;
    lacks = copied.lacks;
  };
  await action.receive(
    {
      relPath,
      wanted: { key, eTag, size, versionId: isCurrent ? undefined : versionId },
      path: local.path,
      replaced: local.found,
      restoresNotes: false,
      ...(target === 'remote-and-local' && !isCurrent && { beforePlacing: copyBack }),
    },
    () => inStepWith,
  );
  return lacks;
}

/** Makes a copy of a version the newest one, unless somebody has written the object since it was looked at. */
async function makeCurrent(
  { scope, control }: FolderAction,
  { key, versionId }: { key: string; versionId: string },
  current: ObjectHead | undefined,
) {
  const { client, bucket } = scope;
  const { bucketName } = scope.profile;
  // The copy would take the place of an older version.
  if (versionId !== 'null' && (await bucket.isSuspended(client, bucketName)))
    await keepNullVersion(client, { bucketName, key });
  const beforeWriting = async () => {
    control.signal.throwIfAborted();
    return conditionToReplace(current);
  };
  try {
    return await copyVersion(
      client,
      { bucketName, key, versionId },
      { readAcl: bucket.readAcl, beforeWriting },
    );
  } catch (error) {
    if (!isFailedCondition(error)) throw error;
    throw codedError(
      'PreconditionFailed',
      'The object was changed in S3 meanwhile, so nothing was restored. Look at its versions again.',
    );
  }
}
