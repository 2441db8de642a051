/*
 * Deletes a key without naming a version, which adds a delete marker in a versioned bucket, and
 * copes with an answer that gets lost. `look` is hooked into the repetition of a request: if the
 * object is gone by then, it stops the repetition with an error. `isMade` tells the final `catch`
 * that this error means success.
 */
import {
  DeleteObjectCommand,
  type DeleteObjectCommandInput,
  type DeleteObjectCommandOutput,
  type S3Client,
} from '@aws-sdk/client-s3';
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { lookBeforeRepeating, withS3CopyRetry } from '../../objects/index.ts';
import { type WriteCondition, writeOnCondition } from '../../writeOnCondition.ts';

/** Writes one delete marker, also when the answer gets lost. */
export async function markDeleted(
  client: () => S3Client,
  { bucketName, key }: ObjectAddress,
  condition: WriteCondition,
  isThere: () => Promise<boolean>,
): Promise<void> {
  let isMade = false;
  const look = async () => {
    // Set before the throw, because the `catch` below sees just an error, possibly wrapped by the
    // client, and goes by this flag.
    isMade = !(await isThere());
    if (isMade) throw new Error('It is deleted already.');
  };
  const repetition = lookBeforeRepeating<DeleteObjectCommandInput, DeleteObjectCommandOutput>(look);
  const remove = ({ IfMatch }: WriteCondition) => {
    // `IfMatch` makes S3 delete the object if its ETag is still the expected one; undefined sends
    // no such header.
    const command = new DeleteObjectCommand({ Bucket: bucketName, Key: key, IfMatch });
    // Each attempt builds a new command, and a command has its own middleware stack, so the hook
    // is added each time.
    command.middlewareStack.use(repetition);
    return client().send(command);
  };
  try {
    await withS3CopyRetry(() => writeOnCondition({ client: client(), bucketName, key }, condition, remove));
  } catch (error) {
    if (!isMade) throw error;
  }
}
