import { GetObjectAclCommand, GetPublicAccessBlockCommand, type S3Client } from '@aws-sdk/client-s3';
import type { VersionedAddress } from '@corvane/bridge/objects/browsing.ts';
import { isAccessDenied, isDefiniteRefusal } from '../../errors/awsErrors.ts';
import { type CopiedAcl, isPublic, toCopiedAcl } from './copiedAcl.ts';
import { readObjectOwnership } from './objectOwnership.ts';

/** Reads what gives a copy the rights that others have to its source; nothing where the user may not know them. */
export type AclReader = (
  client: S3Client,
  object: VersionedAddress,
  /** What must come before the rights are read; the bucket is asked meanwhile. */
  before?: Promise<unknown>,
) => Promise<CopiedAcl | undefined>;

/** Made once for each run: it asks a bucket only once for the settings that decide about the rights to its objects. */
export function createAclReader(): AclReader {
  const hasAcls = oncePerBucket(allowsAcls);
  const refusesPublic = oncePerBucket(blocksPublicAcls);
  return async (client, { bucketName, key, versionId }, before) => {
    const [isUsed] = await Promise.all([hasAcls(client, bucketName), before]);
    if (!isUsed) return {};
    try {
      const command = new GetObjectAclCommand({
        Bucket: bucketName,
        Key: key,
        ...(versionId && { VersionId: versionId }),
      });
      const { Owner, Grants = [] } = await client.send(command);
      const isRefused = Grants.some(isPublic) && (await refusesPublic(client, bucketName));
      return toCopiedAcl(Owner, isRefused ? Grants.filter((grant) => !isPublic(grant)) : Grants);
    } catch (error) {
      if (isAccessDenied(error)) return undefined;
      if (isDefiniteRefusal(error)) return {};
      throw error;
    }
  };
}

type Question = (client: S3Client, bucketName: string) => Promise<boolean>;

/** Asks once for each bucket, unless that fails. */
export function oncePerBucket(ask: Question): Question {
  const answers = new Map<string, Promise<boolean>>();
  return (client, bucketName) => {
    const answer = answers.get(bucketName) ?? ask(client, bucketName);
    answers.set(bucketName, answer);
    answer.catch(() => answers.delete(bucketName));
    return answer;
  };
}

/** Whether objects can have rights of their own. Where that cannot be found out, they themselves tell. */
export const allowsAcls: Question = async (client, bucketName) => {
  const found = await readObjectOwnership(client, bucketName).catch(() => undefined);
  return found?.ownership !== 'BucketOwnerEnforced';
};

/** Whether the rights of everybody have no effect, and a copy with them is refused. */
const blocksPublicAcls: Question = async (client, bucketName) => {
  const { PublicAccessBlockConfiguration: block } = await client
    .send(new GetPublicAccessBlockCommand({ Bucket: bucketName }))
    .catch(() => ({ PublicAccessBlockConfiguration: undefined }));
  return !!block?.IgnorePublicAcls && !!block.BlockPublicAcls;
};
