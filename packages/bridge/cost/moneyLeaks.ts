/*
 * Declares the calls that scan, halt, preview, apply and export; only applying a fix is marked as
 * a change, and progress arrives apart from the answers, as an event.
 */
import { ask, event, request } from '../declare.ts';

/** The search for storage that costs money for nothing. */
export const moneyLeakRequests = {
  moneyLeaksScan: request('moneyLeaks:scan', 'reads'),
  moneyLeaksHaltScan: ask('moneyLeaks:haltScan', 'reads'),
  moneyLeaksPreviewFix: request('moneyLeaks:previewFix', 'reads'),
  moneyLeaksApplyFix: request('moneyLeaks:applyFix', 'changes'),
  moneyLeaksExportReport: request('moneyLeaks:exportReport', 'reads'),
};

export interface MoneyLeaksProgress {
  scanId: string;
  phase: 'listing' | 'account' | 'buckets' | 'metrics' | 'analyzing' | 'done';
  bucketsDone: number;
  bucketsTotal: number;
  requestsUsed: number;
  requestBudget: number;
  /**
   * May be missing in any phase, so progress must be shown without it.
   */
  currentBucket?: string;
}

export const moneyLeakEvents = {
  onMoneyLeaksProgress: event<MoneyLeaksProgress>('moneyLeaks:progress'),
};
