import type { S3Client } from '@aws-sdk/client-s3';
import type {
  DetectionOptions,
  MoneyLeaksAccountCheck,
  MoneyLeaksReport,
} from '@corvane/bridge/money-leaks/report.ts';
import type { MoneyLeaksProgress } from '@corvane/bridge/money-leaks/requests.ts';
import {
  BudgetExhaustedError,
  type RequestBudget,
  type RequestGate,
  ScanCancelledError,
  SignInEndedError,
} from '../evidence/requestGate.ts';
import type { BucketWorkItem } from '../evidence/workItem.ts';
import type { InvalidationEvidence, LogSource } from '../rules/evidence.ts';
import type { MoneyLeaksDeps } from './moneyLeaksDeps.ts';

/** A scan, and what it knows so far. */
export interface ScanRun {
  deps: MoneyLeaksDeps;
  scope: MoneyLeaksReport['scope'];
  options: DetectionOptions;
  nowMs: number;
  /** Where the account is asked, and buckets are looked for of which nobody tells where they are. */
  fallbackRegion: string;
  halt: AbortSignal;
  budget: RequestBudget;
  gate: RequestGate;
  s3: S3Client;
  /** The halt was noticed: something was left out. */
  cancelled: boolean;
  accountChecks: MoneyLeaksAccountCheck[];
  items: BucketWorkItem[];
  /** By the bucket that they write into. */
  logSources: Map<string, LogSource[]>;
  /** The buckets behind CloudFront. */
  originBuckets: Set<string>;
  invalidations?: InvalidationEvidence;
  tell(phase: MoneyLeaksProgress['phase'], currentBucket?: string): void;
}

/** Whether AWS is asked nothing any more. */
export function isOver({ cancelled, budget }: ScanRun): boolean {
  return cancelled || budget.exhausted;
}

/** The buckets that were or are to be read. */
export function bucketsToRead({ items }: ScanRun): BucketWorkItem[] {
  return items.filter(({ status }) => status.status !== 'skipped');
}

/**
 * Why the reading at AWS has ended; nothing when only this one thing has failed. Fails once the sign-in has ended: nobody is
 * to get a report then.
 */
export function takeStop(run: ScanRun, error: unknown): 'cancelled' | 'exhausted' | undefined {
  if (error instanceof SignInEndedError) throw error.cause;
  if (error instanceof BudgetExhaustedError) return 'exhausted';
  if (!(error instanceof ScanCancelledError)) return undefined;
  run.cancelled = true;
  return 'cancelled';
}

export function addLogSource({ logSources }: ScanRun, bucket: string, source: LogSource): void {
  logSources.set(bucket, [...(logSources.get(bucket) ?? []), source]);
}
