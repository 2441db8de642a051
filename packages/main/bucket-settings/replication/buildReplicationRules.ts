/*
 * Turns the rules of a change into the list that is sent to S3. Rules that carry `raw` were read
 * from the bucket and go back with the fields that the window does not show, while those without
 * it are built from the window's own fields. Both kinds then pass through rankRules together,
 * since free priorities can be found only once the taken ones are known.
 */
import type { ReplicationRule as S3Rule, StorageClass } from '@aws-sdk/client-s3';
import type { NewReplicationRule, ReplicationRule } from '@corvane/bridge/bucket-settings/replication.ts';
import { isFilled } from '../../requests/inputs.ts';
import { toBucketArn } from '../../s3/bucketArn.ts';
import { createFilter } from '../settingFilter.ts';
import { rankRules } from './rankRules.ts';
import { ReplicationRuleError } from './replicationRuleError.ts';

/** Puts rules into the form that S3 has for them now. `partition` is that of the bucket. */
export function buildReplicationRules(
  rules: readonly (ReplicationRule | NewReplicationRule)[],
  partition: string,
): S3Rule[] {
  if (!Array.isArray(rules) || !rules.length)
    throw new ReplicationRuleError('At least one replication rule is required.');
  return rankRules(rules.map((rule) => ('raw' in rule ? keepRule(rule) : createRule(rule, partition))));
}

/** A rule that the bucket has. Those of the old form copy delete markers without saying so. */
function keepRule({ raw, status }: ReplicationRule): S3Rule {
  // The old form has `Prefix` on the rule itself, so it is taken out here and moved into the
  // filter. { Prefix: 'logs/' } becomes Filter { Prefix: 'logs/' }, with delete markers 'Enabled'.
  const { Prefix = '', ...rule } = raw as S3Rule;
  return {
    ...rule,
    Status: status || rule.Status,
    Filter: rule.Filter ?? { Prefix },
    DeleteMarkerReplication: rule.DeleteMarkerReplication ?? { Status: rule.Filter ? 'Disabled' : 'Enabled' },
  };
}

function createRule(rule: NewReplicationRule, partition: string): S3Rule {
  const { id, status, priority, prefix, filter = { prefix }, destination, deleteMarkerReplication } = rule;
  if (!isFilled(destination?.bucket))
    throw new ReplicationRuleError('Each replication rule needs a destination bucket.');
  // An empty id, account or storage class counts as not given. `Priority` may stay undefined here,
  // as rankRules fills it in.
  return {
    ID: id || undefined,
    Status: status || 'Enabled',
    Priority: priority,
    Filter: createFilter(filter),
    Destination: {
      Bucket: toBucketArn(destination.bucket, partition),
      Account: destination.account || undefined,
      StorageClass: (destination.storageClass || undefined) as StorageClass | undefined,
    },
    DeleteMarkerReplication: { Status: deleteMarkerReplication?.status || 'Disabled' },
  };
}
