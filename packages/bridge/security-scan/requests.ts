import { event, request } from '../declare.ts';
import type { Done, Failure, Removed } from '../failure.ts';
import type { FindingCounts, FindingPage, FindingQuery } from './findings.ts';
import type { PiiProgressEvent, PiiScan, PiiScanOptions } from './scans.ts';
import { scheduleRequests } from './schedules.ts';

/** What a fix has done. Nothing was left to do where somebody has closed the exposure since the scan. */
export type FixAction =
  | 'applied_block_public_access'
  | 'deleted_bucket_policy'
  | 'set_bucket_acl_private'
  | 'set_object_acl_private'
  | 'nothing_left_to_do';

/** The search for secrets, personal data and public access in a bucket. Its history is that of the connected server. */
export const securityScanRequests = {
  ...scheduleRequests,
  /** Answers at once; the scan goes on. */
  piiStartScan: request<
    { bucket: string; region: string; options?: Partial<PiiScanOptions> },
    { success: true; runId: string } | Failure
  >('pii:startScan', 'changes'),
  piiCancelScan: request<{ bucket: string }, Done>('pii:cancelScan', 'stops'),
  piiIsScanRunning: request<{ bucket: string }, { success: true; running: boolean }>(
    'pii:isScanRunning',
    'reads',
  ),
  piiListScans: request<{ bucket: string; limit?: number }, { success: true; scans: PiiScan[] } | Failure>(
    'pii:listScans',
    'reads',
  ),
  piiListFindings: request<FindingQuery, ({ success: true } & FindingPage) | Failure>(
    'pii:listFindings',
    'reads',
  ),
  piiGetFindingCounts: request<{ runId: string }, { success: true; counts: FindingCounts } | Failure>(
    'pii:getFindingCounts',
    'reads',
  ),
  piiDismissFinding: request<{ findingId: string }, Done>('pii:dismissFinding', 'reads'),
  /** Closes one public access. A policy is only deleted as the user has `seen` it. */
  piiRemediateFinding: request<
    { findingId: string; region?: string; seen?: string | null },
    { success: true; action: FixAction } | Failure
  >('pii:remediateFinding', 'changes'),
  /** Forgets all scans of a bucket. */
  piiClearForBucket: request<{ bucket: string }, Removed>('pii:clearForBucket', 'reads'),
};

export const securityScanEvents = {
  onPiiProgress: event<PiiProgressEvent>('pii:progress'),
};
