import { knowledgeBaseRequests } from '@corvane/bridge/workbench/knowledgeBases.ts';
import type { RequestRegistry } from '@corvane/shell';
import { type QueryServices, serviceAsker } from '../../connections/index.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { answerInRegion } from '../answerInRegion.ts';
import {
  listDataSources,
  listDocuments,
  listIngestionJobs,
  listKnowledgeBases,
  readIngestionJob,
} from './readKnowledgeBases.ts';

/** Answers what the window asks about the knowledge bases of Amazon Bedrock. */
export function registerKnowledgeBases(requests: RequestRegistry, services: QueryServices): void {
  const getClient = services.clients.serviceClients(
    'Amazon Bedrock',
    async () => (await import('@aws-sdk/client-bedrock-agent')).BedrockAgent,
  );
  const answer = answerInRegion(
    'Amazon Bedrock',
    serviceAsker(services, getClient, 'Region is required for knowledge bases'),
  );

  const topic = {
    zavuBedrockListKnowledgeBases: knowledgeBaseRequests.zavuBedrockListKnowledgeBases,
    zavuBedrockListDataSources: knowledgeBaseRequests.zavuBedrockListDataSources,
    zavuBedrockListDocuments: knowledgeBaseRequests.zavuBedrockListDocuments,
    zavuBedrockListIngestionJobs: knowledgeBaseRequests.zavuBedrockListIngestionJobs,
    zavuBedrockGetIngestionJob: knowledgeBaseRequests.zavuBedrockGetIngestionJob,
  };
  const handlers = logged<typeof topic>({
    zavuBedrockListKnowledgeBases: ({ region, nextToken, index }) =>
      answer(region, (client) => listKnowledgeBases(client, nextToken, index)),
    zavuBedrockListDataSources: ({ region, knowledgeBaseId, nextToken }) =>
      answer(region, (client) => listDataSources(client, knowledgeBaseId, nextToken)),
    zavuBedrockListDocuments: ({ nextToken, ...source }) =>
      answer(source.region, (client) => listDocuments(client, source, nextToken)),
    zavuBedrockListIngestionJobs: ({ nextToken, ...source }) =>
      answer(source.region, (client) => listIngestionJobs(client, source, nextToken)),
    zavuBedrockGetIngestionJob: ({ ingestionJobId, ...source }) =>
      answer(source.region, (client) => readIngestionJob(client, source, ingestionJobId)),
  });
  registerHandlers(requests, topic)(handlers);
}
