import { ask, event, request } from '../declare.ts';
import type { Answer, JobReply, JobsReply, Removed } from '../failure.ts';
import type { PrefixMoveJob } from './folderMoveJob.ts';
import type { PrefixMovePlan, PrefixMovePlanRequest } from './folderMovePlan.ts';

type JobId = string;

export interface StartPrefixMoveRequest {
  planId: string;
  /** The user has looked over the plan. */
  confirm: boolean;
  /** For the audit log; the plan has its own. */
  bucketName?: string | undefined;
}

/** Moves of whole folders, planned, confirmed and kept through restarts. */
export const folderMoveRequests = {
  /** Plans a move, and tells how far it is by `onPrefixMovePlanProgress` until it answers. */
  prefixMovePlan: request<PrefixMovePlanRequest, Answer<{ plan: PrefixMovePlan }>>('planPrefixMove', 'reads'),
  prefixMoveStart: request<StartPrefixMoveRequest, JobReply<PrefixMoveJob>>('startPrefixMove', 'changes'),
  prefixMoveList: ask<JobsReply<PrefixMoveJob>>('listPrefixMoveJobs', 'reads'),
  prefixMoveHalt: request<JobId, JobReply<PrefixMoveJob>>('prefixMove:halt', 'reads'),
  prefixMoveResume: request<JobId, JobReply<PrefixMoveJob>>('resumePrefixMove', 'changes'),
  prefixMoveRetryFailures: request<JobId, JobReply<PrefixMoveJob>>('retryPrefixMoveFailures', 'changes'),
  /** A `warning` tells of parts of a half-made copy that stay in the bucket. */
  prefixMoveDiscard: request<JobId, Answer<{ warning?: string | undefined }>>('prefixMove:discard', 'reads'),
  prefixMoveClearFinished: ask<Removed>('prefixMove:clearFinished', 'reads'),
};

export interface PrefixMovePlanProgress {
  bucketName: string;
  sourcePrefix: string;
  scannedObjects: number;
  scannedBytes: number;
}

export const folderMoveEvents = {
  onPrefixMovePlanProgress: event<PrefixMovePlanProgress>('prefixMove:planProgress'),
  onPrefixMoveProgress: event<PrefixMoveJob>('prefixMove:progress'),
};
