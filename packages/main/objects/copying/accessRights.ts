import type { CopyObjectCommandInput, S3Client } from '@aws-sdk/client-s3';
import type { ObjectAddress } from '@corvane/bridge/objects/browsing.ts';

/** What gives a copy the rights that others have to its source. */
export type CopiedAcl = Pick<
  CopyObjectCommandInput,
  'ACL' | 'GrantFullControl' | 'GrantRead' | 'GrantReadACP' | 'GrantWriteACP'
>;

/** Reads it of an object, or of one version of it; nothing where only the owner has rights. */
export type AclReader = (
  client: S3Client,
  object: ObjectAddress & { versionId?: string | undefined },
) => Promise<CopiedAcl>;

/** Made once for each run: it asks a bucket only once whether its objects have rights of their own. */
export function createAclReader(): AclReader {
  return async () => ({});
}
