import {
  DeleteBucketReplicationCommand,
  GetBucketReplicationCommand,
  PutBucketReplicationCommand,
  type ReplicationRule,
  type S3Client,
} from '@aws-sdk/client-s3';
import { readSetting } from '../../s3/settings/readSetting.ts';
import { replaceSeen } from '../../s3/settings/replaceSeen.ts';
import { areSameRules } from '../areSameRules.ts';
import { normalizeValue } from '../normalizeValue.ts';

/** Which objects of a bucket are copied elsewhere, and the role in which S3 does that. */
interface Replication {
  Role: string | undefined;
  Rules: ReplicationRule[];
}

const none: Replication = { Role: undefined, Rules: [] };

export async function readReplication(client: S3Client, bucketName: string): Promise<Replication> {
  const found = await readSetting({
    name: 'the replication rules',
    missing: 'ReplicationConfigurationNotFoundError',
    get: async () => {
      const reply = await client.send(new GetBucketReplicationCommand({ Bucket: bucketName }));
      const { Role, Rules = [] } = reply.ReplicationConfiguration ?? {};
      if (Rules.length) return { Role, Rules };
      // S3 always has one. Ceph tells of none with an empty role.
      return Role === '' ? null : undefined;
    },
  });
  return found ?? none;
}

interface ReplicationChange {
  /** The rules that the user has seen. */
  seen: ReplicationRule[];
  /** Without any, the whole setting goes. */
  rules: ReplicationRule[];
  /** The bucket keeps its own without one. */
  role?: string | undefined;
}

/** Gives a bucket other rules in place of those that the user has seen. */
export async function changeReplication(
  client: () => S3Client,
  Bucket: string,
  { seen, rules, role }: ReplicationChange,
): Promise<void> {
  await replaceSeen<Replication, Replication>(
    {
      client,
      bucketName: Bucket,
      name: 'replication rules',
      read: () => readReplication(client(), Bucket),
      write: (wanted) =>
        wanted === none
          ? new DeleteBucketReplicationCommand({ Bucket })
          : new PutBucketReplicationCommand({ Bucket, ReplicationConfiguration: wanted }),
      isSame,
    },
    (found) => ({
      seen: { ...found, Rules: seen },
      wanted: rules.length ? { Role: role || found.Role, Rules: rules } : none,
    }),
  );
}

function isSame(found: Replication, other: Replication): boolean {
  const contentOf = ({ ID, ...rule }: ReplicationRule) => JSON.stringify(normalizeValue(rule));
  return found.Role === other.Role && areSameRules(found.Rules, other.Rules, contentOf);
}
