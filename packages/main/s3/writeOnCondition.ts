import { HeadObjectCommand, type HeadObjectCommandOutput, type S3Client } from '@aws-sdk/client-s3';
import {
  isAccessDenied,
  isFailedCondition,
  isMissing,
  isNotImplemented,
  refusesCondition,
} from '../errors/awsErrors.ts';
import { codedError } from '../errors/codedError.ts';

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

/** Clients of servers that refuse a condition even when it holds. */
export class RefusedConditions {
  readonly IfMatch = new WeakSet<S3Client>();
  readonly IfNoneMatch = new WeakSet<S3Client>();
}

/**
 * Writes an object on a condition. Servers other than AWS may refuse to know it: there the object is looked at right
 * before. Who sends much with each write keeps what was refused, so that nothing is sent twice then.
 */
export async function writeOnCondition<Result>(
  place: ObjectPlace,
  condition: WriteCondition,
  write: (condition: WriteCondition) => Promise<Result>,
  refused = new RefusedConditions(),
): Promise<Result> {
  const { client } = place;
  if (!condition.IfMatch && !condition.IfNoneMatch) return await write(condition);
  const refusedBy = condition.IfMatch ? refused.IfMatch : refused.IfNoneMatch;
  let failure: unknown;
  if (!refusedBy.has(client)) {
    try {
      return await write(condition);
    } catch (error) {
      // Ceph and Swift do not find the right ETag again, above all in buckets that keep versions. Where versioning is suspended,
      // Ceph takes the mark of a deleted object for the object.
      if (isFailedCondition(error)) failure = error;
      else if (!refusesCondition(error)) throw error;
      if (!client.config.isCustomEndpoint) throw error;
    }
  }
  const isKnownToHold = await checkCondition(place, condition);
  if (failure && !isKnownToHold) throw failure;
  const result = await write({});
  // Whether a key is free, Ceph only mistakes for deleted ones: about others it is asked again.
  if (!failure || condition.IfMatch) refusedBy.add(client);
  return result;
}

/** Looks at the object, and fails as S3 does when the condition does not hold. Answers false to those who may not look. */
export async function checkCondition(
  { client, bucketName, key }: ObjectPlace,
  { IfMatch, IfNoneMatch }: WriteCondition,
): Promise<boolean> {
  let object: HeadObjectCommandOutput | undefined;
  try {
    object = await client.send(new HeadObjectCommand({ Bucket: bucketName, Key: key }));
  } catch (error) {
    if (isAccessDenied(error) || isNotImplemented(error)) return false;
    if (!isMissing(error)) throw error;
  }
  if (IfNoneMatch ? !object : object?.ETag === IfMatch) return true;
  throw codedError('PreconditionFailed', 'The object is not as expected.');
}
