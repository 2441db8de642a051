import type { S3Client } from '@aws-sdk/client-s3';
import { isMissing } from '../../../errors/awsErrors.ts';
import type { AclReader } from '../../../s3/access-rights/accessRights.ts';
import type { PartLimits } from '../../../s3/copying/copyParts.ts';
import { withS3CopyRetry } from '../../../s3/copying/copyRetry.ts';
import { findObject, headObject, type ObjectHead } from '../../../s3/findObject.ts';
import { hasOwnVersion, type isSuspended, keepNullVersion } from '../../../s3/versioning.ts';
import type { MoveStep } from './moveStep.ts';

/** One object on its way, with what its run knows. */
export interface ObjectMove {
  client: S3Client;
  bucketName: string;
  key: string;
  destinationKey: string;
  limits: PartLimits;
  readAcl: AclReader;
  isSuspended: typeof isSuspended;
  note(step: Omit<MoveStep, 'k'>): void;
}

/** Checksums prove most. Servers other than AWS may refuse to hear of them. */
const withChecksum = ({ client }: ObjectMove) =>
  client.config.isCustomEndpoint ? {} : ({ ChecksumMode: 'ENABLED' } as const);

export async function lookAtKey(move: ObjectMove, key: string): Promise<ObjectHead | undefined> {
  return await withS3CopyRetry(() => findObject(move.client, move.bucketName, key, withChecksum(move)));
}

/** What is at the destination, and in the folder that is moved. */
export async function lookAtBoth(
  move: ObjectMove,
): Promise<[copy: ObjectHead | undefined, original: ObjectHead | undefined]> {
  return await Promise.all([lookAtKey(move, move.destinationKey), lookAtKey(move, move.key)]);
}

/** Looks at both places before a copy, and at the rights that go along. Nothing when there is no original any more. */
export async function lookBeforeCopying(move: ObjectMove) {
  const { client, bucketName, key, destinationKey, readAcl } = move;
  const head = withS3CopyRetry(() => headObject(client, bucketName, key, undefined, withChecksum(move)));
  // Servers other than AWS may overlook a copy's condition: there the look at the destination comes as late as it can.
  const turn = client.config.isCustomEndpoint ? head : Promise.resolve();
  try {
    const [source, acl, found] = await Promise.all([
      head,
      withS3CopyRetry(() => readAcl(client, { bucketName, key }, head)),
      turn.then(() => lookAtKey(move, destinationKey)),
    ]);
    return { source, acl, found };
  } catch (error) {
    if (isMissing(error)) return undefined;
    throw error;
  }
}

/** Fails where a copy, or the deletion of the original, would replace an older version for good. */
export async function keepOlderVersions(
  { client, bucketName, key, destinationKey, isSuspended }: ObjectMove,
  original: ObjectHead,
  found: ObjectHead | undefined,
): Promise<void> {
  if (!(await isSuspended(client, bucketName))) return;
  const keep = (key: string) => withS3CopyRetry(() => keepNullVersion(client, { bucketName, key }));
  await Promise.all([hasOwnVersion(original) && keep(key), !found && keep(destinationKey)]);
}
