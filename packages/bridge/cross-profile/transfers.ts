import { ask, event, request } from '../declare.ts';
import type { JobReply, JobsReply, Removed } from '../failure.ts';
import type { CrossProfileTransferJob } from './transferJob.ts';

type JobId = string;

/** Copies and moves between two saved profiles; the guard judges the profiles that a job changes. */
export const crossProfileTransferRequests = {
  crossProfileTransferPreflight: request('crossProfileTransfer:preflight', 'reads'),
  crossProfileTransferStart: request('crossProfileTransfer:start', 'checked'),
  crossProfileTransferList: ask<JobsReply<CrossProfileTransferJob>>('crossProfileTransfer:list', 'reads'),
  crossProfileTransferGet: request<JobId, JobReply<CrossProfileTransferJob>>(
    'crossProfileTransfer:get',
    'reads',
  ),
  crossProfileTransferPause: request<JobId, JobReply<CrossProfileTransferJob>>(
    'crossProfileTransfer:pause',
    'reads',
  ),
  crossProfileTransferResume: request<JobId, JobReply<CrossProfileTransferJob>>(
    'crossProfileTransfer:resume',
    'checked',
  ),
  crossProfileTransferCancel: request<JobId, JobReply<CrossProfileTransferJob>>(
    'crossProfileTransfer:cancel',
    'reads',
  ),
  crossProfileTransferRetryFailures: request<JobId, JobReply<CrossProfileTransferJob>>(
    'crossProfileTransfer:retryFailures',
    'checked',
  ),
  crossProfileTransferClearFinished: ask<Removed>('crossProfileTransfer:clearFinished', 'reads'),
};

export const crossProfileTransferEvents = {
  /** Brings the whole job after each change. */
  onCrossProfileTransferProgress: event<CrossProfileTransferJob>('crossProfileTransfer:progress'),
};
