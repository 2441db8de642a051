/*
 * Resolves the bucket and index in use from the user's choices and the lists that were read. The
 * bucket comes first, because its name decides which indexes are listed. Changing the bucket does
 * not clear the chosen index; pickOf weighs it against the new list.
 */
import type { IndexAddress } from '@corvane/bridge/workbench/vectors.ts';
import { useState } from 'react';
import { dataOf } from '../../../requests/index.ts';
import { pickOf } from '../PickList.tsx';
import { useVectorBuckets, useVectorIndexes } from './useIndexes.ts';

/** The index of a Region that the user works with: the one that was chosen last, or else the first. */
export function useIndexChoice(region: string, first?: Partial<IndexAddress>) {
  const [chosenBucket, chooseBucket] = useState(first?.bucketName);
  const [chosenIndex, chooseIndex] = useState(first?.indexName);
  const buckets = useVectorBuckets(region);
  const bucketName = pickOf(buckets, chosenBucket);
  const indexes = useVectorIndexes(region, bucketName);
  const indexName = pickOf(indexes, chosenIndex);
  const index: IndexAddress | undefined =
    bucketName && indexName ? { region, bucketName, indexName } : undefined;
  // Until the list yields an ARN, a text such as "us-east-1 media/docs" takes its place.
  const indexArn =
    dataOf(indexes)?.find(({ name }) => name === indexName)?.arn ?? `${region} ${bucketName}/${indexName}`;
  return { region, buckets, bucketName, chooseBucket, indexes, indexName, chooseIndex, index, indexArn };
}

export type IndexChoice = ReturnType<typeof useIndexChoice>;
