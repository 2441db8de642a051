/*
 * Declares the requests that start, stop and query a bucket scan and handle its findings, and the
 * event by which a scan reports its progress. Starting and remediating are marked as changes,
 * while dismissing and clearing count as reads.
 */
import { event, request } from '../declare.ts';

/** The search for secrets, personal data and public access in a bucket. */
export const securityScanRequests = {
  piiStartScan: request('pii:startScan', 'changes'),
  piiCancelScan: request('pii:cancelScan', 'stops'),
  piiIsScanRunning: request('pii:isScanRunning', 'reads'),
  piiListScans: request('pii:listScans', 'reads'),
  piiListFindings: request('pii:listFindings', 'reads'),
  piiGetFindingCounts: request('pii:getFindingCounts', 'reads'),
  piiDismissFinding: request('pii:dismissFinding', 'reads'),
  piiRemediateFinding: request('pii:remediateFinding', 'changes'),
  piiClearForBucket: request('pii:clearForBucket', 'reads'),
};

export interface ScanProgress {
  /**
   * Tells the messages of one scan from those of another.
   */
  runId: string;
  bucket: string;
  /**
   * The last three are ways for a scan to end.
   */
  phase: 'starting' | 'bucket_access' | 'listing' | 'sampling' | 'done' | 'cancelled' | 'error';
  message?: string;
  objectsTotal?: number;
  objectsScanned?: number;
  findings?: number;
  bytesSampled?: number;
  currentKey?: string;
  error?: string;
}

export const securityScanEvents = {
  onPiiProgress: event<ScanProgress>('pii:progress'),
};
