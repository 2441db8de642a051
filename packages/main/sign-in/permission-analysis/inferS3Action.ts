/** Told by the words in a description, the first that fit. */
const actions: readonly [words: RegExp, action: string][] = [
  [/put|upload|write/i, 's3:PutObject'],
  [/delete/i, 's3:DeleteObject'],
  [/head|metadata|preview|download|getobject|read/i, 's3:GetObject'],
  [/^(?=.*bucket).*tag/is, 's3:GetBucketTagging'],
  [/tag/i, 's3:GetObjectTagging'],
  [/policy/i, 's3:GetBucketPolicy'],
];

/** The right that somebody needed for what they did, told in plain words such as "list objects". */
export function inferS3Action(operation: string): string {
  return actions.find(([words]) => words.test(operation))?.[1] ?? 's3:ListBucket';
}
