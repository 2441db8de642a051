import { S3Vectors } from '@aws-sdk/client-s3vectors';
import { vectorRequests } from '@corvane/bridge/workbench/vectors.ts';
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { clientOf } from '../../testing/testClient.ts';
import { TestSession } from '../../testing/testSession.ts';
import { registerVectors } from './registerVectors.ts';

/** What was searched for, and the pages that answer it. */
let searches: unknown[] = [];
let found: object[] = [];

const aws = await startAwsForTests({
  answers: [
    {
      match: { service: 's3vectors', path: '/QueryVectors' },
      reply(_, body) {
        searches.push(JSON.parse(body));
        return Response.json(found.shift());
      },
    },
  ],
});
const region = 'eu-west-1';
const index = { region, bucketName: 'embeddings', indexName: 'manuals' };

function signedIn(endpoint?: string) {
  const session = new TestSession(aws.credentials, endpoint);
  registerVectors(session.registry, session);
  return clientOf(session.registry, vectorRequests);
}

beforeAll(async () => {
  const vectorBucketName = index.bucketName;
  const client = new S3Vectors({ region, endpoint: aws.endpoint, credentials: aws.credentials });
  await client.createVectorBucket({ vectorBucketName });
  const shape = { dataType: 'float32', dimension: 2, distanceMetric: 'cosine' } as const;
  await client.createIndex({ vectorBucketName, indexName: index.indexName, ...shape });
  const vectors = [
    { key: 'a', data: { float32: [0.5, -1] }, metadata: { page: 7 } },
    { key: 'b', data: { float32: [0.25, 1] } },
  ];
  await client.putVectors({ vectorBucketName, indexName: index.indexName, vectors });
});

beforeEach(() => {
  searches = [];
  found = [];
});

test('shows buckets, indexes and vectors', async () => {
  const api = signedIn();
  const arn = 'arn:aws:s3vectors:eu-west-1:123456789012:bucket/embeddings';
  expect(await api.zavuVectorsListBuckets({ region })).toEqual({
    success: true,
    buckets: [{ name: 'embeddings', arn }],
  });
  expect(await api.zavuVectorsListIndexes({ region, bucketName: 'embeddings' })).toEqual({
    success: true,
    indexes: [{ name: 'manuals', arn: `${arn}/index/manuals` }],
  });
  expect(await api.zavuVectorsStats(index)).toEqual({
    success: true,
    dimension: 2,
    distanceMetric: 'cosine',
    unfilterableKeys: [],
    vectorCount: 2,
    hasMoreVectors: false,
  });
  expect(await api.zavuVectorsListVectors(index)).toEqual({
    success: true,
    vectors: [
      { key: 'a', metadata: { page: 7 } },
      { key: 'b', metadata: {} },
    ],
  });
  expect(await api.zavuVectorsGet({ ...index, keys: ['a'] })).toEqual({
    success: true,
    vectors: [{ key: 'a', metadata: { page: 7 }, values: [0.5, -1] }],
  });
});

test('shows how an index is made to who may not list its vectors', async () => {
  const refused = { status: 403, code: 'AccessDeniedException', message: 'No.' };
  aws.fault({ service: 's3vectors', path: '/ListVectors' }, refused);
  const api = signedIn();
  expect(await api.zavuVectorsStats(index)).toEqual({
    success: true,
    dimension: 2,
    distanceMetric: 'cosine',
    unfilterableKeys: [],
    hasMoreVectors: false,
  });
  expect(await api.zavuVectorsListVectors(index)).toEqual({
    success: false,
    error: 'No.',
    code: 'AccessDeniedException',
  });
});

test('finds the nearest vectors, on all pages', async () => {
  const api = signedIn();
  found = [
    {
      vectors: [{ key: 'a', distance: 0.1, metadata: { page: 7 } }],
      distanceMetric: 'cosine',
      nextToken: 'x',
    },
    { vectors: [{ key: 'b', distance: 0.2 }], distanceMetric: 'cosine' },
  ];
  const filter = { page: { $gt: 3 } };
  expect(await api.zavuVectorsQuery({ ...index, vector: [0.5, 1], topK: 500, filter })).toEqual({
    success: true,
    vectors: [
      { key: 'a', distance: 0.1, metadata: { page: 7 } },
      { key: 'b', distance: 0.2 },
    ],
    distanceMetric: 'cosine',
  });
  const search = {
    vectorBucketName: 'embeddings',
    indexName: 'manuals',
    topK: 100,
    queryVector: { float32: [0.5, 1] },
    filter,
    returnMetadata: true,
    returnDistance: true,
  };
  expect(searches).toEqual([search, { ...search, nextToken: 'x' }]);
});

test('sends no key for a compatible server to AWS', async () => {
  aws.reset();
  expect(await signedIn(aws.endpoint).zavuVectorsListBuckets({ region })).toMatchObject({
    code: 'UNSUPPORTED_ENDPOINT',
  });
  expect(aws.requests()).toEqual([]);
});
