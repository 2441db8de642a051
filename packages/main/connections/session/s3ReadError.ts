import { extractAwsErrorCode, isAccessDenied } from '../../awsErrors.ts';
import { messageOf } from '../../messageOf.ts';

/** The codes of failed HEADs, whose replies have no body to name one. */
const codesByStatus: Record<string, string> = {
  HTTP_401: 'NotAuthenticated',
  HTTP_404: 'NotFound',
};

export const noSuchObject = 'There is no such object. It may have been deleted or renamed.';

/** For replies that do not say what is wrong. */
const advices: Record<string, string> = {
  HTTP_400:
    'The sign-in may have expired, or the object is encrypted with a key that only its owner has (SSE-C).',
  NotFound: noSuchObject,
  HTTP_503: 'The server is too busy to answer. Wait a moment, then try again.',
};

/** Says why S3 could not read something; `action` is what was tried: "Unable to preview object". */
export function describeS3ReadError(error: unknown, action: string): { code: string; error: string } {
  if (isAccessDenied(error)) {
    const advice =
      'This profile cannot read the object. Check s3:GetObject and the bucket/key policy, then retry.';
    return { code: 'AccessDenied', error: `${action}: AccessDenied. ${advice}` };
  }
  const given = extractAwsErrorCode(error);
  const code = codesByStatus[given] ?? given;
  const message = error instanceof Error ? messageOf(error) : '';
  const reason = message && message !== code ? message : advices[code];
  return { code, error: `${action}: ${code}${reason ? ` — ${reason}` : ''}` };
}
