import type { S3Client } from '@aws-sdk/client-s3';
import { codedError } from '../codedError.ts';
import { type WriteCondition, writeOnCondition } from '../writeOnCondition.ts';
import { findObject } from './findObject.ts';

/**
 * Writes an object unless its key is taken, which fails as S3 does for a condition. Servers other than AWS may
 * overlook the condition, so there the key is looked at right before.
 */
export async function writeIfFree<Result>(
  client: S3Client,
  bucketName: string,
  key: string,
  write: (condition: WriteCondition) => Promise<Result>,
): Promise<Result> {
  if (client.config.isCustomEndpoint && (await findObject(client, bucketName, key))) {
    throw codedError('PreconditionFailed', 'An object with that name already exists.');
  }
  return await writeOnCondition({ client, bucketName, key }, { IfNoneMatch: '*' }, write);
}
