/*
 * Reads vector buckets, indexes and the make-up of a single index from S3 Vectors, as plain
 * objects for the window. The listings fetch one page per call and hand on the service's token, so
 * the caller decides whether to go on. The stats join an index's shape with a bounded count of its
 * vectors, and a search by text needs the shape alone.
 */
import type { S3Vectors } from '@aws-sdk/client-s3vectors';
import type { IndexAddress, IndexShape, IndexStats } from '@corvane/bridge/workbench/vectors.ts';
import { collectPages } from '../../async/collectPages.ts';
import { isAccessDenied } from '../../errors/awsErrors.ts';
import { addressOf } from './addressOf.ts';

export async function listVectorBuckets(client: S3Vectors, nextToken: string | undefined) {
  const page = await client.listVectorBuckets({ nextToken });
  return {
    buckets: (page.vectorBuckets ?? []).flatMap((bucket) =>
      describe(bucket.vectorBucketName, bucket.vectorBucketArn, bucket.creationTime),
    ),
    nextToken: page.nextToken,
  };
}

export async function listIndexes(
  client: S3Vectors,
  vectorBucketName: string,
  nextToken: string | undefined,
) {
  const page = await client.listIndexes({ vectorBucketName, nextToken });
  return {
    indexes: (page.indexes ?? []).flatMap((index) =>
      describe(index.indexName, index.indexArn, index.creationTime),
    ),
    nextToken: page.nextToken,
  };
}

/**
 * An entry without a name becomes an empty list, which `flatMap` drops, so a page can show fewer
 * entries than the service sent. The date leaves as an ISO text.
 */
const describe = (name: string | undefined, arn: string | undefined, created: Date | undefined) =>
  name ? [{ name, arn, createdAt: created?.toISOString() }] : [];

/**
 * What the service leaves out becomes 0, '' or an empty list, so a dimension of 0 means that none
 * was told.
 */
export async function readIndexShape(client: S3Vectors, address: IndexAddress): Promise<IndexShape> {
  const { index } = await client.getIndex(addressOf(address));
  return {
    dimension: index?.dimension ?? 0,
    distanceMetric: index?.distanceMetric ?? '',
    unfilterableKeys: index?.metadataConfiguration?.nonFilterableMetadataKeys ?? [],
  };
}

/** Reads how an index is made, and counts its vectors. */
export async function readIndexStats(client: S3Vectors, index: IndexAddress): Promise<IndexStats> {
  // Both are asked at once, and a failure of either fails the whole. Denied access to the list is
  // no failure in `countVectors`, so the shape still arrives.
  const [shape, counted] = await Promise.all([readIndexShape(client, index), countVectors(client, index)]);
  return { ...shape, ...counted };
}

/** Counts up to 5,000: an index can have billions, and S3 Vectors tells no number. */
async function countVectors(client: S3Vectors, index: IndexAddress) {
  try {
    const { items, truncated } = await collectPages({
      async list(nextToken) {
        const page = await client.listVectors({ ...addressOf(index), nextToken, maxResults: 1000 });
        return { NextToken: page.nextToken, items: page.vectors };
      },
      repeated: 'S3 Vectors returned a repeated pagination token',
      most: 5,
    });
    return { vectorCount: items.length, hasMoreVectors: truncated };
  } catch (error) {
    // Without `vectorCount`, the answer differs from a count of 0: the vectors could not be
    // counted. Other errors go on to the caller.
    if (isAccessDenied(error)) return { hasMoreVectors: false };
    throw error;
  }
}
