interface S3Failure {
  Code?: unknown;
  code?: unknown;
  name?: unknown;
  message?: unknown;
  $metadata?: { httpStatusCode?: number };
}

/** What the client writes where a reply names no code, or has no message. */
const placeholders: unknown[] = ['Error', 'Unknown', 'UnknownError'];

/** The codes of failed HEADs, whose replies have no body to name one. */
const codesByStatus: Record<number, string> = {
  401: 'NotAuthenticated',
  403: 'AccessDenied',
  404: 'NotFound',
};

/** Says why S3 could not read something; `action` is what was tried: "Unable to preview object". */
export function describeS3ReadError(error: unknown, action: string): { code: string; error: string } {
  const failure = (error ?? {}) as S3Failure;
  const code = readErrorCode(failure);
  if (['AccessDenied', 'AccessDeniedException', 'Forbidden'].includes(code)) {
    const advice =
      'This profile cannot read the object. Check s3:GetObject and the bucket/key policy, then retry.';
    return { code: 'AccessDenied', error: `${action}: AccessDenied. ${advice}` };
  }
  const { message } = failure;
  const detail = message && message !== code && !placeholders.includes(message) ? ` — ${message}` : '';
  return { code, error: `${action}: ${code}${detail}` };
}

function readErrorCode({ Code, code, name, $metadata }: S3Failure): string {
  const given = Code ?? code ?? name;
  if (given && !placeholders.includes(given)) return String(given);
  return codesByStatus[$metadata?.httpStatusCode ?? 0] ?? String(given || 'UnknownError');
}
