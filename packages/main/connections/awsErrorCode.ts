/** The stable code of a failed AWS call. Services and clients name it differently. */
export function extractAwsErrorCode(error: unknown): string {
  if (typeof error !== 'object' || error === null) return 'UnknownError';
  const { Code, code, name, $metadata } = error as {
    Code?: unknown;
    code?: unknown;
    name?: unknown;
    $metadata?: { httpStatusCode?: number };
  };
  const status = $metadata?.httpStatusCode;
  return String(Code ?? code ?? name ?? (status ? `HTTP_${status}` : 'UnknownError'));
}
