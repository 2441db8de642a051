import type { NewReplicationRule } from '@corvane/bridge/bucket-settings/replication.ts';

/** What the copies of a rule can be kept as. */
export const replicationDestinationClasses = {
  source: 'Same as source',
  STANDARD: 'Standard',
  STANDARD_IA: 'Standard-IA',
  ONEZONE_IA: 'One Zone-IA',
  GLACIER: 'Glacier',
  DEEP_ARCHIVE: 'Deep Archive',
};

/** What the user has filled in for a new rule. */
export interface ReplicationDraft {
  /** What was typed in place of the role that the bucket had then. */
  role?: { typed: string; before: string | null } | undefined;
  destination: string;
  status: 'Enabled' | 'Disabled';
  prefix: string;
  storageClass: keyof typeof replicationDestinationClasses;
}

export const emptyDraft: ReplicationDraft = {
  destination: '',
  status: 'Enabled',
  prefix: '',
  storageClass: 'source',
};

/** The role that the form shows. All rules share it, so one that the bucket has got meanwhile takes the place of the typed one. */
export function roleOf({ role }: ReplicationDraft, now: string | null): string {
  return role?.before === now ? role.typed : (now ?? '');
}

/** The rule as it is sent. */
export function ruleOf({ destination, status, prefix, storageClass }: ReplicationDraft): NewReplicationRule {
  return {
    status,
    destination: {
      bucket: destination.trim(),
      ...(storageClass !== 'source' && { storageClass }),
    },
    filter: { prefix },
  };
}
