/** The permission that the server's words name as missing, as in "s3:ListBucket". */
export function missingPermission(message: string): string | undefined {
  return /not authorized to perform: (\w+:\w+)/.exec(message)?.[1];
}
