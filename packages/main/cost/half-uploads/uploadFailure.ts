/*
 * Runs a request and replaces its failure with a coded error that carries advice. Denied access is
 * checked first, then the table of known codes, then the error's own message, and last the bare
 * code. The extracted code stays on the new error, so callers can still tell cases apart by it.
 */
import { extractAwsErrorCode, isAccessDenied } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';

const missingRights = {
  list: 's3:ListBucketMultipartUploads (and s3:ListMultipartUploadParts to see sizes).',
  abort: 's3:AbortMultipartUpload on this bucket/key.',
  lifecycle: 's3:PutLifecycleConfiguration (and s3:GetLifecycleConfiguration).',
};

const reasons: Record<string, string> = {
  NoSuchUpload: 'Upload no longer exists (already aborted or completed).',
  NoSuchBucket: 'Bucket does not exist.',
  PermanentRedirect: 'Bucket is in a different region. Refresh the modal so we can re-resolve.',
};

/** Runs a request about unfinished uploads, and says of a failure what the user can do about it. */
export async function explained<Result>(
  context: keyof typeof missingRights,
  work: () => Promise<Result>,
): Promise<Result> {
  try {
    // The await is needed: a promise returned without it would reject outside this try.
    return await work();
  } catch (error) {
    const code = extractAwsErrorCode(error);
    if (isAccessDenied(error))
      throw codedError(code, `Access denied. Your IAM principal needs ${missingRights[context]}`);
    throw codedError(code, reasons[code] ?? (messageOf(error) || `S3 error (${code})`));
  }
}
