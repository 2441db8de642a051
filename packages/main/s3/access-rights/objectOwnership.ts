import { GetBucketOwnershipControlsCommand, type OwnershipControls, type S3Client } from '@aws-sdk/client-s3';
import type { ObjectOwnership } from '@corvane/bridge/permissions/objectOwnership.ts';
import { hasCode, isNotImplemented } from '../../errors/awsErrors.ts';

/** To whom new objects of a bucket belong, and the setting that says so, where there is one. */
interface FoundOwnership {
  ownership: ObjectOwnership;
  controls?: OwnershipControls | undefined;
}

/** The ownership of buckets from before there was a setting for it. */
const unset: FoundOwnership = { ownership: 'ObjectWriter' };

/** Fails where the setting cannot be read. */
export async function readObjectOwnership(client: S3Client, Bucket: string): Promise<FoundOwnership> {
  const { isCustomEndpoint } = client.config;
  let controls: OwnershipControls | undefined;
  try {
    const reply = await client.send(new GetBucketOwnershipControlsCommand({ Bucket }));
    controls = reply.OwnershipControls;
  } catch (error) {
    // On AWS, such an answer can also mean that the bucket is somebody else's.
    const isUnknown = isCustomEndpoint && isNotImplemented(error);
    if (isUnknown || hasCode(error, 'OwnershipControlsNotFoundError')) return unset;
    throw error;
  }
  const [rule] = controls?.Rules ?? [];
  // Servers that do not know the question, such as Ceph 16, may answer something else, without any rule.
  if (!rule && isCustomEndpoint) return unset;
  const ownership = rule?.ObjectOwnership;
  if (!isKnown(ownership)) throw new Error('The provider returned an unknown Object Ownership setting.');
  return { ownership, controls };
}

function isKnown(ownership: string | undefined): ownership is ObjectOwnership {
  return ['BucketOwnerEnforced', 'BucketOwnerPreferred', 'ObjectWriter'].includes(ownership ?? '');
}
