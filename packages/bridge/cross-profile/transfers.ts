import { ask, event, request } from '../declare.ts';
import type { Answer, CodedFailure, JobsReply, Removed } from '../failure.ts';
import type { CrossProfilePreflightResult } from './preflight.ts';
import type {
  CrossProfileTransferFailure,
  CrossProfileTransferJob,
  CrossProfileTransferRequest,
} from './transferJob.ts';

type JobId = string;

/** A failure that names the saved profile that is read-only, where that is the reason. */
export interface SavedProfileRefusal extends CodedFailure {
  profile?: string | undefined;
  role?: 'source' | 'destination' | undefined;
}

type TransferReply = { success: true; job: CrossProfileTransferJob } | SavedProfileRefusal;

/** Copies and moves between two saved profiles; the guard judges the profiles that a job changes. */
export const crossProfileTransferRequests = {
  crossProfileTransferPreflight: request<CrossProfileTransferRequest, CrossProfilePreflightResult>(
    'crossProfileTransfer:preflight',
    'reads',
  ),
  crossProfileTransferStart: request<CrossProfileTransferRequest, TransferReply>(
    'crossProfileTransfer:start',
    'checked',
  ),
  crossProfileTransferList: ask<JobsReply<CrossProfileTransferJob>>('crossProfileTransfer:list', 'reads'),
  /** Only this request brings what has failed. */
  crossProfileTransferGet: request<
    JobId,
    Answer<{ job: CrossProfileTransferJob; failures: CrossProfileTransferFailure[] }>
  >('crossProfileTransfer:get', 'reads'),
  crossProfileTransferPause: request<JobId, TransferReply>('crossProfileTransfer:pause', 'reads'),
  crossProfileTransferResume: request<JobId, TransferReply>('crossProfileTransfer:resume', 'checked'),
  crossProfileTransferCancel: request<JobId, TransferReply>('crossProfileTransfer:cancel', 'reads'),
  /** Answers a new job for what has failed. */
  crossProfileTransferRetryFailures: request<JobId, TransferReply>(
    'crossProfileTransfer:retryFailures',
    'checked',
  ),
  crossProfileTransferClearFinished: ask<Removed>('crossProfileTransfer:clearFinished', 'reads'),
};

export const crossProfileTransferEvents = {
  /** Brings a job as it stands, of its progress now and then. */
  onCrossProfileTransferProgress: event<CrossProfileTransferJob>('crossProfileTransfer:progress'),
};
