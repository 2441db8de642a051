import type { BucketVersioningStatus, S3Client } from '@aws-sdk/client-s3';
import type { CodedFailure } from '@corvane/bridge/failure.ts';
import type { CopyRequest, RenameResult } from '@corvane/bridge/objects/browsing.ts';
import { type SessionClients, uninterrupted } from '../../connections/index.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { failureOf, refuse } from '../../requests/answer.ts';
import { isSameETag } from '../eTags.ts';
import { findObject } from '../findObject.ts';
import type { MovedObject } from '../places/movedObject.ts';
import { inTurn } from '../settings/inTurn.ts';
import { hasOwnVersion, keepNullVersion, versioningOf } from '../versioning.ts';
import { type CopyOutcome, copyS3Object, destinationExists } from './copyObject.ts';
import { type CopyOptions, isComplete } from './copyTask.ts';
import { removeSource } from './removeSource.ts';

interface RenameOptions extends Pick<CopyOptions, 'onProgress' | 'limits'> {
  /** Hears that the object has its new key, and only that. */
  onMoved?(move: Pick<MovedObject, 'from' | 'to'>): void;
}

/** Gives an object a new key: copies it, and deletes it under its old one if nothing of it would be lost. */
export async function renameObject(
  clients: SessionClients,
  request: CopyRequest,
  options: RenameOptions = {},
): Promise<RenameResult> {
  if (!isComplete(request)) return refuse('bucketName, sourceKey, and destinationKey are required.');
  const { sourceKey, destinationKey } = request;
  if (sourceKey === destinationKey) return refuse('Source and destination keys must differ.');
  const bucketName = request.bucketName.trim();
  let client: S3Client;
  try {
    client = clients.getClient();
  } catch (error) {
    return failureOf(error, cannotCheck);
  }
  // Ceph overlooks that a copy is to replace nothing, so two at once would both find the name free.
  return await inTurn('name', { bucketName, key: destinationKey }, () =>
    renameIfFree(client, { bucketName, sourceKey, destinationKey }, options),
  );
}

const cannotCheck = 'Failed to check whether destination key already exists.';

async function renameIfFree(
  client: S3Client,
  { bucketName, sourceKey, destinationKey }: CopyRequest,
  options: RenameOptions,
): Promise<RenameResult> {
  let versioning: BucketVersioningStatus | undefined;
  try {
    const [status, taken] = await Promise.all([
      versioningOf(client, bucketName),
      findObject(client, bucketName, destinationKey),
    ]);
    if (taken) return destinationExists;
    versioning = status;
    if (versioning === 'Suspended') await keepNullVersion(client, { bucketName, key: destinationKey });
  } catch (error) {
    return failureOf(error, cannotCheck);
  }

  const copied = await copyS3Object(
    client,
    { bucketName, sourceKey, destinationKey },
    { ...options, failIfExists: true, isSuspended: async () => versioning === 'Suspended' },
  );
  if (!copied.success) return { ...copied, code: copied.code ?? 'CopyFailed' };
  const doubt = copied.lacks
    ? ` without ${copied.lacks}`
    : copied.isUnsure && ", as far as can be told: the server's answer was lost";
  const outcome = doubt
    ? kept(`Object was copied to '${destinationKey}'${doubt}. The original '${sourceKey}' was kept.`)
    : // On the client of the copy: somebody else may have signed in meanwhile.
      await removeOldKey(client, { bucketName, sourceKey, destinationKey }, copied, versioning);
  if (!('error' in outcome || outcome.isOriginalKept))
    options.onMoved?.({
      from: { bucketName, key: sourceKey, eTag: copied.source.ETag },
      to: { bucketName, key: destinationKey, eTag: copied.ETag, versionId: copied.VersionId },
    });
  return 'error' in outcome ? outcome : { success: true, newKey: destinationKey, ...outcome };
}

const replacedMeanwhile =
  'Somebody else has used that name at the same moment, so the object keeps its old one. Choose another name.';

type Outcome = Pick<RenameResult & { success: true }, 'warning' | 'isOriginalKept'>;

const kept = (warning: string): Outcome => ({ warning, isOriginalKept: true });

/** Answers what is worth knowing of it, or that the copy is not there any more: then the object keeps its old key. */
async function removeOldKey(
  client: S3Client,
  { bucketName, sourceKey, destinationKey }: CopyRequest,
  { source, ETag }: Pick<Extract<CopyOutcome, { success: true }>, 'source' | 'ETag'>,
  versioning: BucketVersioningStatus | undefined,
): Promise<Outcome | CodedFailure> {
  // Where conditions are overlooked, another computer may have found the same name free, and replaced the copy.
  const checkCopy = async () => {
    const copy = await findObject(client, bucketName, destinationKey);
    if (!copy || !isSameETag(copy.ETag, ETag)) throw codedError('DestinationExists', replacedMeanwhile);
  };
  const beforeDeleting = client.config.isCustomEndpoint ? checkCopy : undefined;
  try {
    const isGone = await uninterrupted(async () => {
      // The original's deletion would take the place of an older version.
      if (versioning === 'Suspended' && hasOwnVersion(source))
        await keepNullVersion(client, { bucketName, key: sourceKey });
      return await removeSource(client, bucketName, sourceKey, source, { beforeDeleting });
    });
    if (!isGone) {
      return kept(
        `Object was copied to '${destinationKey}', but the original '${sourceKey}' has been changed since and was kept.`,
      );
    }
    if (versioning !== 'Enabled') return {};
    return {
      warning: `Bucket versioning is enabled — the original '${sourceKey}' is retained as a previous version. Use the Versions browser to permanently remove it.`,
    };
  } catch (error) {
    if (hasCode(error, 'DestinationExists')) return refuse(replacedMeanwhile, 'DestinationExists');
    const reason = messageOf(error) || 'unknown error';
    return kept(
      `Object was copied to '${destinationKey}' but the original '${sourceKey}' could not be deleted (${reason}). Please remove it manually.`,
    );
  }
}
