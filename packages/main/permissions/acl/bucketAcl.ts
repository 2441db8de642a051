import {
  GetBucketAclCommand,
  PutBucketAclCommand,
  type PutBucketAclCommandInput,
  type S3Client,
} from '@aws-sdk/client-s3';
import {
  type AclGrant,
  areSameGrants,
  type BucketAcl,
  cannedAclOf,
} from '@corvane/bridge/permissions/acl.ts';
import { expectAnswer } from '../../readSetting.ts';
import { sendOrFind } from '../../sendOrFind.ts';
import { fromS3Grant, toS3Grant } from './grants.ts';

/** Who may do what with a bucket by its ACL. */
export async function readAcl(client: S3Client, Bucket: string): Promise<BucketAcl> {
  const { Owner, Grants } = await expectAnswer("the bucket's ACL", async () => {
    const reply = await client.send(new GetBucketAclCommand({ Bucket }));
    return reply.Owner || reply.Grants ? reply : undefined;
  });
  return {
    owner: { id: Owner?.ID ?? '', displayName: Owner?.DisplayName || undefined },
    grants: (Grants ?? []).map(fromS3Grant),
  };
}

/** Gives a bucket the list that S3 knows by this name. */
export async function writeCannedAcl(client: () => S3Client, Bucket: string, name: string): Promise<void> {
  // A server that does not know ACLs may take one for a new bucket.
  if (client().config.isCustomEndpoint) await readAcl(client(), Bucket);
  const ACL = name as PutBucketAclCommandInput['ACL'];
  await write(client, { Bucket, ACL }, (acl) => cannedAclOf(acl) === name);
}

/** Gives a bucket these grants in place of all that it has. Its owner stays. */
export async function writeGrants(
  client: () => S3Client,
  Bucket: string,
  grants: readonly AclGrant[],
): Promise<void> {
  const Grants = grants.map(toS3Grant);
  const { owner } = await readAcl(client(), Bucket);
  if (!owner.id) throw new Error('Unable to retrieve bucket owner information.');
  const AccessControlPolicy = { Owner: { ID: owner.id, DisplayName: owner.displayName }, Grants };
  // Those to e-mail addresses cannot be found: S3 makes them ones to accounts.
  await write(client, { Bucket, AccessControlPolicy }, (acl) => areSameGrants(acl.grants, grants));
}

async function write(
  client: () => S3Client,
  change: PutBucketAclCommandInput & { Bucket: string },
  isMade: (acl: BucketAcl) => boolean,
): Promise<void> {
  await sendOrFind(
    () => client().send(new PutBucketAclCommand(change)),
    async () => isMade(await readAcl(client(), change.Bucket)),
  );
}
