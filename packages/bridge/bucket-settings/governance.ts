import { request } from '../declare.ts';
import type { BulkOutcome, BulkReply, CountedRun, FailedObject } from './bulk.ts';
import type { ContentHeaders } from './objectMetadata.ts';

/** An object as it was seen: only that one is changed. */
export interface GovernanceTarget {
  key: string;
  versionId?: string | undefined;
  /** With its quotes. */
  expectedETag?: string | undefined;
}

/** What a preview finds of an object. */
export interface GovernedObject extends ContentHeaders {
  key: string;
  versionId?: string | undefined;
  eTag?: string | undefined;
  /** In bytes. */
  size: number;
  metadata: Record<string, string>;
  /** Missing when there is none, or it could not be read: `warnings` tells of that. */
  legalHold?: 'ON' | 'OFF' | undefined;
  /** Missing when there is none, or it could not be read. The date is an ISO text in UTC. */
  retention?: { mode: string; retainUntilDate: string } | undefined;
  /** Larger objects cannot be copied at once. */
  eligibleForMetadataRewrite: boolean;
}

/**
 * Can be sent as a target again. Only with two codes something has changed all the same: with "TagsNotKept" the object has
 * its new metadata, but has lost its tags or access rights; with "NewerVersion" the lock is on the version that was seen,
 * which is not the current one any more.
 */
export type GovernanceFailure = FailedObject & GovernanceTarget;

export interface GovernancePreview {
  success: boolean;
  objects: GovernedObject[];
  failed: GovernanceFailure[];
  warnings: string[];
}

/** A header that is missing or blank stays as each object has it. */
export interface MetadataPatch extends ContentHeaders {
  /** Whether the map goes over the one that an object has, or in its place. */
  mode: 'merge' | 'replace';
  userMetadata?: Record<string, unknown> | undefined;
}

export type RetentionMode = 'GOVERNANCE' | 'COMPLIANCE';

interface Targets {
  bucketName: string;
  /** A key alone stands for the object that is there now. */
  targets: (GovernanceTarget | string)[];
}

interface ConfirmedTargets extends Targets, CountedRun {
  confirm: boolean;
}

type Outcome = BulkOutcome<GovernanceFailure>;

/** The group `bulkObjectGovernance`: metadata, legal holds and retention of many objects. */
export const bulkGovernanceRequests = {
  preview: request<Targets, BulkReply<GovernancePreview>>('bulkObjectGovernance:preview', 'reads'),
  applyMetadata: request<ConfirmedTargets & { patch: MetadataPatch }, BulkReply<Outcome & { note: string }>>(
    'bulkObjectGovernance:applyMetadata',
    'changes',
  ),
  setLegalHold: request<ConfirmedTargets & { status: 'ON' | 'OFF' }, BulkReply<Outcome>>(
    'bulkObjectGovernance:setLegalHold',
    'changes',
  ),
  setRetention: request<
    ConfirmedTargets & {
      mode: RetentionMode;
      /** A date as text, or milliseconds since 1970. */
      retainUntilDate: string | number;
      bypassGovernanceRetention?: boolean | undefined;
    },
    BulkReply<Outcome>
  >('bulkObjectGovernance:setRetention', 'changes'),
};
