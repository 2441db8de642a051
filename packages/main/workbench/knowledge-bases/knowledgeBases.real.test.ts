/*
 * Checks how replies of Bedrock are turned into what the window gets, and what is asked of Bedrock
 * for it. A table gives one fixed reply for each path, and the bodies of the requests are gathered
 * in `asked`. The single test calls each reading request in turn and at the end compares that
 * list, so the order of its calls is part of what it expects.
 */
import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { signInToKnowledgeBases } from './testKnowledgeBases.ts';

/**
 * One moment in two forms: the SDK makes a Date of the first, and `toISOString` writes it back
 * with milliseconds.
 */
const time = '2026-01-02T03:04:05Z';
const updatedAt = '2026-01-02T03:04:05.000Z';
/**
 * Modified and deleted documents are left out of the statistics on purpose of the comparison
 * below, where both must come out as 0.
 */
const job = {
  knowledgeBaseId: 'KB1',
  dataSourceId: 'DS1',
  ingestionJobId: 'JOB1',
  status: 'FAILED',
  startedAt: time,
  updatedAt: time,
  statistics: { numberOfDocumentsScanned: 12, numberOfNewDocumentsIndexed: 9, numberOfDocumentsFailed: 3 },
};

/** What Bedrock has at each of its addresses. */
const replies: Record<string, object> = {
  '/knowledgebases/': {
    knowledgeBaseSummaries: [{ knowledgeBaseId: 'KB1', name: 'Manuals', status: 'ACTIVE', updatedAt: time }],
    nextToken: 'more',
  },
  '/knowledgebases/KB1': {
    knowledgeBase: {
      knowledgeBaseConfiguration: {
        type: 'VECTOR',
        vectorKnowledgeBaseConfiguration: {
          embeddingModelArn: 'arn:aws:bedrock:eu-west-1::foundation-model/m',
        },
      },
      storageConfiguration: {
        type: 'S3_VECTORS',
        s3VectorsConfiguration: {
          vectorBucketArn: 'arn:aws:s3vectors:eu-west-1:123456789012:bucket/embeddings',
          indexName: 'manuals',
        },
      },
    },
  },
  '/knowledgebases/KB1/datasources/': {
    dataSourceSummaries: [
      { knowledgeBaseId: 'KB1', dataSourceId: 'DS1', name: 'Papers', status: 'AVAILABLE', updatedAt: time },
    ],
  },
  '/knowledgebases/KB1/datasources/DS1/documents': {
    documentDetails: [
      {
        identifier: { dataSourceType: 'S3', s3: { uri: 's3://docs/a.pdf' } },
        status: 'FAILED',
        statusReason: 'Too large.',
        updatedAt: time,
      },
      { identifier: { dataSourceType: 'CUSTOM', custom: { id: 'note 7' } }, status: 'INDEXED' },
    ],
  },
  '/knowledgebases/KB1/datasources/DS1/ingestionjobs/': { ingestionJobSummaries: [job] },
  '/knowledgebases/KB1/datasources/DS1/ingestionjobs/JOB1': {
    ingestionJob: { ...job, failureReasons: ['The role may not read s3://docs.'] },
  },
};

/**
 * Filled in the order of the requests, and never emptied, as there is one test.
 */
const asked: unknown[] = [];
const aws = await startAwsForTests({
  answers: [
    {
      match: { service: 'bedrock' },
      // The path alone chooses the reply, so a token in the request changes nothing. Requests
      // without a body, such as those for a single knowledge base or job, leave no trace in
      // `asked`.
      reply({ path }, body) {
        if (body) asked.push(JSON.parse(body));
        return Response.json(replies[path]);
      },
    },
  ],
});

test('shows knowledge bases, what they learn from, and why that has failed', async () => {
  const api = signInToKnowledgeBases({ credentials: aws.credentials, folder: temporaryFolder() });
  const region = 'eu-west-1';
  const source = { region, knowledgeBaseId: 'KB1', dataSourceId: 'DS1' };

  expect(await api.zavuBedrockListKnowledgeBases({ region, nextToken: 'here' })).toEqual({
    success: true,
    knowledgeBases: [{ id: 'KB1', name: 'Manuals', status: 'ACTIVE', updatedAt }],
    nextToken: 'more',
  });
  // The reply for KB1 has no index ARN, just the bucket's ARN and the index name. The match
  // therefore rests on the two being joined to `…:bucket/embeddings/index/manuals`.
  const users = async (indexName: string) => {
    const index = { bucketName: 'embeddings', indexName };
    const reply = await api.zavuBedrockListKnowledgeBases({ region, nextToken: 'here', index });
    return reply.success && reply.knowledgeBases.map(({ embeddingModelArn }) => embeddingModelArn);
  };
  expect(await users('manuals')).toEqual(['arn:aws:bedrock:eu-west-1::foundation-model/m']);
  // The same page is read, but its one knowledge base keeps its vectors in another index and drops
  // out.
  expect(await users('tickets')).toEqual([]);
  expect(await api.zavuBedrockListDataSources({ region, knowledgeBaseId: 'KB1' })).toEqual({
    success: true,
    dataSources: [{ id: 'DS1', name: 'Papers', status: 'AVAILABLE', updatedAt }],
  });
  // One document is known by its S3 address, the other by its custom id. The second has no time,
  // and `toEqual` takes a field that is undefined as missing.
  expect(await api.zavuBedrockListDocuments(source)).toEqual({
    success: true,
    documents: [
      { id: 's3://docs/a.pdf', status: 'FAILED', statusReason: 'Too large.', updatedAt },
      { id: 'note 7', status: 'INDEXED' },
    ],
  });
  const ingestionJob = {
    id: 'JOB1',
    status: 'FAILED',
    startedAt: updatedAt,
    updatedAt,
    scanned: 12,
    added: 9,
    modified: 0,
    deleted: 0,
    failed: 3,
  };
  expect(await api.zavuBedrockListIngestionJobs(source)).toEqual({
    success: true,
    ingestionJobs: [ingestionJob],
  });
  // The single job adds the failure reasons, which stand beside the job and not in it.
  expect(await api.zavuBedrockGetIngestionJob({ ...source, ingestionJobId: 'JOB1' })).toEqual({
    success: true,
    ingestionJob,
    failureReasons: ['The role may not read s3://docs.'],
  });
  // Three listings of knowledge bases, one plain and two by index, then data sources, documents
  // and jobs. A token that is undefined vanishes from the JSON, so the last three show none.
  expect(asked).toEqual([
    ...Array(3).fill({ nextToken: 'here', maxResults: 100 }),
    { maxResults: 100 },
    { maxResults: 1000 },
    { maxResults: 100, sortBy: { attribute: 'STARTED_AT', order: 'DESCENDING' } },
  ]);
});
