import type { S3Client } from '@aws-sdk/client-s3';
import type { PrefixMoveJob } from '@corvane/bridge/objects/folderMoveJob.ts';
import type { PrefixMoveWarning } from '@corvane/bridge/objects/folderMovePlan.ts';
import { listPage } from '../../../s3/listing/listPage.ts';
import { describeLoss, findMirrorOfPart, type Journey, type Mirror } from '../../../s3/places/mirrors.ts';

type Folders = Pick<PrefixMoveJob, 'bucketName' | 'endpoint' | 'sourcePrefix' | 'destinationPrefix'>;

/** What a move takes from where to where. */
export function journeyOf({
  endpoint = 'aws',
  bucketName,
  sourcePrefix,
  destinationPrefix,
}: Folders): Journey {
  const placeOf = (prefix: string) => ({ endpoint, bucketName, prefix });
  return { from: placeOf(sourcePrefix), to: placeOf(destinationPrefix), isMove: true };
}

/** Keeps a folder from being moved, or a part of it, to where a mirror would delete it. */
export async function mirrorWarnings(
  client: () => S3Client,
  mirrors: readonly Mirror[],
  folders: Folders,
): Promise<PrefixMoveWarning[]> {
  const mirror = await findMirrorOfPart(mirrors, journeyOf(folders), async (Prefix) => {
    const { Contents = [] } = await listPage(client(), { Bucket: folders.bucketName, Prefix, MaxKeys: 1 });
    return Contents.length > 0;
  });
  return mirror ? [{ id: 'mirror', severity: 'blocking', message: describeLoss(mirror, true) }] : [];
}
