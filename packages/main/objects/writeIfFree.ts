import type { S3Client } from '@aws-sdk/client-s3';
import { isNotImplemented } from '../awsErrors.ts';
import { findObject } from './findObject.ts';

/** What makes S3 refuse to replace an object. */
export type IfFree = { IfNoneMatch?: '*' };

/**
 * Writes an object unless its key is taken, which fails as S3 does for a condition. Servers other than AWS may
 * overlook the condition or refuse to know it, so there the key is looked at right before.
 */
export async function writeIfFree<Result>(
  client: S3Client,
  bucketName: string,
  key: string,
  write: (condition: IfFree) => Promise<Result>,
): Promise<Result> {
  if (client.config.isCustomEndpoint && (await findObject(client, bucketName, key))) {
    throw Object.assign(new Error('An object with that name already exists.'), {
      code: 'PreconditionFailed',
    });
  }
  try {
    return await write({ IfNoneMatch: '*' });
  } catch (error) {
    if (!client.config.isCustomEndpoint || !isNotImplemented(error)) throw error;
    return await write({});
  }
}
