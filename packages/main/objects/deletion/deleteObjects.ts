/*
 * Deletes a list of keys with one call and answers how many went and which were refused.
 * Unfinished work on the same objects is looked for first, since nothing can be taken back
 * afterwards. The bucket's versioning is asked for alongside, to add a warning to the answer.
 */
import type { DeleteObjectsResult } from '@corvane/bridge/objects/browsing.ts';
import { holdClient } from '../../connections/index.ts';
import { failureOf, refuse } from '../../requests/answer.ts';
import { isFilled } from '../../requests/inputs.ts';
import { deleteKeys, MAX_KEYS_PER_DELETE } from '../../s3/deleteKeys.ts';
import { refuseMeeting } from '../../s3/places/refuseMeeting.ts';
import { versioningOf } from '../../s3/versioning.ts';
import { type DeletionServices, deletionOfFiles } from './findUnfinishedWork.ts';

/** Deletes chosen objects. */
export async function deleteObjects(
  services: DeletionServices,
  { bucketName, keys }: { bucketName: string; keys: string[] },
): Promise<DeleteObjectsResult> {
  if (!isFilled(bucketName)) return refuse('bucketName is required.');
  if (!Array.isArray(keys) || keys.length === 0) return refuse('keys array must not be empty.');
  // A longer list is refused whole, not cut: of 1,001 keys none is deleted.
  if (keys.length > MAX_KEYS_PER_DELETE) {
    return refuse(`keys array exceeds AWS limit of ${MAX_KEYS_PER_DELETE} objects per call.`);
  }
  try {
    // Only the bucket's name is trimmed. Blanks at the ends of a key belong to it.
    const bucket = bucketName.trim();
    const client = holdClient(services);
    await refuseMeeting(services.work, deletionOfFiles(services, bucket, keys));
    const [versioning, { deleted, errors }] = await Promise.all([
      // The versioning only decides about a hint.
      versioningOf(client(), bucket).catch(() => undefined),
      deleteKeys(
        client,
        bucket,
        keys.map((Key) => ({ Key })),
      ),
    ]);
    const reply = {
      deleted,
      ...(versioning === 'Enabled' && {
        versioningWarning:
          'This bucket has versioning enabled. Deleting objects will create delete markers, not permanently remove them.',
      }),
    };
    // One refused key is enough for `success: false`, but `deleted` still tells what went: 2 of 3,
    // for instance.
    return errors.length > 0 ? { success: false, ...reply, errors } : { success: true, ...reply };
  } catch (error) {
    return failureOf(error, 'Unknown error deleting objects.');
  }
}
