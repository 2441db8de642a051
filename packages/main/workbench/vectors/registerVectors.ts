import { vectorRequests } from '@corvane/bridge/workbench/vectors.ts';
import type { RequestRegistry } from '@corvane/shell';
import { type QueryServices, serviceAsker } from '../../connections/index.ts';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { isKey, isListOf, requireInput } from '../../requests/inputs.ts';
import { isRecord } from '../../requests/isRecord.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { listIndexes, listVectorBuckets, readIndexStats } from './readIndexes.ts';
import { getVectors, listVectors, queryVectors } from './readVectors.ts';

const {
  zavuVectorsListBuckets,
  zavuVectorsListIndexes,
  zavuVectorsStats,
  zavuVectorsListVectors,
  zavuVectorsGet,
  zavuVectorsQuery,
} = vectorRequests;

/** Answers what the window asks of S3 Vectors, which keeps numbers that stand for what texts and pictures are about. */
export function registerVectors(requests: RequestRegistry, services: QueryServices): void {
  const getClient = services.clients.serviceClients(
    'S3 Vectors',
    async () => (await import('@aws-sdk/client-s3vectors')).S3Vectors,
  );
  const ask = serviceAsker(services, getClient, 'Region is required for S3 Vectors');
  const answer = <Reply extends object>(work: () => Promise<Reply>) =>
    answerCoded('S3 Vectors has failed', work);

  const topic = {
    zavuVectorsListBuckets,
    zavuVectorsListIndexes,
    zavuVectorsStats,
    zavuVectorsListVectors,
    zavuVectorsGet,
    zavuVectorsQuery,
  };
  const handlers = logged<typeof topic>({
    zavuVectorsListBuckets: ({ region, nextToken }) =>
      answer(() => ask(region, (client) => listVectorBuckets(client, nextToken))),
    zavuVectorsListIndexes: ({ region, bucketName, nextToken }) =>
      answer(() => ask(region, (client) => listIndexes(client, bucketName, nextToken))),
    zavuVectorsStats: (index) => answer(() => ask(index.region, (client) => readIndexStats(client, index))),
    zavuVectorsListVectors: ({ nextToken, ...index }) =>
      answer(() => ask(index.region, (client) => listVectors(client, index, nextToken))),
    zavuVectorsGet: ({ keys, ...index }) =>
      answer(async () => {
        requireInput(isListOf(isKey)(keys) && keys.length > 0, 'At least one key is required');
        return await ask(index.region, (client) => getVectors(client, index, keys));
      }),
    zavuVectorsQuery: (query) =>
      answer(async () => {
        requireInput(isListOf(Number.isFinite)(query.vector), 'The vector must be a list of numbers');
        requireInput(
          query.filter === undefined || isRecord(query.filter),
          'The filter must be a JSON object',
        );
        return await ask(query.region, (client) => queryVectors(client, query));
      }),
  });
  registerHandlers(requests, topic)(handlers);
}
