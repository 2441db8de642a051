import { vectorRequests } from '@corvane/bridge/workbench/vectors.ts';
import type { RequestRegistry } from '@corvane/shell';
import { type QueryServices, serviceAsker } from '../../connections/index.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { answerInRegion } from '../answerInRegion.ts';
import { listIndexes, listVectorBuckets, readIndexStats } from './readIndexes.ts';
import { getVectors, listVectors, queryVectors } from './readVectors.ts';

/** Answers what the window asks of S3 Vectors, which keeps numbers that stand for what texts and pictures are about. */
export function registerVectors(requests: RequestRegistry, services: QueryServices): void {
  const getClient = services.clients.serviceClients(
    'S3 Vectors',
    async () => (await import('@aws-sdk/client-s3vectors')).S3Vectors,
  );
  const answer = answerInRegion(
    'S3 Vectors',
    serviceAsker(services, getClient, 'Region is required for S3 Vectors'),
  );

  const topic = {
    zavuVectorsListBuckets: vectorRequests.zavuVectorsListBuckets,
    zavuVectorsListIndexes: vectorRequests.zavuVectorsListIndexes,
    zavuVectorsStats: vectorRequests.zavuVectorsStats,
    zavuVectorsListVectors: vectorRequests.zavuVectorsListVectors,
    zavuVectorsGet: vectorRequests.zavuVectorsGet,
    zavuVectorsQuery: vectorRequests.zavuVectorsQuery,
  };
  const handlers = logged<typeof topic>({
    zavuVectorsListBuckets: ({ region, nextToken }) =>
      answer(region, (client) => listVectorBuckets(client, nextToken)),
    zavuVectorsListIndexes: ({ region, bucketName, nextToken }) =>
      answer(region, (client) => listIndexes(client, bucketName, nextToken)),
    zavuVectorsStats: (index) => answer(index.region, (client) => readIndexStats(client, index)),
    zavuVectorsListVectors: ({ nextToken, ...index }) =>
      answer(index.region, (client) => listVectors(client, index, nextToken)),
    zavuVectorsGet: ({ keys, ...index }) => answer(index.region, (client) => getVectors(client, index, keys)),
    zavuVectorsQuery: (query) => answer(query.region, (client) => queryVectors(client, query)),
  });
  registerHandlers(requests, topic)(handlers);
}
