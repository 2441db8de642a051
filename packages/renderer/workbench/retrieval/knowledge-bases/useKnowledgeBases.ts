import type {
  IngestionJob,
  PrefixKnowledgeBase,
  SourceAddress,
} from '@corvane/bridge/workbench/knowledgeBases.ts';
import type { IndexAddress } from '@corvane/bridge/workbench/vectors.ts';
import { collectAllPages } from '../../../answers/collectAllPages.ts';
import { useChange, useRead } from '../../../requests/index.ts';

export function useKnowledgeBases(region: string) {
  return useRead({
    key: ['retrieval', 'knowledgeBases', region],
    request: () =>
      collectAllPages(
        (nextToken) => api.zavuBedrockListKnowledgeBases({ region, nextToken }),
        'knowledgeBases',
      ),
  });
}

/** The knowledge bases that keep their vectors in an index. */
export function useIndexUsers({ region, ...index }: IndexAddress) {
  return useRead({
    key: ['retrieval', 'indexUsers', region, index.bucketName, index.indexName],
    request: () =>
      collectAllPages(
        (nextToken) => api.zavuBedrockListKnowledgeBases({ region, nextToken, index }),
        'knowledgeBases',
      ),
  });
}

/** What a knowledge base learns from; nothing is read without one. */
export function useDataSources(region: string, knowledgeBaseId = '') {
  return useRead({
    key: ['retrieval', 'knowledgeSources', region, knowledgeBaseId],
    request: () =>
      collectAllPages(
        (nextToken) => api.zavuBedrockListDataSources({ region, knowledgeBaseId, nextToken }),
        'dataSources',
      ),
    enabled: knowledgeBaseId !== '',
  });
}

const partsOf = ({ region, knowledgeBaseId, dataSourceId }: SourceAddress) => [
  region,
  knowledgeBaseId,
  dataSourceId,
];

export function useDocuments(source: SourceAddress) {
  return useRead({
    key: ['retrieval', 'knowledgeDocuments', ...partsOf(source)],
    request: () =>
      collectAllPages((nextToken) => api.zavuBedrockListDocuments({ ...source, nextToken }), 'documents'),
    staleTime: 0,
  });
}

export function useIngestionJobs(source: SourceAddress) {
  return useRead({
    key: ['retrieval', 'ingestionJobs', ...partsOf(source)],
    request: () =>
      collectAllPages(
        (nextToken) => api.zavuBedrockListIngestionJobs({ ...source, nextToken }),
        'ingestionJobs',
      ),
    staleTime: 0,
  });
}

export const isRunning = ({ status = '' }: IngestionJob) =>
  ['STARTING', 'IN_PROGRESS', 'STOPPING'].includes(status);

/** How a job of the list stands now, followed while it runs, and why some of it has failed. */
export function useIngestionJob(source: SourceAddress, listed: IngestionJob, isWanted: boolean) {
  return useRead({
    key: ['retrieval', 'ingestionJob', ...partsOf(source), listed.id],
    request: () => api.zavuBedrockGetIngestionJob({ ...source, ingestionJobId: listed.id }),
    enabled: isWanted || isRunning(listed),
    refetchInterval: ({ state }) => (state.data && isRunning(state.data.ingestionJob) ? 3000 : false),
  });
}

/** Makes a knowledge base of a folder, once the user has accepted what that costs. */
export function useCreateFromPrefix() {
  return useChange({
    request: (wanted: PrefixKnowledgeBase) => api.zavuBedrockCreateFromPrefix({ ...wanted, confirm: true }),
    name: 'Creation',
    review: ({ bucketName, prefix }) => ({
      operation: 'bedrock-kb-create',
      resource: `s3://${bucketName}/${prefix}`,
    }),
    // Also a try that fails may have made an index.
    touches: () => [['retrieval']],
  });
}

/** Has Bedrock read what has changed in a data source, once the user has accepted what that costs. */
export function useStartIngestion() {
  return useChange({
    request: (source: SourceAddress) => api.zavuBedrockStartIngestion({ ...source, confirm: true }),
    name: 'Ingestion',
    review: ({ region, knowledgeBaseId }) => ({
      operation: 'bedrock-kb-sync',
      region,
      resource: knowledgeBaseId,
    }),
    touches: (source) => [['retrieval', 'ingestionJobs', ...partsOf(source)]],
  });
}
