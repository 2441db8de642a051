/*
 * Creates and deletes vector buckets and the indexes in them. Each function hands sendOrFind two
 * things: the request, and a look at whether the wanted state is there already. For a creation
 * that means the thing exists, for a deletion that it is gone. The shape of an index is checked
 * before anything is sent.
 */
import type { S3Vectors } from '@aws-sdk/client-s3vectors';
import {
  type IndexAddress,
  type IndexShape,
  MAX_DIMENSION,
  MAX_UNFILTERABLE_KEYS,
} from '@corvane/bridge/workbench/vectors.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import { isFilled, isListOf, requireInput } from '../../requests/inputs.ts';
import { sendOrFind } from '../../s3/settings/sendOrFind.ts';
import { addressOf } from './addressOf.ts';

export async function createVectorBucket(
  client: S3Vectors,
  vectorBucketName: string,
  kmsKeyArn: string | undefined,
): Promise<void> {
  // Without a filled key ARN no encryption is asked for, and the service applies its default.
  const encryptionConfiguration = isFilled(kmsKeyArn)
    ? { sseType: 'aws:kms' as const, kmsKeyArn: kmsKeyArn.trim() }
    : undefined;
  await sendOrFind(
    () => client.createVectorBucket({ vectorBucketName, encryptionConfiguration }),
    () => isThere(client.getVectorBucket({ vectorBucketName })),
  );
}

export async function deleteVectorBucket(client: S3Vectors, vectorBucketName: string): Promise<void> {
  await sendOrFind(
    () => client.deleteVectorBucket({ vectorBucketName }),
    async () => !(await isThere(client.getVectorBucket({ vectorBucketName }))),
  );
}

export async function createIndex(
  client: S3Vectors,
  index: IndexAddress,
  { dimension, distanceMetric, unfilterableKeys }: IndexShape,
): Promise<void> {
  // Number.isInteger also turns away NaN, fractions and numbers given as text.
  const isWhole = Number.isInteger(dimension) && dimension >= 1 && dimension <= MAX_DIMENSION;
  requireInput(isWhole, `An index has between 1 and ${MAX_DIMENSION} dimensions`);
  requireInput(
    distanceMetric === 'cosine' || distanceMetric === 'euclidean',
    'The distance must be cosine or euclidean',
  );
  // The list check comes first, so length is read only from a real list.
  const areKeys = isListOf(isFilled)(unfilterableKeys) && unfilterableKeys.length <= MAX_UNFILTERABLE_KEYS;
  requireInput(areKeys, `An index has at most ${MAX_UNFILTERABLE_KEYS} keys that cannot be filtered by`);
  await sendOrFind(
    () =>
      client.createIndex({
        ...addressOf(index),
        dataType: 'float32',
        dimension,
        distanceMetric,
        // An empty list is refused.
        ...(unfilterableKeys.length > 0 && {
          metadataConfiguration: { nonFilterableMetadataKeys: unfilterableKeys },
        }),
      }),
    () => isThere(client.getIndex(addressOf(index))),
  );
}

export async function deleteIndex(client: S3Vectors, index: IndexAddress): Promise<void> {
  await sendOrFind(
    () => client.deleteIndex(addressOf(index)),
    async () => !(await isThere(client.getIndex(addressOf(index)))),
  );
}

/**
 * Takes a request already under way. Only NotFoundException means absent; other errors are thrown
 * on, or a denied look would pass for a finished deletion.
 */
async function isThere(look: Promise<unknown>): Promise<boolean> {
  try {
    await look;
    return true;
  } catch (error) {
    if (hasCode(error, 'NotFoundException')) return false;
    throw error;
  }
}
