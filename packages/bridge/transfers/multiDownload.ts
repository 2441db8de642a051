import type { RecordedOwner } from '../connections/owner.ts';
import { ask, event, request } from '../declare.ts';
import type { CodedFailure, Done, Failure, JobReply, JobsReply, Removed } from '../failure.ts';

type JobId = string;

/** A selected file, or a folder with all that is in it. */
export interface DownloadSelection {
  key: string;
  isFolder: boolean;
}

export interface PlanDownloadRequest {
  bucketName: string;
  selections: DownloadSelection[];
}

/** An object of a planned download, and its path in the archive or folder. */
export interface DownloadEntry {
  key: string;
  size: number;
  /** As S3 names it, with the quotes. */
  eTag?: string | undefined;
  archivePath: string;
}

/** What a download will fetch, for the user to look over. */
export interface DownloadPlan {
  id: string;
  objectCount: number;
  totalBytes: number;
  /** The first 20 entries. */
  sample: DownloadEntry[];
}

/** The error of a plan that is too old, or was used before. Planning again helps. */
export const downloadPlanExpired = 'Download plan expired; review the selection again';

export interface ExecuteDownloadRequest {
  planId: string;
  /** The user has looked over the plan. */
  confirm: boolean;
  /** One ZIP file unless given. */
  output?: 'folder' | undefined;
}

export type ExecuteDownloadReply =
  | {
      success: true;
      jobId: JobId;
      /** The ZIP file, or the new folder. */
      filePath: string;
      output: MultiDownloadJob['output'];
      objectCount: number;
      totalBytes: number;
      started: true;
    }
  | CodedFailure;

/** Downloads of many objects as one job, planned, confirmed and kept through restarts. */
export const multiDownloadRequests = {
  multiDownloadPlan: request<PlanDownloadRequest, { success: true; plan: DownloadPlan } | Failure>(
    'multiDownload:plan',
    'reads',
  ),
  multiDownloadExecute: request<ExecuteDownloadRequest, ExecuteDownloadReply>(
    'multiDownload:execute',
    'reads',
  ),
  multiDownloadListJobs: ask<JobsReply<MultiDownloadJob>>('multiDownload:listJobs', 'reads'),
  multiDownloadHalt: request<JobId, JobReply<MultiDownloadJob>>('multiDownload:halt', 'reads'),
  multiDownloadResume: request<JobId, JobReply<MultiDownloadJob>>('multiDownload:resume', 'reads'),
  multiDownloadDiscard: request<JobId, Done>('multiDownload:discard', 'reads'),
  /** Shows what a completed job has saved in the system's file manager. */
  multiDownloadShow: request<JobId, Done>('multiDownload:show', 'reads'),
  multiDownloadClearFinished: ask<Removed>('multiDownload:clearFinished', 'reads'),
};

/** A job tells of no more objects that have failed. */
export const mostFailures = 200;

/** A download of many objects. Belongs to who began it. Times are ISO texts in UTC. */
export interface MultiDownloadJob extends RecordedOwner {
  id: string;
  bucketName: string;
  region?: string | undefined;
  output: 'zip' | 'folder';
  /** The path of the ZIP file or of the new folder. */
  destination: string;
  /** The user has agreed to lose the file that is there. */
  replacesFile?: boolean | undefined;
  /** Holds what is still needed to go on; gone when the job is completed. */
  workDir: string;
  objectCount: number;
  totalBytes: number;
  completedObjects: number;
  completedBytes: number;
  transferredBytes: number;
  md5VerifiedObjects: number;
  /** While the ZIP file is written: how much of the objects is in it. */
  packedBytes?: number | undefined;
  status: 'queued' | 'running' | 'packaging' | 'paused' | 'interrupted' | 'failed' | 'completed';
  /** Of the last run, the first `mostFailures`. */
  failures: { key: string; error: string; code?: string | undefined }[];
  error?: string | undefined;
  createdAt: string;
  updatedAt: string;
  completedAt?: string | undefined;
}

/** Subscribed by `onMultiDownloadProgress`, which differs from all others in how it ends. */
export const multiDownloadProgress = event<MultiDownloadJob & { jobId: string }>('multiDownload:progress');
