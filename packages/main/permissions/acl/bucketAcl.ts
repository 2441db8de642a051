import {
  GetBucketAclCommand,
  PutBucketAclCommand,
  type PutBucketAclCommandInput,
  type S3Client,
} from '@aws-sdk/client-s3';
import {
  type AclChoice,
  type AclGrant,
  areSameGrants,
  type BucketAcl,
  hasCannedAcl,
} from '@corvane/bridge/permissions/acl.ts';
import { expectAnswer } from '../../s3/settings/readSetting.ts';
import { replaceSeen } from '../../s3/settings/replaceSeen.ts';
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

/** Gives a bucket another list in the place of the one that the user has seen. Its owner stays. */
export async function replaceAcl(
  client: () => S3Client,
  Bucket: string,
  { seen, wanted }: { seen: readonly AclGrant[]; wanted: AclChoice },
): Promise<void> {
  // First of all, as it fails where S3 would give a right to nobody.
  const Grants = 'grants' in wanted ? wanted.grants.map(toS3Grant) : [];
  await replaceSeen<BucketAcl, AclChoice>(
    {
      client,
      bucketName: Bucket,
      name: 'access control list',
      read: () => readAcl(client(), Bucket),
      write: (choice, { owner }) => {
        if ('cannedAcl' in choice)
          return new PutBucketAclCommand({
            Bucket,
            ACL: choice.cannedAcl as PutBucketAclCommandInput['ACL'],
          });
        if (!owner.id) throw new Error('Unable to retrieve bucket owner information.');
        const AccessControlPolicy = { Owner: { ID: owner.id, DisplayName: owner.displayName }, Grants };
        return new PutBucketAclCommand({ Bucket, AccessControlPolicy });
      },
      // A grant to an e-mail address is not found again: S3 makes it one to an account.
      isSame: (found, other) =>
        'cannedAcl' in other
          ? hasCannedAcl(found, other.cannedAcl)
          : areSameGrants(found.grants, other.grants),
    },
    () => ({ seen: { grants: seen }, wanted }),
  );
}
