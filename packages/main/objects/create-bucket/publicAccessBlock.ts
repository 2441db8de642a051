import {
  GetPublicAccessBlockCommand,
  type PublicAccessBlockConfiguration,
  PutPublicAccessBlockCommand,
} from '@aws-sdk/client-s3';
import {
  type PublicAccessBlock,
  publicAccessBlockFlags,
} from '@corvane/bridge/permissions/publicAccessBlock.ts';
import { httpStatusOf, isDefiniteRefusal } from '../../errors/awsErrors.ts';
import { type NewBucket, requireTakenOver, type StageWork } from './newBucket.ts';
import { isWebsite } from './website.ts';

/** Blocks public access as far as the user wants it blocked; not at all for a website. */
export const setPublicAccessBlock: StageWork = async (bucket) => {
  const chosen = chooseBlock(bucket);
  const found = await writeBlock(bucket, chosen);
  if (!found) return 'skipped';
  for (const flag of publicAccessBlockFlags)
    requireTakenOver(
      found[flag] === chosen[flag],
      `Public access block verification did not return ${flag}=${chosen[flag]}.`,
    );
  return 'success';
};

function chooseBlock({ options, isCompatible }: NewBucket): PublicAccessBlock {
  const { publicAccessBlock, blockPublicAccess } = options;
  const choose = (flag: keyof PublicAccessBlock) => {
    if (isWebsite(options)) return false;
    const own = publicAccessBlock?.[flag];
    if (typeof own === 'boolean') return own;
    // With BlockPublicAcls, Ceph refuses every upload, also its owner's. Public ACLs are ignored all the same.
    if (flag === 'BlockPublicAcls' && isCompatible) return false;
    return blockPublicAccess !== false;
  };
  return Object.fromEntries(publicAccessBlockFlags.map((flag) => [flag, choose(flag)]));
}

/** Answers the block that S3 has then; nothing on a compatible server that knows none. */
async function writeBlock(
  { client, bucketName: Bucket, isCompatible }: NewBucket,
  chosen: PublicAccessBlock,
): Promise<PublicAccessBlockConfiguration | undefined> {
  try {
    await client().send(new PutPublicAccessBlockCommand({ Bucket, PublicAccessBlockConfiguration: chosen }));
    const reply = await client().send(new GetPublicAccessBlockCommand({ Bucket }));
    const found = reply.PublicAccessBlockConfiguration ?? {};
    // A compatible server may take the requests for others, and answer with a list of objects.
    const isKnown = publicAccessBlockFlags.some((flag) => found[flag] !== undefined);
    return isKnown || !isCompatible ? found : undefined;
  } catch (error) {
    if (isCompatible && isDefiniteRefusal(error) && httpStatusOf(error) !== 403) return undefined;
    throw error;
  }
}
