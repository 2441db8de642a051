import { request } from '../declare.ts';
import type { Answer, CodedFailure } from '../failure.ts';
import type { Tag } from './tags.ts';

/** A list of objects with a bucket and a key in each row. */
export const CSV_MANIFEST_FORMAT = 'S3BatchOperations_CSV_20180820';
/** The manifest.json of an S3 Inventory report. */
export const INVENTORY_MANIFEST_FORMAT = 'S3InventoryReport_CSV_20161130';

/** What a job does to each object. */
export type BatchOperation =
  | { type: 'S3PutObjectTagging'; tagSet: Tag[] }
  | { type: 'S3DeleteObjectTagging' }
  | {
      type: 'S3PutObjectCopy';
      /** The ARN of the bucket that gets the copies. */
      targetResource: string;
      storageClass?: string | undefined;
      metadataDirective?: 'COPY' | 'REPLACE' | undefined;
      kmsKeyId?: string | undefined;
    }
  | {
      type: 'S3InitiateRestoreObject';
      expirationInDays?: number | undefined;
      glacierJobTier?: 'BULK' | 'STANDARD' | undefined;
    }
  | { type: 'LambdaInvoke'; functionArn: string };

export type BatchOperationType = BatchOperation['type'];

/** The list of a job's objects, and the very version of it that the job is for. */
export interface BatchManifest {
  spec: {
    format: typeof CSV_MANIFEST_FORMAT | typeof INVENTORY_MANIFEST_FORMAT;
    /** The columns of a CSV list. */
    fields?: string[] | undefined;
  };
  location: { objectArn: string; eTag: string };
}

/** Where S3 writes how each object went. */
export interface BatchReport {
  /** The bucket's ARN. */
  bucket?: string | undefined;
  prefix?: string | undefined;
  format?: string | undefined;
  enabled?: boolean | undefined;
  reportScope?: string | undefined;
}

export interface BatchJobConfig {
  /** The ARN of the role in whose name S3 works. */
  roleArn: string;
  description?: string | undefined;
  /** 10 unless given; higher ones come first. */
  priority?: number | undefined;
  manifest: BatchManifest;
  operation: BatchOperation;
  report?: BatchReport | undefined;
  /** Whether the job waits until somebody confirms it, as it does unless this is false. */
  confirmationRequired?: boolean | undefined;
  /** However often it is sent, there is one job for it. */
  clientRequestToken?: string | undefined;
  /** Has the job looked over once more before it is made. */
  reviewed?: boolean | undefined;
}

/** What is known of a job's manifest. */
export interface BatchManifestSummary {
  format: BatchManifest['spec']['format'];
  bucket: string;
  key: string;
  /** As it is now, without quotes. */
  eTag: string;
  sizeBytes: number;
  /** How many it lists; null for an S3 Inventory report, which does not tell. */
  objects: number | null;
  /** The number was worked out from the first 1 MiB. */
  objectsEstimated: boolean;
  /** The first few: objects, or the data files of an S3 Inventory report. */
  sampleKeys: string[];
  /** The bucket that these objects are in; empty where the manifest names none. */
  sourceBucket: string;
  /** Of an S3 Inventory report only. */
  inventoryFiles?: number;
  inventoryFilesBytes?: number;
}

/** What a job costs in US dollars; null where that depends on what nobody knows yet. */
export interface BatchJobEstimate {
  objects: number | null;
  jobUsd: number;
  objectsUsd: number | null;
  operationUsd: number | null;
  /** What the requests of the operation itself are. */
  operationLabel: string;
  totalUsd: number | null;
  notes: string[];
  /** The day on which the prices were last compared with AWS's. */
  pricesReviewedAt: string;
  sourceUrl: string;
}

/** A job that was looked over, and can be made as it stands here. */
export interface BatchJobPreview {
  config: BatchJobConfig;
  /** Where the job has to be made. */
  region: string;
  warnings: string[];
  manifest: BatchManifestSummary;
  estimate: BatchJobEstimate;
}

/** Why a job cannot be made: everything that is wrong with it. */
export interface BatchPreviewRefusal extends CodedFailure {
  errors: string[];
  warnings: string[];
  /** Set when the manifest is another one by now. */
  currentETag?: string | undefined;
}

export interface BatchProgress {
  totalNumberOfTasks?: number | undefined;
  numberOfTasksSucceeded?: number | undefined;
  numberOfTasksFailed?: number | undefined;
}

interface BatchJobState {
  jobId: string;
  description?: string | undefined;
  priority?: number | undefined;
  /** As AWS calls it: "Suspended" waits for its confirmation. */
  status: string;
  /** ISO text in UTC. */
  creationTime?: string | undefined;
  terminationDate?: string | undefined;
  progressSummary?: BatchProgress | undefined;
}

export interface BatchJobSummary extends BatchJobState {
  /** Its name, such as "S3PutObjectTagging". */
  operation?: string | undefined;
}

export interface BatchJobDetail extends BatchJobState {
  /** As AWS describes it. */
  operation?: object | undefined;
  statusUpdateReason?: string | undefined;
  roleArn?: string | undefined;
  manifest?:
    | {
        location?: { objectArn?: string | undefined; eTag?: string | undefined } | undefined;
        spec?: { format?: string | undefined; fields?: string[] | undefined } | undefined;
      }
    | undefined;
  failureReasons?: { failureCode?: string | undefined; failureReason?: string | undefined }[] | undefined;
  report?: BatchReport | undefined;
}

/** Whose jobs, and in which Region: those of the session unless they are named. */
interface BatchPlace {
  accountId?: string | undefined;
  region?: string | undefined;
}

/** Jobs of S3 Batch Operations. */
export const batchJobRequests = {
  /** One page, which begins behind the token: 20 jobs unless there are to be more. */
  listBatchJobs: request<
    BatchPlace & {
      jobStatuses?: string[] | undefined;
      maxResults?: number | undefined;
      nextToken?: string | undefined;
    },
    Answer<{ jobs: BatchJobSummary[]; nextToken?: string | undefined }>
  >('listBatchJobs', 'reads'),
  describeBatchJob: request<BatchPlace & { jobId: string }, Answer<{ job: BatchJobDetail }>>(
    'describeBatchJob',
    'reads',
  ),
  /** Looks over a job and its manifest before it is made. */
  previewBatchJob: request<
    { config: BatchJobConfig },
    ({ success: true } & BatchJobPreview) | BatchPreviewRefusal
  >('previewBatchJob', 'reads'),
  createBatchJob: request<BatchPlace & { config: BatchJobConfig }, Answer<{ jobId: string }>>(
    'createBatchJob',
    'changes',
  ),
  /** Lets a job that waits begin, or ends one. */
  updateBatchJobStatus: request<
    BatchPlace & {
      jobId: string;
      requestedJobStatus: 'Ready' | 'Cancelled';
      statusUpdateReason?: string | undefined;
    },
    Answer<{ jobId: string; status: string }>
  >('updateBatchJobStatus', 'changes'),
};
