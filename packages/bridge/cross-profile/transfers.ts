import { ask, event, request } from '../declare.ts';
import type { JobsReply } from '../failure.ts';
import type { CrossProfileTransferJob } from './transferJob.ts';

type JobId = string;

/** Copies and moves between two saved profiles; the guard judges the profiles that a job changes. */
export const crossProfileTransferRequests = {
  crossProfileTransferPreflight: request('crossProfileTransfer:preflight', 'reads'),
  crossProfileTransferStart: request('crossProfileTransfer:start', 'checked'),
  crossProfileTransferList: ask<JobsReply<CrossProfileTransferJob>>('crossProfileTransfer:list', 'reads'),
  crossProfileTransferGet: request<JobId>('crossProfileTransfer:get', 'reads'),
  crossProfileTransferPause: request<JobId>('crossProfileTransfer:pause', 'reads'),
  crossProfileTransferResume: request<JobId>('crossProfileTransfer:resume', 'checked'),
  crossProfileTransferCancel: request<JobId>('crossProfileTransfer:cancel', 'reads'),
  crossProfileTransferRetryFailures: request<JobId>('crossProfileTransfer:retryFailures', 'checked'),
  crossProfileTransferClearFinished: ask('crossProfileTransfer:clearFinished', 'reads'),
};

export const crossProfileTransferEvents = {
  /** Brings the whole job after each change. */
  onCrossProfileTransferProgress: event<CrossProfileTransferJob>('crossProfileTransfer:progress'),
};
