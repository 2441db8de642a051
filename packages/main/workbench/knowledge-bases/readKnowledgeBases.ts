/*
 * Reads knowledge bases, data sources, documents and ingestion jobs from Bedrock and reduces them
 * to plain objects with times as ISO strings. The listings read one page per call and hand on
 * Bedrock's token, so a caller that needs everything must repeat them. Knowledge bases and data
 * sources pass through `describe`, and jobs through `describeJob`, whether listed or read singly.
 * `findUsers` serves both the listing by index and the check before a new knowledge base is made.
 */
import type { BedrockAgent, IngestionJob as Job } from '@aws-sdk/client-bedrock-agent';
import type { IndexUser, IngestionJob, SourceAddress } from '@corvane/bridge/workbench/knowledgeBases.ts';
import type { IndexAddress } from '@corvane/bridge/workbench/vectors.ts';
import { inLanes } from '../../async/inLanes.ts';

/** Lists one page of knowledge bases; with an index, those that keep their vectors there. */
export async function listKnowledgeBases(
  client: BedrockAgent,
  nextToken: string | undefined,
  index: Omit<IndexAddress, 'region'> | undefined,
) {
  const page = await client.listKnowledgeBases({ nextToken, maxResults: 100 });
  const knowledgeBases: IndexUser[] = (page.knowledgeBaseSummaries ?? []).flatMap(
    ({ knowledgeBaseId, ...base }) => describe(knowledgeBaseId, base),
  );
  // The filter works on a page that has been read already. A page can thus come out empty and
  // still have a token, so an empty list does not mean the end.
  return {
    knowledgeBases: index
      ? await findUsers(client, knowledgeBases, `:bucket/${index.bucketName}/index/${index.indexName}`)
      : knowledgeBases,
    nextToken: page.nextToken,
  };
}

/**
 * Finds those that keep their vectors in an index, by the end of its ARN. Only a look at each tells that, and which model makes the
 * vectors.
 */
export async function findUsers(client: BedrockAgent, bases: readonly IndexUser[], endOfArn: string) {
  // The looks may finish in any order. Keyed by id, their results can be put back into the order
  // of `bases` at the end.
  const users = new Map<string, IndexUser>();
  await inLanes(5, bases, async (base) => {
    const { knowledgeBase } = await client.getKnowledgeBase({ knowledgeBaseId: base.id });
    const { vectorBucketArn, indexName, indexArn } =
      knowledgeBase?.storageConfiguration?.s3VectorsConfiguration ?? {};
    // Bedrock may name the index by its own ARN or by bucket and name, and both are brought to one
    // form. An end such as `:bucket/embeddings/index/manuals` does not match a bucket
    // `old-embeddings`, and a whole ARN works too, as it ends with itself. Where there is no S3
    // Vectors storage, the text holds `undefined` and does not match such an end.
    const place = indexArn ?? `${vectorBucketArn}/index/${indexName}`;
    if (!place.endsWith(endOfArn)) return;
    const { embeddingModelArn } =
      knowledgeBase?.knowledgeBaseConfiguration?.vectorKnowledgeBaseConfiguration ?? {};
    users.set(base.id, { ...base, embeddingModelArn });
  });
  return bases.flatMap(({ id }) => users.get(id) ?? []);
}

export async function listDataSources(
  client: BedrockAgent,
  knowledgeBaseId: string,
  nextToken: string | undefined,
) {
  const page = await client.listDataSources({ knowledgeBaseId, nextToken, maxResults: 100 });
  return {
    dataSources: (page.dataSourceSummaries ?? []).flatMap(({ dataSourceId, ...source }) =>
      describe(dataSourceId, source),
    ),
    nextToken: page.nextToken,
  };
}

/**
 * The fields that summaries of knowledge bases and data sources share.
 */
interface Summary {
  name: string | undefined;
  description?: string | undefined;
  status: string | undefined;
  updatedAt: Date | undefined;
}

/**
 * An entry without an id is dropped, as nothing more could be asked about it. One without a name
 * goes by its id. The array lets `flatMap` do both.
 */
const describe = (id: string | undefined, { name, description, status, updatedAt }: Summary) =>
  id ? [{ id, name: name || id, description, status, updatedAt: updatedAt?.toISOString() }] : [];

export async function listDocuments(
  client: BedrockAgent,
  { knowledgeBaseId, dataSourceId }: SourceAddress,
  nextToken: string | undefined,
) {
  const page = await client.listKnowledgeBaseDocuments({
    knowledgeBaseId,
    dataSourceId,
    nextToken,
    maxResults: 1000,
  });
  // Unlike the summaries, a document without a known address is kept, with an empty id, so that
  // its status still shows.
  return {
    documents: (page.documentDetails ?? []).map(({ identifier, status, statusReason, updatedAt }) => ({
      id: identifier?.s3?.uri ?? identifier?.custom?.id ?? '',
      status,
      statusReason,
      updatedAt: updatedAt?.toISOString(),
    })),
    nextToken: page.nextToken,
  };
}

export async function listIngestionJobs(
  client: BedrockAgent,
  { knowledgeBaseId, dataSourceId }: SourceAddress,
  nextToken: string | undefined,
) {
  // Newest first matters beyond display: `startIngestion` looks for the running job in the first
  // page alone.
  const page = await client.listIngestionJobs({
    knowledgeBaseId,
    dataSourceId,
    nextToken,
    maxResults: 100,
    sortBy: { attribute: 'STARTED_AT', order: 'DESCENDING' },
  });
  return { ingestionJobs: (page.ingestionJobSummaries ?? []).map(describeJob), nextToken: page.nextToken };
}

export async function readIngestionJob(
  client: BedrockAgent,
  { knowledgeBaseId, dataSourceId }: SourceAddress,
  ingestionJobId: string,
) {
  const { ingestionJob } = await client.getIngestionJob({ knowledgeBaseId, dataSourceId, ingestionJobId });
  // Without a job in the reply, the id that was asked for still comes back, with no status and all
  // counts 0.
  return {
    ingestionJob: describeJob(ingestionJob ?? { ingestionJobId }),
    failureReasons: ingestionJob?.failureReasons ?? [],
  };
}

/**
 * Takes a partial job, since summaries, full jobs and a bare id all come here. A count that
 * Bedrock leaves out becomes 0.
 */
function describeJob({
  ingestionJobId: id = '',
  status,
  startedAt,
  updatedAt,
  statistics = {},
}: Partial<Job>): IngestionJob {
  return {
    id,
    status,
    startedAt: startedAt?.toISOString(),
    updatedAt: updatedAt?.toISOString(),
    scanned: statistics.numberOfDocumentsScanned ?? 0,
    added: statistics.numberOfNewDocumentsIndexed ?? 0,
    modified: statistics.numberOfModifiedDocumentsIndexed ?? 0,
    deleted: statistics.numberOfDocumentsDeleted ?? 0,
    failed: statistics.numberOfDocumentsFailed ?? 0,
  };
}
