import { hasCode, isAccessDenied } from '../../awsErrors.ts';
import { codedError } from '../../codedError.ts';
import { messageOf } from '../../messageOf.ts';

/** The error of a copy, or what to do where S3's own words do not say it. */
export function withAdvice(error: unknown): unknown {
  if (hasCode(error, 'InvalidObjectState', 'ObjectNotInActiveTierError')) {
    return codedError('InvalidObjectState', 'The object is archived. Restore it first, then try again.');
  }
  if (isAccessDenied(error) && /^(access ?denied)?$/i.test(messageOf(error))) {
    return codedError(
      'AccessDenied',
      'Access Denied. Check s3:PutObject, for objects with tags also s3:GetObjectTagging and s3:PutObjectTagging, and the use of their KMS key.',
    );
  }
  return error;
}
