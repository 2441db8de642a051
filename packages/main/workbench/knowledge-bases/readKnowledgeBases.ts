import type { BedrockAgent, IngestionJob as Job } from '@aws-sdk/client-bedrock-agent';
import type { IngestionJob, SourceAddress } from '@corvane/bridge/workbench/knowledgeBases.ts';

export async function listKnowledgeBases(client: BedrockAgent, nextToken: string | undefined) {
  const page = await client.listKnowledgeBases({ nextToken, maxResults: 100 });
  return {
    knowledgeBases: (page.knowledgeBaseSummaries ?? []).flatMap(({ knowledgeBaseId, ...base }) =>
      describe(knowledgeBaseId, base),
    ),
    nextToken: page.nextToken,
  };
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

interface Summary {
  name: string | undefined;
  description?: string | undefined;
  status: string | undefined;
  updatedAt: Date | undefined;
}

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
  return {
    ingestionJob: describeJob(ingestionJob ?? { ingestionJobId }),
    failureReasons: ingestionJob?.failureReasons ?? [],
  };
}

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
