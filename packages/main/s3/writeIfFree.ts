import type { S3Client } from '@aws-sdk/client-s3';
import { codedError } from '../errors/codedError.ts';
import { findObject } from './findObject.ts';
import { type WriteCondition, writeOnCondition } from './writeOnCondition.ts';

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
  if (client.config.isCustomEndpoint) await checkFree(client, bucketName, key);
  return await writeOnCondition({ client, bucketName, key }, { IfNoneMatch: '*' }, write);
}

/** Fails as S3 does for a condition if a key is taken. */
export async function checkFree(client: S3Client, bucketName: string, key: string): Promise<void> {
  if (!(await findObject(client, bucketName, key))) return;
  throw codedError('PreconditionFailed', 'An object with that name already exists.');
}
