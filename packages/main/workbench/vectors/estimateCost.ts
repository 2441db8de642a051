import type { S3Vectors } from '@aws-sdk/client-s3vectors';
import type { IndexAddress, IndexShape, VectorCost } from '@corvane/bridge/workbench/vectors.ts';
import { numberWithin } from '../../requests/inputs.ts';
import { addressOf } from './addressOf.ts';
import { stringifyWhole } from './longNumbers.ts';
import { readIndexStats } from './readIndexes.ts';

/** In US dollars, as AWS publishes them for us-east-1. Very large indexes cost less. */
const prices = {
  storedGbMonth: 0.06,
  writtenGb: 0.2,
  millionQueries: 2.5,
  /** For what all queries go through, of the first vectors of an index and of the others. */
  searchedTb: { first: 0.004, others: 0.002 },
};
const firstVectors = 100_000;
const [gb, tb] = [2 ** 30, 2 ** 40];

interface Size {
  vectorCount: number;
  /** What is stored of a vector, and what a query goes through of it. */
  storedBytes: number;
  searchedBytes: number;
}

/** What an index of some size costs at most. */
export function priceVectors({ vectorCount, storedBytes, searchedBytes }: Size, queriesPerMonth: number) {
  const storedGb = (vectorCount * storedBytes) / gb;
  const first = Math.min(vectorCount, firstVectors);
  const { searchedTb } = prices;
  const eachQuery =
    (searchedBytes * (first * searchedTb.first + (vectorCount - first) * searchedTb.others)) / tb;
  return {
    storagePerMonth: storedGb * prices.storedGbMonth,
    queriesPerMonth: queriesPerMonth * (prices.millionQueries / 1e6 + eachQuery),
    writtenOnce: storedGb * prices.writtenGb,
  };
}

/** Answers what an index costs with so many vectors and queries: as many vectors as it has, unless others are given. */
export async function estimateCost(
  client: S3Vectors,
  index: IndexAddress,
  wanted: { vectorCount?: number | undefined; queriesPerMonth: number },
): Promise<VectorCost> {
  const stats = await readIndexStats(client, index);
  const size = await measureVectors(client, index, stats);
  const vectorCount = atLeastNone(wanted.vectorCount, stats.vectorCount ?? 0);
  return {
    vectorCount,
    bytesPerVector: Math.round(size.storedBytes),
    ...priceVectors({ vectorCount, ...size }, atLeastNone(wanted.queriesPerMonth, 0)),
  };
}

const atLeastNone = numberWithin(0, 1e12, Math.round);

/** How large a vector is, by the first of them. Filters and queries do not look at all of its metadata. */
async function measureVectors(
  client: S3Vectors,
  index: IndexAddress,
  { dimension, unfilterableKeys }: IndexShape,
): Promise<Omit<Size, 'vectorCount'>> {
  const { vectors = [] } = await client.listVectors({
    ...addressOf(index),
    maxResults: 500,
    returnMetadata: true,
  });
  let [searched, others] = [0, 0];
  for (const { key = '', metadata } of vectors) {
    searched += Buffer.byteLength(key);
    for (const [name, value] of Object.entries((metadata ?? {}) as object)) {
      const bytes = Buffer.byteLength(name + stringifyWhole(value));
      if (unfilterableKeys.includes(name)) others += bytes;
      else searched += bytes;
    }
  }
  const count = Math.max(1, vectors.length);
  const searchedBytes = 4 * dimension + searched / count;
  return { searchedBytes, storedBytes: searchedBytes + others / count };
}
