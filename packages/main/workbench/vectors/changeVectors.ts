/*
 * Writes and deletes vectors of one index, each call in a single request. Input is checked first,
 * and an empty list is refused before anything is sent.
 */
import type { S3Vectors } from '@aws-sdk/client-s3vectors';
import type { IndexAddress, StoredVector } from '@corvane/bridge/workbench/vectors.ts';
import { isKey, isListOf, requireInput } from '../../requests/inputs.ts';
import { isRecord } from '../../requests/isRecord.ts';
import { addressOf } from './addressOf.ts';

/**
 * Number.isFinite refuses NaN, infinities and numbers given as text. Whether the count of values
 * fits the index is not checked here.
 */
const areVectors = isListOf(
  (vector) => isRecord(vector) && isKey(vector.key) && isListOf(Number.isFinite)(vector.values),
);

/**
 * Metadata that is not a record is left out of the request rather than refused.
 */
export async function putVectors(
  client: S3Vectors,
  index: IndexAddress,
  vectors: readonly (Pick<StoredVector, 'key' | 'metadata'> & { values: number[] })[],
): Promise<void> {
  requireInput(areVectors(vectors) && vectors.length > 0, 'Each vector needs a key and a list of numbers');
  await client.putVectors({
    ...addressOf(index),
    vectors: vectors.map(({ key, values, metadata }) => ({
      key,
      data: { float32: values },
      ...(isRecord(metadata) && { metadata: metadata as never }),
    })),
  });
}

export async function deleteVectors(client: S3Vectors, index: IndexAddress, keys: string[]): Promise<void> {
  requireInput(isListOf(isKey)(keys) && keys.length > 0, 'At least one key is required');
  await client.deleteVectors({ ...addressOf(index), keys });
}
