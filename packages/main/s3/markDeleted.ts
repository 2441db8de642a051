import {
  DeleteObjectCommand,
  type DeleteObjectCommandInput,
  type DeleteObjectCommandOutput,
  type S3Client,
} from '@aws-sdk/client-s3';
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { withS3CopyRetry } from './copying/copyRetry.ts';
import { lookBeforeRepeating } from './copying/lookBeforeRepeating.ts';
import { type WriteCondition, writeOnCondition } from './writeOnCondition.ts';

/** What is at a key before a write. */
export interface Found {
  isThere: boolean;
  /** The condition on which the object may be replaced. */
  condition: WriteCondition;
}

/**
 * Writes one delete marker, also when the answer gets lost, and tells whether there was anything to delete. `find` looks for
 * that, and fails where it must not be deleted.
 */
export async function markDeleted(
  client: () => S3Client,
  { bucketName, key }: ObjectAddress,
  find: () => Promise<Found>,
): Promise<boolean> {
  const { isThere, condition } = await withS3CopyRetry(find);
  if (!isThere) return false;
  let isMade = false;
  const look = async () => {
    isMade = !(await find()).isThere;
    if (isMade) throw new Error('It is deleted already.');
  };
  const repetition = lookBeforeRepeating<DeleteObjectCommandInput, DeleteObjectCommandOutput>(look);
  const remove = ({ IfMatch }: WriteCondition) => {
    const command = new DeleteObjectCommand({ Bucket: bucketName, Key: key, IfMatch });
    command.middlewareStack.use(repetition);
    return client().send(command);
  };
  try {
    await withS3CopyRetry(() => writeOnCondition({ client: client(), bucketName, key }, condition, remove));
  } catch (error) {
    if (!isMade) throw error;
  }
  return true;
}
