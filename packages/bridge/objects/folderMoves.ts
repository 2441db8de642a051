import { ask, event, request } from '../declare.ts';
import type { Answer, Failure, JobReply, JobsReply, Removed } from '../failure.ts';
import type { FolderMoveJob } from './folderMoveJob.ts';
import type { FolderMovePlan, FolderMovePlanRequest } from './folderMovePlan.ts';

type JobId = string;

export interface StartFolderMoveRequest {
  planId: string;
  /** The user has looked over the plan. */
  confirm: boolean;
  /** For the audit log; the plan has its own. */
  bucketName?: string | undefined;
}

/** A `warning` tells of parts of a half-made copy that stay in the bucket. */
export type DiscardFolderMoveReply = { success: true; warning?: string | undefined } | Failure;

/** Moves of whole folders, planned, confirmed and kept through restarts. */
export const folderMoveRequests = {
  /** Tells of its progress by `onPrefixMovePlanProgress` until it answers. */
  prefixMovePlan: request<FolderMovePlanRequest, Answer<{ plan: FolderMovePlan }>>('planPrefixMove', 'reads'),
  prefixMoveStart: request<StartFolderMoveRequest, JobReply<FolderMoveJob>>('startPrefixMove', 'changes'),
  prefixMoveList: ask<JobsReply<FolderMoveJob>>('listPrefixMoveJobs', 'reads'),
  prefixMoveHalt: request<JobId, JobReply<FolderMoveJob>>('prefixMove:halt', 'reads'),
  prefixMoveResume: request<JobId, JobReply<FolderMoveJob>>('resumePrefixMove', 'changes'),
  prefixMoveRetryFailures: request<JobId, JobReply<FolderMoveJob>>('retryPrefixMoveFailures', 'changes'),
  prefixMoveDiscard: request<JobId, DiscardFolderMoveReply>('prefixMove:discard', 'reads'),
  prefixMoveClearFinished: ask<Removed>('prefixMove:clearFinished', 'reads'),
};

export interface FolderMovePlanProgress {
  bucketName: string;
  sourcePrefix: string;
  scannedObjects: number;
  scannedBytes: number;
}

export const folderMoveEvents = {
  onPrefixMovePlanProgress: event<FolderMovePlanProgress>('prefixMove:planProgress'),
  onPrefixMoveProgress: event<FolderMoveJob>('prefixMove:progress'),
};
