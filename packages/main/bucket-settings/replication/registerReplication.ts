/*
 * Reads, replaces and removes a bucket's replication rules at the window's request. A change
 * brings along the rules it began with in `seen`, and changeReplication is given them to compare
 * with the bucket, so that edits made elsewhere meanwhile are not overwritten. The checks in a
 * handler come before that call, and a failure in one of them keeps the write from being sent.
 */
import { GetBucketVersioningCommand, type S3Client } from '@aws-sdk/client-s3';
import { replicationRequests } from '@corvane/bridge/bucket-settings/replication.ts';
import type { RequestRegistry } from '@corvane/shell';
import { holdClient } from '../../connections/index.ts';
import { codedError } from '../../errors/codedError.ts';
import { answerCoded } from '../../requests/answer.ts';
import { registerHandlers } from '../../requests/bridge.ts';
import { requireBucketName } from '../../requests/inputs.ts';
import { logged } from '../../requests/loggedHandlers.ts';
import { partitionOfBucket } from '../../s3/bucketArn.ts';
import type { BucketSettingsServices } from '../services.ts';
import { buildReplicationRules } from './buildReplicationRules.ts';
import { changeReplication, readReplication } from './replicationSettings.ts';
import { describeRule, rawRulesOf, requireOnlySeen } from './ruleRecords.ts';

/** Answers the window's requests for where S3 copies a bucket's objects to. */
export function registerReplication(requests: RequestRegistry, services: BucketSettingsServices): void {
  const handlers = logged<typeof replicationRequests>({
    getBucketReplication: ({ bucketName }) =>
      answerCoded('Failed to get replication', async () => {
        requireBucketName(bucketName);
        const { Role, Rules } = await readReplication(holdClient(services)(), bucketName);
        return { role: Role ?? null, rules: Rules.map(describeRule) };
      }),

    putBucketReplication: ({ bucketName, role, seen, rules }) =>
      answerCoded('Failed to set replication', async () => {
        requireBucketName(bucketName);
        // Refuses a missing or malformed list before S3 is asked anything. Taking it for an empty
        // one would claim that the bucket had no rules.
        const before = rawRulesOf(seen);
        const client = holdClient(services);
        await requireVersioning(client(), bucketName);
        const built = buildReplicationRules(rules, partitionOfBucket(services.clients, bucketName));
        // changeReplication compares the bucket with `before` alone. A rule in `rules` that comes
        // from an older list would slip past that and bring back what somebody has removed.
        requireOnlySeen(rules, before);
        await changeReplication(client, bucketName, { seen: before, rules: built, role });
        return {};
      }),

    deleteBucketReplication: ({ bucketName, seen }) =>
      answerCoded('Failed to delete replication', async () => {
        requireBucketName(bucketName);
        // An empty list makes changeReplication delete the whole configuration, role included.
        // Versioning is not asked about for that.
        await changeReplication(holdClient(services), bucketName, { seen: rawRulesOf(seen), rules: [] });
        return {};
      }),
  });
  registerHandlers(requests, replicationRequests)(handlers);
}

async function requireVersioning(client: S3Client, bucketName: string): Promise<void> {
  const { Status } = await client.send(new GetBucketVersioningCommand({ Bucket: bucketName }));
  // `Status` is absent for a bucket that never had versioning, and 'Suspended' is refused as well.
  if (Status === 'Enabled') return;
  const text = 'Bucket versioning must be enabled before configuring replication.';
  throw codedError('VersioningNotEnabled', text);
}
