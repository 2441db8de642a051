import { ask, event, request } from '../declare.ts';
import type { Done, JobReply, JobsReply, Removed } from '../failure.ts';

type JobId = string;

/** Downloads of many objects as one job, planned, confirmed and kept through restarts. */
export const multiDownloadRequests = {
  multiDownloadPlan: request('multiDownload:plan', 'reads'),
  multiDownloadExecute: request('multiDownload:execute', 'reads'),
  multiDownloadListJobs: ask<JobsReply<MultiDownloadJob>>('multiDownload:listJobs', 'reads'),
  multiDownloadHalt: request<JobId, JobReply<MultiDownloadJob>>('multiDownload:halt', 'reads'),
  multiDownloadResume: request<JobId, JobReply<MultiDownloadJob>>('multiDownload:resume', 'reads'),
  multiDownloadDiscard: request<JobId, Done>('multiDownload:discard', 'reads'),
  multiDownloadClearFinished: ask<Removed>('multiDownload:clearFinished', 'reads'),
};

export interface MultiDownloadJob {
  id: string;
  bucketName: string;
  region?: string;
  profileName?: string;
  /** `aws`, or the endpoint of an S3-compatible connection. */
  connectionId?: string;
  output: 'zip' | 'folder';
  /** The path of the ZIP file or of the new folder. */
  destination: string;
  workDir: string;
  objectCount: number;
  totalBytes: number;
  completedObjects: number;
  completedBytes: number;
  transferredBytes: number;
  md5VerifiedObjects: number;
  status: 'queued' | 'running' | 'packaging' | 'paused' | 'interrupted' | 'failed' | 'completed';
  failures: { key: string; error: string; code?: string }[];
  error?: string;
  createdAt: string;
  updatedAt: string;
  completedAt?: string;
}

/** Subscribed by `onMultiDownloadProgress`, which differs from all others in how it ends. */
export const multiDownloadProgress = event<MultiDownloadJob & { jobId: string }>('multiDownload:progress');
