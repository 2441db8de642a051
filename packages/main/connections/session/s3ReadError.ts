import { extractAwsErrorCode, isAccessDenied } from '../../errors/awsErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';

/** The codes of failed HEADs, whose replies have no body to name one. */
const codesByStatus: Record<string, string> = {
  HTTP_401: 'NotAuthenticated',
  HTTP_404: 'NotFound',
};

/** Says that there is no such object, or no such version of it. */
export const describeAbsence = (versionId?: string) =>
  versionId
    ? 'This version no longer exists.'
    : 'There is no such object. It may have been deleted or renamed.';

/** For replies that do not say what is wrong. */
const advices: Record<string, string> = {
  HTTP_400:
    'The sign-in may have expired, or the object is encrypted with a key that only its owner has (SSE-C).',
  HTTP_503: 'The server is too busy to answer. Wait a moment, then try again.',
};

/**
 * Says why S3 could not read an object, or the past version that was asked for; `action` is what was tried: "Unable to
 * preview object".
 */
export function describeS3ReadError(
  error: unknown,
  action: string,
  versionId?: string,
): { code: string; error: string } {
  if (isAccessDenied(error)) {
    const permission = versionId ? 's3:GetObjectVersion' : 's3:GetObject';
    const advice = `This profile cannot read the object. Check ${permission} and the bucket/key policy, then retry.`;
    return { code: 'AccessDenied', error: `${action}: AccessDenied. ${advice}` };
  }
  const given = extractAwsErrorCode(error);
  const code = codesByStatus[given] ?? given;
  const message = error instanceof Error ? messageOf(error) : '';
  const advice = code === 'NotFound' ? describeAbsence(versionId) : advices[code];
  const reason = message && message !== code ? message : advice;
  return { code, error: `${action}: ${code}${reason ? ` — ${reason}` : ''}` };
}
