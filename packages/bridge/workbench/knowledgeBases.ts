import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';
import type { EmbeddingModelId } from './embeddingModels.ts';
import type { PageAnswer, PageRequest } from './pages.ts';
import type { IndexAddress } from './vectors.ts';

/** A knowledge base, or one of the places that it learns from. Its status is Bedrock's word; times are ISO texts. */
interface KnowledgeBase {
  id: string;
  name: string;
  description?: string | undefined;
  status?: string | undefined;
  updatedAt?: string | undefined;
}

type KnowledgeSource = KnowledgeBase;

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

interface KnowledgeDocument {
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

/** A role that Bedrock may take on. */
export interface BedrockRole {
  name: string;
  arn: string;
}

/** A knowledge base that learns from a folder, as the user wants it. */
export interface PrefixKnowledgeBase {
  name: string;
  bucketName: string;
  /** It ends with "/", or "docs" would take in "docs-old", too; empty for the whole bucket. */
  prefix: string;
  /** What Bedrock reads the folder with, and writes the vectors. */
  roleArn: string;
  modelId: EmbeddingModelId;
  /** Where its index is made. It is made itself where there is none. */
  vectorBucketName: string;
}

/** An ingestion, and the index that it fills. */
export interface IngestionAddress extends SourceAddress, IndexAddress {
  ingestionJobId: string;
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
  /** Answers with the one that runs already, if one does. */
  zavuBedrockStartIngestion: request<
    SourceAddress & { confirm: boolean },
    Answer<{ ingestionJobId: string; wasRunning: boolean }>
  >('zavu:bedrock:startIngestion', 'checked'),
  zavuBedrockListRoles: request<{ region: string }, Answer<{ roles: BedrockRole[] }>>(
    'zavu:bedrock:listRoles',
    'reads',
  ),
  /** Makes all of it in the Region of the folder, and begins to read. After a failure, the same again goes on from there. */
  zavuBedrockCreateFromPrefix: request<
    PrefixKnowledgeBase & { confirm: boolean },
    Answer<{ ingestion: IngestionAddress }>
  >('zavu:bedrock:createFromPrefix', 'checked'),
};
