/** What the AWS SDK calls an error whose reply names none. */
const placeholders: unknown[] = ['Error', 'Unknown', 'UnknownError'];

/** The stable code of a failed AWS call. Services and clients name it differently. */
export function extractAwsErrorCode(error: unknown): string {
  if (typeof error !== 'object' || error === null) return 'UnknownError';
  const { Code, code, name, $metadata } = error as {
    Code?: unknown;
    code?: unknown;
    name?: unknown;
    $metadata?: { httpStatusCode?: number };
  };
  const given = Code ?? code ?? name;
  const status = $metadata?.httpStatusCode;
  if (status && (!given || placeholders.includes(given))) return `HTTP_${status}`;
  return String(given ?? 'UnknownError');
}
