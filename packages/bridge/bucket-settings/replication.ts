import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';
import type { SettingFilter } from './settingFilter.ts';

interface RuleFields {
  id?: string | undefined;
  status?: 'Enabled' | 'Disabled' | undefined;
  /** Of two rules for the same object, the one with the higher number counts. */
  priority?: number | undefined;
  /** In place of a filter, as old rules have it. */
  prefix?: string | undefined;
  filter?: SettingFilter | undefined;
  deleteMarkerReplication?: { status?: 'Enabled' | 'Disabled' | undefined } | undefined;
}

interface Destination {
  /** The bucket's ARN; of a new rule also its name. */
  bucket?: string | undefined;
  account?: string | undefined;
  storageClass?: string | undefined;
}

/** A rule to add. It is "Enabled" unless said otherwise, and without a priority it ranks below all others. */
export interface NewReplicationRule extends RuleFields {
  destination: Destination & { bucket: string };
}

/** A rule that a bucket has. Sent back, only its `status` counts beside what is in `raw`. */
export interface ReplicationRule extends RuleFields {
  destination?: Destination | undefined;
  sourceSelectionCriteria?:
    | { sseKmsEncryptedObjects?: { status?: string | undefined } | undefined }
    | undefined;
  /** The whole rule as S3 has it, with what this program does not know. */
  raw: object;
}

/**
 * A change names the rules that it began with, as `seen`. Where the bucket has others by now, nothing is changed, and the
 * answer has the code "SettingsChanged".
 */
export const replicationRequests = {
  getBucketReplication: request<
    { bucketName: string },
    /** The role is an ARN; `null` without any rules. */
    Answer<{ role: string | null; rules: ReplicationRule[] }>
  >('getBucketReplication', 'reads'),
  putBucketReplication: request<
    {
      bucketName: string;
      /** The ARN of another role than the bucket has; it keeps its own without one. */
      role?: string | undefined;
      seen: readonly ReplicationRule[];
      rules: readonly (ReplicationRule | NewReplicationRule)[];
    },
    Answer
  >('putBucketReplication', 'changes'),
  deleteBucketReplication: request<{ bucketName: string; seen: readonly ReplicationRule[] }, Answer>(
    'deleteBucketReplication',
    'changes',
  ),
};
