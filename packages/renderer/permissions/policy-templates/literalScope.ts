/** Refuses a prefix that a policy would take for more than itself. */
export function assertLiteralPrefix(prefix: string): string {
  if (/[*?\p{Cc}]|\$\{/u.test(prefix))
    throw new Error(
      'Prefix must be literal: wildcards, policy variables, and control characters are not supported.',
    );
  return prefix;
}

/** Refuses a bucket's name that a policy would take for more than itself. */
export function assertLiteralBucket(bucketName: string): string {
  if (/[*?\\/\s\p{Cc}]|\$\{/u.test(bucketName)) throw new Error('Select a literal bucket name.');
  return bucketName;
}
