import type { ReviewedDestination, TransferRoute } from './transferJob.ts';

/** What was found out before a transfer. */
export interface CrossProfilePreflightResult {
  /** Whether the transfer can begin. */
  success: boolean;
  /** In the order in which they were made. */
  checks: PreflightCheck[];
  warnings: string[];
  error?: string | undefined;
  recommendedStrategy?: TransferRoute | undefined;
  /** Goes into the request that starts the transfer. */
  reviewedDestination?: ReviewedDestination | undefined;
  sourceIdentity?: PreflightIdentity | undefined;
  destinationIdentity?: PreflightIdentity | undefined;
  /**
   * The AWS accounts that own the buckets, which a run expects with each request. Nothing for a bucket that somebody else has
   * shared, and at an S3-compatible server.
   */
  sourceOwner?: string | undefined;
  destinationOwner?: string | undefined;
  sourceRegion?: string | undefined;
  destinationRegion?: string | undefined;
  estimated: { objectCount?: number | undefined; exact: boolean };
}

export interface PreflightCheck {
  id: string;
  label: string;
  status: 'pass' | 'warning' | 'fail';
  detail: string;
}

/** Whom AWS takes an account for; nothing of it at an S3-compatible server. */
export interface PreflightIdentity {
  awsAccountId?: string | undefined;
  arn?: string | undefined;
  userId?: string | undefined;
}
