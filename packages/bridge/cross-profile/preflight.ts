import type { AccountIdentity } from '../connections/savedCredentials.ts';
import type { ReviewedDestination, TransferRoute } from './transferJob.ts';

/** What holds for all transfers of a kind: users read it before they begin one, and need no reminder in each job. */
export const generalWarnings = {
  relay: 'Relay transfers pass object bytes through this computer and depend on its network connection.',
  otherAccount:
    'This is a cross-account transfer. Destination ownership, KMS permissions, and bucket policies are evaluated independently.',
  withoutConditions:
    'Some S3-compatible servers cannot refuse a write when an object has changed: let nobody else write to the destination during the transfer.',
};

/** What was found out before a transfer. */
export interface CrossProfilePreflightResult {
  /** Whether the transfer can begin. */
  success: boolean;
  /** In the order in which they were made. */
  checks: PreflightCheck[];
  warnings: string[];
  error?: string | undefined;
  recommendedStrategy?: TransferRoute | undefined;
  /** The folder that the destination prefix names without its "/". Takes the prefix's place in the request that starts. */
  destinationPrefix?: string | undefined;
  /** What the first object will be called at the destination, but for the suffix of one that is kept beside another. */
  firstKey?: string | undefined;
  /** Goes into the request that starts the transfer. */
  reviewedDestination?: ReviewedDestination | undefined;
  sourceIdentity?: AccountIdentity | undefined;
  destinationIdentity?: AccountIdentity | undefined;
  /**
   * The AWS accounts that own the buckets, which a run expects with each request. Nothing for a bucket that somebody else has
   * shared, and at a compatible server.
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
