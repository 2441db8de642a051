import type { LifecycleFix, LifecycleFixPreview } from '../bucket-settings/lifecycleFixes.ts';
import { ask, event, request } from '../declare.ts';
import type { Answer, CodedFailure } from '../failure.ts';
import type { BilledContext, DetectionOptions, MoneyLeaksReport } from './report.ts';

export interface MoneyLeaksScanRequest {
  /** The user has seen what the scan costs. */
  confirm: boolean;
  /** The whole account unless given. */
  buckets?: string[] | undefined;
  options?: Partial<DetectionOptions> | undefined;
  requestBudget?: number | undefined;
  maxBuckets?: number | undefined;
}

/** The lifecycle rule that a finding proposes, and where it belongs. */
export interface FixTarget {
  bucketName: string;
  region: string;
  fix: LifecycleFix;
}

export interface MoneyLeakFixPreview extends LifecycleFixPreview {
  bucketName: string;
  region: string;
}

export interface FixConfirmation {
  confirm: boolean;
  /** The bucket's name as the user has typed it, for a rule that deletes everything in it. */
  confirmWholeBucket?: string | undefined;
  /** Of the preview that the user has seen. */
  expectedFingerprint: string;
}

export interface AppliedFix {
  bucketName: string;
  ruleId: string;
  /** Another rule did the same already, so nothing was written. */
  noop: boolean;
  /** The bucket was looked at afterwards, and has the new rule and its old ones. */
  verified: boolean;
  warnings: string[];
  idCollision?: boolean | undefined;
  resultingRuleCount?: number | undefined;
}

/** The search for storage that costs money for nothing. */
export const moneyLeakRequests = {
  /** Answers when the scan has ended. */
  moneyLeaksScan: request<MoneyLeaksScanRequest, Answer<{ report: MoneyLeaksReport }>>(
    'moneyLeaks:scan',
    'reads',
  ),
  moneyLeaksHaltScan: ask<{ success: true; running: boolean; scanId?: string }>(
    'moneyLeaks:haltScan',
    'reads',
  ),
  moneyLeaksPreviewFix: request<FixTarget, Answer<{ preview: MoneyLeakFixPreview }>>(
    'moneyLeaks:previewFix',
    'reads',
  ),
  moneyLeaksApplyFix: request<FixTarget & FixConfirmation, Answer<AppliedFix>>(
    'moneyLeaks:applyFix',
    'changes',
  ),
  /** Saves the last report where the user says. */
  moneyLeaksExportReport: request<
    { format: 'markdown' | 'csv'; scanId?: string; billed?: BilledContext | undefined },
    { success: true; filePath: string; bytes: number } | { success: false; canceled: true } | CodedFailure
  >('moneyLeaks:exportReport', 'reads'),
};

export interface MoneyLeaksProgress {
  scanId: string;
  phase: 'listing' | 'account' | 'buckets' | 'metrics' | 'analyzing' | 'done';
  bucketsDone: number;
  bucketsTotal: number;
  requestsUsed: number;
  requestBudget: number;
  currentBucket?: string;
}

export const moneyLeakEvents = {
  onMoneyLeaksProgress: event<MoneyLeaksProgress>('moneyLeaks:progress'),
};
