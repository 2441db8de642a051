/*
 * Words the failures that mean S3 Select cannot be had on AWS. refuseBucket judges by the name
 * before anything is sent, explainUnavailable by the error that came back. Both return undefined
 * where they have nothing to say, and the caller then carries on as usual.
 */
import type { SelectFailure } from '@corvane/bridge/cost/queries.ts';
import { extractAwsErrorCode, httpStatusOf, metadataOf } from '../../errors/awsErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { refuse } from '../../requests/answer.ts';

const serviceLimitation = 'S3SelectUnavailable';

/** Why AWS could not query anything in a bucket, whatever was asked. */
export function refuseBucket(bucketName: string): SelectFailure | undefined {
  const name = bucketName.trim().toLowerCase();
  // The ARN may be of any partition: after "arn:" comes one part without colons, then the service.
  const kind = name.endsWith('--x-s3')
    ? 'directory buckets'
    : /^arn:[^:]+:s3-outposts:/.test(name) && 'Amazon S3 on Outposts';
  if (!kind) return undefined;
  const error = `Amazon S3 Select is not supported for ${kind}. Use a general purpose S3 bucket, Athena, or download the object for local analysis.`;
  return { ...refuse(error, 'UnsupportedResource'), serviceLimitation };
}

/** What AWS means by refusing the method, which is all that it says to accounts without S3 Select. */
export function explainUnavailable(error: unknown): SelectFailure | undefined {
  const code = extractAwsErrorCode(error);
  // Either sign is enough. A 405 with another code is explained too, and the reply keeps that
  // other code.
  if (code !== 'MethodNotAllowed' && httpStatusOf(error) !== 405) return undefined;
  const { requestId, extendedRequestId } = metadataOf(error);
  // The server's own message and request ids go along, since the explanation can only list
  // possible causes.
  return {
    ...refuse(
      'AWS returned MethodNotAllowed for S3 Select. Possible causes include account ineligibility (AWS closed S3 Select to new customers on July 25, 2024) or an unsupported resource type such as a directory bucket or S3 on Outposts. This response does not identify which cause applies. Confirm this is a general purpose bucket and retry with an account known to have S3 Select access. S3 Select requires s3:GetObject; KMS-encrypted objects also require kms:Decrypt.',
      code,
    ),
    serviceLimitation,
    serviceError: messageOf(error) || 'Method not allowed',
    serviceRequestId: requestId || undefined,
    serviceExtendedRequestId: extendedRequestId || undefined,
  };
}
