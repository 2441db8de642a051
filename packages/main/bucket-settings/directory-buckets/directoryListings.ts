/*
 * Reads directory buckets, and the folders in them, one page at a time and reshapes the SDK's
 * answers for the window. Nothing is remembered between calls: the caller passes the token of one
 * page back to get the next. The zone and endpoints of a bucket are not taken from the listing but
 * worked out from its name and Region.
 */
import {
  type Bucket,
  ListDirectoryBucketsCommand,
  ListObjectsV2Command,
  type S3Client,
} from '@aws-sdk/client-s3';
import type {
  DirectoryBucket,
  DirectoryBucketEndpoints,
  DirectoryObject,
} from '@corvane/bridge/bucket-settings/directoryBuckets.ts';
import { getDirectoryBucketEndpoints } from './directoryBucketNames.ts';

/** One page of the directory buckets in a Region. */
export async function pageOfDirectoryBuckets(
  client: S3Client,
  region: string,
  continuationToken: string | undefined,
): Promise<{ buckets: DirectoryBucket[]; continuationToken: string | undefined }> {
  // An empty token is sent as none, which asks for the first page.
  const { Buckets = [], ContinuationToken } = await client.send(
    new ListDirectoryBucketsCommand({
      ContinuationToken: continuationToken || undefined,
      MaxDirectoryBuckets: 100,
    }),
  );
  return { buckets: Buckets.map((bucket) => describe(bucket, region)), continuationToken: ContinuationToken };
}

function describe({ Name, CreationDate, BucketRegion, BucketArn }: Bucket, region: string): DirectoryBucket {
  // The Region that was asked for only helps to work out the endpoints; bucketRegion stays as AWS
  // gave it, even if missing.
  return {
    name: Name,
    creationDate: CreationDate?.toISOString(),
    bucketRegion: BucketRegion,
    bucketArn: BucketArn,
    ...findEndpoints(Name, BucketRegion || region),
  };
}

/** Nothing where AWS has named a bucket or a Region in a new way. */
function findEndpoints(name: string | undefined, region: string): DirectoryBucketEndpoints | undefined {
  // The names module throws for what it cannot read. Without this catch, one odd bucket would fail
  // the whole page; as it is, the bucket merely lacks its endpoints.
  try {
    return getDirectoryBucketEndpoints(name, region);
  } catch {
    return undefined;
  }
}

interface Folder {
  bucketName: string;
  /** Ends with a slash; empty for the bucket itself. */
  prefix: string;
  continuationToken: string | undefined;
}

/** One page of a folder. */
export async function browseDirectoryBucket(
  client: S3Client,
  { bucketName, prefix, continuationToken }: Folder,
) {
  // The delimiter folds deeper keys into prefixes: in the folder a/, the key a/b/1 is answered as
  // a/b/.
  const page = await client.send(
    new ListObjectsV2Command({
      Bucket: bucketName,
      Prefix: prefix,
      Delimiter: '/',
      MaxKeys: 200,
      ContinuationToken: continuationToken || undefined,
    }),
  );
  // Entries without a prefix or key become empty lists, which flatMap drops. A missing size counts
  // as 0.
  return {
    prefixes: (page.CommonPrefixes ?? []).flatMap(({ Prefix }) => Prefix || []),
    objects: (page.Contents ?? []).flatMap(
      ({ Key: key, Size: size = 0, LastModified, StorageClass }): DirectoryObject[] =>
        key ? [{ key, size, lastModified: LastModified?.toISOString(), storageClass: StorageClass }] : [],
    ),
    isTruncated: page.IsTruncated === true,
    continuationToken: page.NextContinuationToken,
  };
}
