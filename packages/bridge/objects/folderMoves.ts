import { ask, event, request } from '../declare.ts';
import type { Done, JobReply, JobsReply, Removed } from '../failure.ts';
import type { FolderMoveJob } from './folderMoveJob.ts';

type JobId = string;

/** Moves of whole folders, planned, confirmed and kept through restarts. */
export const folderMoveRequests = {
  /** Tells of its progress by `onPrefixMovePlanProgress` until it answers. */
  prefixMovePlan: request('planPrefixMove', 'reads'),
  prefixMoveStart: request('startPrefixMove', 'changes'),
  prefixMoveList: ask<JobsReply<FolderMoveJob>>('listPrefixMoveJobs', 'reads'),
  prefixMoveHalt: request<JobId, JobReply<FolderMoveJob>>('prefixMove:halt', 'reads'),
  prefixMoveResume: request<JobId, JobReply<FolderMoveJob>>('resumePrefixMove', 'changes'),
  prefixMoveRetryFailures: request<JobId, JobReply<FolderMoveJob>>('retryPrefixMoveFailures', 'changes'),
  prefixMoveDiscard: request<JobId, Done>('prefixMove:discard', 'reads'),
  prefixMoveClearFinished: ask<Removed>('prefixMove:clearFinished', 'reads'),
};

export interface FolderMovePlanProgress {
  bucketName: string;
  sourcePrefix: string;
  scannedObjects: number;
  scannedBytes: number;
  pages: number;
}

export const folderMoveEvents = {
  onPrefixMovePlanProgress: event<FolderMovePlanProgress>('prefixMove:planProgress'),
  onPrefixMoveProgress: event<FolderMoveJob>('prefixMove:progress'),
};
