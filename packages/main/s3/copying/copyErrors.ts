import { hasCode, isAccessDenied } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';

/** The error of a copy, or what to do where S3's own words do not say it. Its cause is then what S3 has said. */
export function withAdvice(error: unknown): unknown {
  const advice = adviceOn(error);
  return advice ? Object.assign(advice, { cause: error }) : error;
}

/** Why an object that was to get its access rights anew is as it was. */
export function refusedWithAcl(error: unknown): Error {
  const refused = codedError(
    'AccessDenied',
    `The object was left as it is: this profile may not write it, or not give it its access rights (ACL) again. Check s3:PutObject, s3:PutObjectAcl and Block Public Access. (${messageOf(error)})`,
  );
  return Object.assign(refused, { cause: error });
}

/** Why an object that is to be moved with all that it has is left where it is. */
export function incompleteCopy(lacks: string): Error {
  return codedError('IncompleteCopy', `The object was kept: it could only be copied without ${lacks}.`);
}

function adviceOn(error: unknown): Error | undefined {
  if (hasCode(error, 'InvalidObjectState', 'ObjectNotInActiveTierError')) {
    return codedError('InvalidObjectState', 'The object is archived. Restore it first, then try again.');
  }
  if (isAccessDenied(error) && /^(access ?denied|UnknownError)?$/i.test((error as Error).message)) {
    return codedError(
      'AccessDenied',
      'Access Denied. Check s3:PutObject, for objects with tags also s3:GetObjectTagging and s3:PutObjectTagging, and the use of their KMS key.',
    );
  }
  return undefined;
}
