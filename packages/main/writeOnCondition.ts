import { HeadObjectCommand, type HeadObjectCommandOutput, type S3Client } from '@aws-sdk/client-s3';
import { isAccessDenied, isMissing, isNotImplemented, refusesCondition } from './awsErrors.ts';
import { codedError } from './codedError.ts';

/** What must hold of the object that a write would replace. */
export interface WriteCondition {
  /** It still has this ETag. */
  IfMatch?: string | undefined;
  /** There is none. */
  IfNoneMatch?: '*' | undefined;
}

/** For a write that may replace just what was found at its place, or nothing where nothing was. */
export function conditionToReplace(found: { ETag?: string | undefined } | undefined): WriteCondition {
  return found ? { IfMatch: found.ETag } : { IfNoneMatch: '*' };
}

export interface ObjectPlace {
  client: S3Client;
  bucketName: string;
  key: string;
}

/**
 * Writes an object on a condition. Servers other than AWS may refuse to know it: there the object is looked at right
 * before. Who sends much with each write gives a set of those that have refused, to which nothing is sent twice then.
 */
export async function writeOnCondition<Result>(
  place: ObjectPlace,
  condition: WriteCondition,
  write: (condition: WriteCondition) => Promise<Result>,
  refusedBy = new WeakSet<S3Client>(),
): Promise<Result> {
  const { client } = place;
  const isUnconditional = !condition.IfMatch && !condition.IfNoneMatch;
  if (isUnconditional || !refusedBy.has(client)) {
    try {
      return await write(condition);
    } catch (error) {
      if (isUnconditional || !client.config.isCustomEndpoint || !refusesCondition(error)) throw error;
    }
  }
  await checkCondition(place, condition);
  const result = await write({});
  refusedBy.add(client);
  return result;
}

/** Looks at the object, and fails as S3 does when the condition does not hold. Who cannot look learns nothing. */
export async function checkCondition(
  { client, bucketName, key }: ObjectPlace,
  { IfMatch, IfNoneMatch }: WriteCondition,
): Promise<void> {
  let object: HeadObjectCommandOutput | undefined;
  try {
    object = await client.send(new HeadObjectCommand({ Bucket: bucketName, Key: key }));
  } catch (error) {
    if (isAccessDenied(error) || isNotImplemented(error)) return;
    if (!isMissing(error)) throw error;
  }
  if (IfNoneMatch ? !object : object?.ETag === IfMatch) return;
  throw codedError('PreconditionFailed', 'The object is not as expected.');
}
