/*
 * Connects the window's requests about knowledge bases to the functions that carry them out.
 * Reading goes through `answer` with a client for the Region in the request. The two changes,
 * starting an ingestion and creating from a folder, go through `recordedChange` together with the
 * user's confirmation. Creating alone needs two services at once, so it bundles askers for Bedrock
 * and S3 Vectors, both bound to the Region of the bucket.
 */
import { isEmbeddingModel } from '@corvane/bridge/workbench/embeddingModels.ts';
import { knowledgeBaseRequests, type PrefixKnowledgeBase } from '@corvane/bridge/workbench/knowledgeBases.ts';
import type { RequestRegistry } from '@corvane/shell';
import { type QueryServices, serviceAsker } from '../../connections/index.ts';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { isFilled, isText, requireBucketName, requireInput } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { answerInRegion } from '../answerInRegion.ts';
import type { Workbench } from '../mutationGuard.ts';
import { recordedChange } from '../recordedChange.ts';
import { createFromPrefix } from './createFromPrefix.ts';
import type { KnowledgeBaseClients } from './knowledgeBaseClients.ts';
import { listBedrockRoles } from './listRoles.ts';
import {
  listDataSources,
  listDocuments,
  listIngestionJobs,
  listKnowledgeBases,
  readIngestionJob,
} from './readKnowledgeBases.ts';
import { startIngestion } from './startIngestion.ts';

interface KnowledgeBaseServices extends QueryServices {
  workbench: Workbench;
  /** Milliseconds between two looks whether AWS has finished something. */
  pause?: number;
}

/** Answers what the window asks about the knowledge bases of Amazon Bedrock. */
export function registerKnowledgeBases(requests: RequestRegistry, services: KnowledgeBaseServices): void {
  // Can be set from outside, so that a caller with quick replies need not wait three seconds
  // between looks.
  const { workbench, pause = 3_000 } = services;
  // The SDK is imported inside the function, so loading this module does not load it. The same
  // holds for the other two services.
  const getClient = services.clients.serviceClients(
    'Amazon Bedrock',
    async () => (await import('@aws-sdk/client-bedrock-agent')).BedrockAgent,
  );
  // Used bare where the result is worked on further, as in the steps of `createFromPrefix`, and
  // wrapped in `answer` where it goes straight to the window.
  const ask = serviceAsker(services, getClient, 'Region is required for knowledge bases');
  const answer = answerInRegion('Amazon Bedrock', ask);
  const getVectors = services.clients.serviceClients(
    'S3 Vectors',
    async () => (await import('@aws-sdk/client-s3vectors')).S3Vectors,
  );
  const askVectors = serviceAsker(services, getVectors, 'Region is required for S3 Vectors');
  const getIam = services.clients.serviceClients(
    'IAM',
    async () => (await import('@aws-sdk/client-iam')).IAM,
  );
  const askIam = serviceAsker(services, getIam, 'Region is required for IAM');

  const handlers = logged<typeof knowledgeBaseRequests>({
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

    // `confirm` is taken out here, so that what remains is just the address of the data source.
    zavuBedrockStartIngestion: ({ confirm, ...source }) =>
      recordedChange(workbench, {
        operation: 'Start ingestion',
        resource: source.knowledgeBaseId,
        confirm,
        make: () => ask(source.region, (client) => startIngestion(client, source)),
      }),
    // Roles belong to the account, not to a Region. One is passed because the asker requires it.
    zavuBedrockListRoles: ({ region }) =>
      answerCoded('IAM has failed', () => askIam(region, listBedrockRoles)),
    zavuBedrockCreateFromPrefix: ({ confirm, ...wanted }) =>
      recordedChange(workbench, {
        operation: 'Create knowledge base',
        resource: wanted.name,
        confirm,
        async make() {
          // Comes first, so that bad input fails before anything is asked of AWS or made there.
          checkWanted(wanted);
          // The request carries no Region. The bucket's own decides, and the vector bucket, index
          // and knowledge base are all made there.
          const region = await services.clients.locateBucket(wanted.bucketName);
          // With the Region bound here, the steps further down cannot mix Regions by mistake.
          const bedrock: KnowledgeBaseClients['bedrock'] = (work) => ask(region, work);
          const vectors: KnowledgeBaseClients['vectors'] = (work) => askVectors(region, work);
          // The reply holds the Region and ids that the window needs to follow the ingestion with
          // `zavuBedrockGetIngestionJob`.
          return { ingestion: await createFromPrefix({ region, bedrock, vectors, pause }, wanted) };
        },
      }),
  });
  registerHandlers(requests, knowledgeBaseRequests)(handlers);
}

/**
 * Checks at run time what the type promises, as the values come from the window. The first one
 * that does not hold is reported.
 */
function checkWanted({
  name,
  bucketName,
  prefix,
  roleArn,
  modelId,
  vectorBucketName,
}: PrefixKnowledgeBase): void {
  requireInput(isFilled(name), 'A name is required');
  requireBucketName(bucketName);
  // S3 prefixes are compared as plain text: `docs` would take in `docs-old/pump.md` as well, while
  // `docs/` does not. An empty prefix is allowed and means the whole bucket.
  const isFolder = isText(prefix) && (prefix === '' || prefix.endsWith('/'));
  requireInput(isFolder, 'A folder ends with "/", as others may begin with the same name');
  requireInput(isFilled(roleArn), 'A role is required');
  // `ensureIndex` and `ensureKnowledgeBase` look up the model's dimensions without a check of
  // their own, so an unknown model must be stopped here.
  requireInput(isEmbeddingModel(modelId), 'This model is not known here');
  requireInput(isFilled(vectorBucketName), 'A vector bucket is required');
}
