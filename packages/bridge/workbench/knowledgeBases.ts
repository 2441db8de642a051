import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';
import type { PageAnswer, PageRequest } from './pages.ts';
import type { IndexAddress } from './vectors.ts';

/** A knowledge base, or one of the places that it learns from. Its status is Bedrock's word; times are ISO texts. */
export interface KnowledgeBase {
  id: string;
  name: string;
  description?: string | undefined;
  status?: string | undefined;
  updatedAt?: string | undefined;
}

export type KnowledgeSource = KnowledgeBase;

/** A knowledge base that keeps what it has learned in an index of S3 Vectors. */
export interface IndexUser extends KnowledgeBase {
  /** The model that makes its vectors, as an ARN. */
  embeddingModelArn?: string | undefined;
}

export interface SourceAddress {
  region: string;
  knowledgeBaseId: string;
  dataSourceId: string;
}

export interface KnowledgeDocument {
  /** Where it lies, as in s3://bucket/key, or what it was called by who has added it. */
  id: string;
  status?: string | undefined;
  /** Why it is not, or not wholly, in the knowledge base. */
  statusReason?: string | undefined;
  updatedAt?: string | undefined;
}

/** One run that brings a knowledge base up to date with a source. */
export interface IngestionJob {
  id: string;
  status?: string | undefined;
  startedAt?: string | undefined;
  updatedAt?: string | undefined;
  /** How many documents it has met so far, and what became of them. */
  scanned: number;
  added: number;
  modified: number;
  deleted: number;
  failed: number;
}

/** Knowledge bases of Amazon Bedrock. */
export const knowledgeBaseRequests = {
  /** With an index, only those that keep their vectors there. */
  zavuBedrockListKnowledgeBases: request<
    PageRequest & { index?: Omit<IndexAddress, 'region'> | undefined },
    PageAnswer<{ knowledgeBases: IndexUser[] }>
  >('zavu:bedrock:listKnowledgeBases', 'reads'),
  zavuBedrockListDataSources: request<
    PageRequest & { knowledgeBaseId: string },
    PageAnswer<{ dataSources: KnowledgeSource[] }>
  >('zavu:bedrock:listDataSources', 'reads'),
  zavuBedrockListDocuments: request<
    PageRequest & SourceAddress,
    PageAnswer<{ documents: KnowledgeDocument[] }>
  >('zavu:bedrock:listDocuments', 'reads'),
  /** The latest first. */
  zavuBedrockListIngestionJobs: request<
    PageRequest & SourceAddress,
    PageAnswer<{ ingestionJobs: IngestionJob[] }>
  >('zavu:bedrock:listIngestionJobs', 'reads'),
  /** Tells also why something has failed, which no list does. */
  zavuBedrockGetIngestionJob: request<
    SourceAddress & { ingestionJobId: string },
    Answer<{ ingestionJob: IngestionJob; failureReasons: string[] }>
  >('zavu:bedrock:getIngestionJob', 'reads'),
  zavuBedrockStartIngestion: request('zavu:bedrock:startIngestion', 'checked'),
  zavuBedrockCreateFromPrefix: request('zavu:bedrock:createFromPrefix', 'checked'),
};
