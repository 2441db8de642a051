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

function chooseBlock({ options, isOnOwnServer }: NewBucket): PublicAccessBlock {
  const { publicAccessBlock, blockPublicAccess } = options;
  const choose = (flag: keyof PublicAccessBlock) => {
    if (isWebsite(options)) return false;
    const own = publicAccessBlock?.[flag];
    if (typeof own === 'boolean') return own;
    // With it, Ceph refuses every upload, also its owner's. Public ACLs are ignored all the same.
    if (flag === 'BlockPublicAcls' && isOnOwnServer) return false;
    return blockPublicAccess !== false;
  };
  return Object.fromEntries(publicAccessBlockFlags.map((flag) => [flag, choose(flag)]));
}

/** Answers what S3 has then; nothing on a server of one's own that knows no such block. */
async function writeBlock(
  { client, bucketName: Bucket, isOnOwnServer }: NewBucket,
  chosen: PublicAccessBlock,
): Promise<PublicAccessBlockConfiguration | undefined> {
  try {
    await client().send(new PutPublicAccessBlockCommand({ Bucket, PublicAccessBlockConfiguration: chosen }));
    const reply = await client().send(new GetPublicAccessBlockCommand({ Bucket }));
    const found = reply.PublicAccessBlockConfiguration ?? {};
    // It may take the requests for others, and answer with a list of objects.
    const isKnown = publicAccessBlockFlags.some((flag) => found[flag] !== undefined);
    return isKnown || !isOnOwnServer ? found : undefined;
  } catch (error) {
    if (isOnOwnServer && isDefiniteRefusal(error) && httpStatusOf(error) !== 403) return undefined;
    throw error;
  }
}
