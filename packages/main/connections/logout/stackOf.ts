/** A failure as the log may have it. The fields of an error of S3 can hold the session token that was sent. */
export function stackOf(error: unknown): unknown {
  return error instanceof Error ? error.stack : error;
}
