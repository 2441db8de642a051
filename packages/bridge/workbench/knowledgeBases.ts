import { request } from '../declare.ts';

/** Knowledge bases of Amazon Bedrock. */
export const knowledgeBaseRequests = {
  zavuBedrockListKnowledgeBases: request('zavu:bedrock:listKnowledgeBases', 'reads'),
  zavuBedrockListDataSources: request('zavu:bedrock:listDataSources', 'reads'),
  zavuBedrockListDocuments: request('zavu:bedrock:listDocuments', 'reads'),
  zavuBedrockListIngestionJobs: request('zavu:bedrock:listIngestionJobs', 'reads'),
  zavuBedrockGetIngestionJob: request('zavu:bedrock:getIngestionJob', 'reads'),
  zavuBedrockStartIngestion: request('zavu:bedrock:startIngestion', 'checked'),
  zavuBedrockCreateFromPrefix: request('zavu:bedrock:createFromPrefix', 'checked'),
};
