import type { ReplicationRule as S3Rule } from '@aws-sdk/client-s3';
import type { NewReplicationRule, ReplicationRule } from '@corvane/bridge/bucket-settings/replication.ts';
import { requireInput } from '../../requests/inputs.ts';
import { isRecord } from '../../requests/isRecord.ts';
import { normalizeValue } from '../normalizeValue.ts';
import { describeFilter } from '../settingFilter.ts';

/** A rule of a bucket as the window knows it. */
export function describeRule(raw: S3Rule): ReplicationRule {
  const { ID, Status, Priority, Prefix, Filter, Destination, DeleteMarkerReplication } = raw;
  const { SseKmsEncryptedObjects } = raw.SourceSelectionCriteria ?? {};
  return {
    id: ID,
    status: Status,
    priority: Priority,
    prefix: Prefix,
    filter: Filter && describeFilter(Filter),
    destination: Destination && {
      bucket: Destination.Bucket,
      account: Destination.Account,
      storageClass: Destination.StorageClass,
    },
    deleteMarkerReplication: DeleteMarkerReplication && { status: DeleteMarkerReplication.Status },
    sourceSelectionCriteria: SseKmsEncryptedObjects && {
      sseKmsEncryptedObjects: { status: SseKmsEncryptedObjects.Status },
    },
    raw,
  };
}

/** The rules that the window began a change with, as S3 had them. */
export function rawRulesOf(seen: readonly ReplicationRule[]): S3Rule[] {
  const areRules = Array.isArray(seen) && seen.every((rule) => isRecord(rule) && isRecord(rule.raw));
  requireInput(areRules, 'seen must be the list of rules that the change began with');
  return seen.map(({ raw }) => raw as S3Rule);
}

/** Fails where a rule of the bucket comes back that was not among those: somebody may have removed it. */
export function requireOnlySeen(
  rules: readonly (ReplicationRule | NewReplicationRule)[],
  seen: readonly S3Rule[],
): void {
  const textOf = (rule: object) => JSON.stringify(normalizeValue(rule));
  const known = new Set(seen.map(textOf));
  const areSeen = rules.every((rule) => !('raw' in rule) || known.has(textOf(rule.raw)));
  requireInput(areSeen, 'Rules of the bucket must come back as they were read');
}
