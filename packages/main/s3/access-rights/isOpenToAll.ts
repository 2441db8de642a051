import { HeadObjectCommand, type S3Client } from '@aws-sdk/client-s3';
import type { VersionedAddress } from '@corvane/bridge/objects/browsing.ts';
import type { HttpRequest } from '@smithy/types';
import { isAccessDenied } from '../../errors/awsErrors.ts';

/** What tells S3 who asks. */
const signature = ['authorization', 'x-amz-content-sha256', 'x-amz-date', 'x-amz-security-token'];

/** Whether everybody can read an object, as a look without a signature tells; nothing when that fails otherwise. */
export async function isOpenToAll(
  client: S3Client,
  { bucketName, key, versionId }: VersionedAddress,
): Promise<boolean | undefined> {
  const version = versionId && { VersionId: versionId };
  const command = new HeadObjectCommand({ Bucket: bucketName, Key: key, ...version });
  command.middlewareStack.add(
    (next) => (args) => {
      const { headers } = args.request as HttpRequest;
      for (const name of signature) delete headers[name];
      return next(args);
    },
    { name: 'corvaneUnsigned', step: 'finalizeRequest', priority: 'low' },
  );
  try {
    await client.send(command);
    return true;
  } catch (error) {
    return isAccessDenied(error) ? false : undefined;
  }
}
