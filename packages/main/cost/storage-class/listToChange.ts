/*
 * Goes through the listing page by page and collects what is to be changed. It returns either the
 * complete list or an error, never a part.
 */
import type { S3Client } from '@aws-sdk/client-s3';
import { codedError } from '../../errors/codedError.ts';
import { FolderListing, type ListedObject } from '../../s3/listing/folderListing.ts';
import { listPage } from '../../s3/listing/listPage.ts';
import { inThousands } from '../../text/inThousands.ts';

const mostObjects = 100_000;

/** Lists the objects of a bucket that are not in a storage class yet. Fails where there are too many for one run. */
export async function listToChange(
  client: () => S3Client,
  bucketName: string,
  storageClass: string,
): Promise<ListedObject[]> {
  const listing = new FolderListing((ContinuationToken) =>
    listPage(client(), { Bucket: bucketName, ContinuationToken, MaxKeys: 1000 }),
  );
  const found: ListedObject[] = [];
  let count = 0;
  for await (const objects of listing) {
    // Counts everything listed, also what is filtered out below: 100,000 objects pass, and one
    // more fails even if all are in the class already.
    count += objects.length;
    if (count > mostObjects)
      throw codedError(
        'ObjectLimitExceeded',
        `Bucket contains more than ${inThousands(mostObjects)} objects. Use lifecycle rules for large-scale storage class transitions.`,
      );
    found.push(
      ...objects.filter((object) => !object.key.endsWith('/') && object.storageClass !== storageClass),
    );
  }
  // Known only after the loop, which ends for an incomplete listing just as for a complete one.
  if (listing.isCutShort)
    throw codedError(
      'InvalidPagination',
      'The server did not list all objects of the bucket. Nothing was changed.',
    );
  return found;
}
