import {
  type CopyObjectCommandInput,
  GetBucketOwnershipControlsCommand,
  GetObjectAclCommand,
  type GetObjectAclCommandOutput,
  type Permission,
  type S3Client,
} from '@aws-sdk/client-s3';
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';
import { isDefiniteRefusal } from '../../awsErrors.ts';

/** What gives a copy the rights that others have to its source. */
export type CopiedAcl = Pick<
  CopyObjectCommandInput,
  'ACL' | 'GrantFullControl' | 'GrantRead' | 'GrantReadACP' | 'GrantWriteACP'
>;

/** Reads it of an object; nothing where only the owner has rights, or the user may not know. */
export type AclReader = (client: S3Client, object: ObjectAddress) => Promise<CopiedAcl>;

/** Made once for each run: it asks a bucket only once whether its objects have rights of their own. */
export function createAclReader(): AclReader {
  const buckets = new Map<string, Promise<boolean>>();
  return async (client, { bucketName, key }) => {
    const hasAcls = buckets.get(bucketName) ?? allowsAcls(client, bucketName);
    buckets.set(bucketName, hasAcls);
    if (!(await hasAcls)) return {};
    try {
      return toCopiedAcl(await client.send(new GetObjectAclCommand({ Bucket: bucketName, Key: key })));
    } catch (error) {
      if (isDefiniteRefusal(error)) return {};
      throw error;
    }
  };
}

/** Where that cannot be found out, the objects themselves tell. */
async function allowsAcls(client: S3Client, bucketName: string): Promise<boolean> {
  const { OwnershipControls } = await client
    .send(new GetBucketOwnershipControlsCommand({ Bucket: bucketName }))
    .catch(() => ({ OwnershipControls: undefined }));
  return !OwnershipControls?.Rules?.some(({ ObjectOwnership }) => ObjectOwnership === 'BucketOwnerEnforced');
}

const groups = 'http://acs.amazonaws.com/groups/global';

/** The shortest way to say the same of a new object. */
export function toCopiedAcl({ Owner, Grants = [] }: Partial<GetObjectAclCommandOutput>): CopiedAcl {
  // The right to write to an object means nothing: that to its bucket counts.
  const grants = Grants.filter(({ Permission }) => Permission !== 'WRITE');
  const others = grants.filter(
    ({ Grantee, Permission }) => Permission !== 'FULL_CONTROL' || !Grantee?.ID || Grantee.ID !== Owner?.ID,
  );
  const [only] = others;
  if (!only) return {};
  if (others.length === 1 && grants.length === 2 && only.Permission === 'READ') {
    // Servers other than AWS may know no others than these.
    if (only.Grantee?.URI === `${groups}/AllUsers`) return { ACL: 'public-read' };
    if (only.Grantee?.URI === `${groups}/AuthenticatedUsers`) return { ACL: 'authenticated-read' };
  }
  const granteesOf = (permission: Permission) =>
    grants
      .filter(({ Permission }) => Permission === permission)
      .map(({ Grantee }) => (Grantee?.URI ? `uri="${Grantee.URI}"` : `id="${Grantee?.ID}"`))
      .join(', ') || undefined;
  return {
    GrantFullControl: granteesOf('FULL_CONTROL'),
    GrantRead: granteesOf('READ'),
    GrantReadACP: granteesOf('READ_ACP'),
    GrantWriteACP: granteesOf('WRITE_ACP'),
  };
}
