/*
 * Lists, fetches and searches vectors for the window. The metadata of each goes through
 * `shownMetadata`, so numbers with too many digits for JavaScript arrive as texts and are marked.
 * A listing gives one page with its token, while a search gathers its pages itself. The keys, the
 * query vector and the filter are checked before anything is sent.
 */
import type { S3Vectors } from '@aws-sdk/client-s3vectors';
import type { IndexAddress, VectorQuery } from '@corvane/bridge/workbench/vectors.ts';
import { collectPages } from '../../async/collectPages.ts';
import { isKey, isListOf, numberWithin, requireInput } from '../../requests/inputs.ts';
import { isRecord } from '../../requests/isRecord.ts';
import { addressOf } from './addressOf.ts';
import { shownMetadata } from './longNumbers.ts';

/** Lists one page of vectors without their numbers, which are most of their size. */
export async function listVectors(client: S3Vectors, index: IndexAddress, nextToken: string | undefined) {
  const page = await client.listVectors({
    ...addressOf(index),
    nextToken,
    maxResults: 100,
    returnMetadata: true,
  });
  return {
    vectors: (page.vectors ?? []).map(({ key = '', metadata }) => ({ key, ...shownMetadata(metadata) })),
    nextToken: page.nextToken,
  };
}

export async function getVectors(client: S3Vectors, index: IndexAddress, keys: string[]) {
  // An empty list of keys is refused here and costs no request.
  requireInput(isListOf(isKey)(keys) && keys.length > 0, 'At least one key is required');
  const { vectors = [] } = await client.getVectors({
    ...addressOf(index),
    keys,
    returnData: true,
    returnMetadata: true,
  });
  return {
    vectors: vectors.map(({ key = '', metadata, data }) => ({
      key,
      ...shownMetadata(metadata),
      // One with very many digits has a form of its own.
      values: (data?.float32 ?? []).map(Number),
    })),
  };
}

const wantedCount = numberWithin(1, 100, Math.floor);

/** Finds the vectors that are nearest to another one. */
export async function queryVectors(client: S3Vectors, { vector, topK, filter, ...index }: VectorQuery) {
  // `Number.isFinite` converts nothing, so the text "1" is refused just as NaN is.
  requireInput(isListOf(Number.isFinite)(vector), 'The vector must be a list of numbers');
  requireInput(filter === undefined || isRecord(filter), 'The filter must be a JSON object');
  let distanceMetric = '';
  const { items } = await collectPages({
    async list(nextToken) {
      // Each page repeats the whole query, and only the token changes.
      const page = await client.queryVectors({
        ...addressOf(index),
        nextToken,
        topK: wantedCount(topK, 10),
        queryVector: { float32: vector },
        ...(filter && { filter: filter as never }),
        returnMetadata: true,
        returnDistance: true,
      });
      // The first page that names the metric settles it; later ones cannot change it. If none
      // does, it stays empty.
      distanceMetric ||= page.distanceMetric ?? '';
      return { NextToken: page.nextToken, items: page.vectors };
    },
    repeated: 'S3 Vectors returned a repeated pagination token',
  });
  // The distance is handed on as the service gave it. It can only be read together with
  // `distanceMetric`, which is told once for the whole answer.
  return {
    vectors: items.map(({ key = '', metadata, distance }) => ({ key, ...shownMetadata(metadata), distance })),
    distanceMetric,
  };
}
