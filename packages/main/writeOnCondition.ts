import { HeadObjectCommand, type HeadObjectCommandOutput, type S3Client } from '@aws-sdk/client-s3';
import {
  isAccessDenied,
  isFailedCondition,
  isMissing,
  isNotImplemented,
  refusesCondition,
} from './awsErrors.ts';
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

/** Clients of servers that know an ETag only without its quotes, as Ceph does for writes. */
const takingBareETags = new WeakSet<S3Client>();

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
  const { IfMatch, IfNoneMatch } = condition;
  if (!IfMatch && !IfNoneMatch) return await write(condition);
  const bare = IfMatch && { IfMatch: IfMatch.replaceAll('"', '') };
  if (!refusedBy.has(client)) {
    const isBare = bare && takingBareETags.has(client);
    try {
      return await write(isBare ? bare : condition);
    } catch (error) {
      if (!client.config.isCustomEndpoint) throw error;
      if (bare && !isBare && isFailedCondition(error)) {
        await checkCondition(place, condition);
        const result = await write(bare);
        takingBareETags.add(client);
        return result;
      }
      if (!refusesCondition(error)) throw error;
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
