/*
 * Looks up a bucket's public access block in moto and turns a flag that is set into S3's 403
 * reply. The flag serves twice, as the field to read and as the key of the reason in the message.
 */
import {
  GetPublicAccessBlockCommand,
  type PublicAccessBlockConfiguration,
  type S3Client,
} from '@aws-sdk/client-s3';
import { errorReply } from '../awsError.ts';
import type { AwsRequest } from '../request.ts';

const reasons = {
  BlockPublicAcls: 'public access control lists (ACLs) are',
  BlockPublicPolicy: 'public policies are',
};

/** How S3 refuses to give everybody a right, where Block Public Access has this flag. */
export async function blockedBy(
  flag: keyof typeof reasons & keyof PublicAccessBlockConfiguration,
  request: AwsRequest,
  moto: S3Client,
): Promise<Response | undefined> {
  const { bucket: Bucket, operation, key } = request;
  // A failed lookup counts as a bucket without a block, so nothing is refused.
  const found = await moto.send(new GetPublicAccessBlockCommand({ Bucket })).catch(() => undefined);
  if (!found?.PublicAccessBlockConfiguration?.[flag]) return undefined;
  // With a key the message names the object, as in `arn:aws:s3:::photos/a.png`, otherwise the
  // bucket.
  const resource = `arn:aws:s3:::${Bucket}${key ? `/${key}` : ''}`;
  return errorReply(request, {
    status: 403,
    code: 'AccessDenied',
    message: `User: arn:aws:iam::123456789012:root is not authorized to perform: s3:${operation} on resource: "${resource}" because ${reasons[flag]} blocked by the ${flag} block public access setting.`,
  });
}
