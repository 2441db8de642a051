/** What the runtime and the AWS SDK tell developers, and what stands for it. */
const notForUsers: readonly [RegExp, string][] = [
  [/^@smithy\/node-http-handler - (\[\w+\] )?/, ''],
  [
    /^the request socket did not establish a connection .* (\d+)000 ms\.$/,
    'The server could not be reached within $1 seconds.',
  ],
  [
    /^a request has exceeded the configured (\d+)000 ms requestTimeout\.$/,
    'The server did not answer within $1 seconds.',
  ],
  [/^socket hang up$/, 'The connection to the server broke off.'],
  [
    /^ENOSPC: no space left on device, \w+ '([^']*)'.*$/s,
    'The disk with $1 is full. Free some space, then try again.',
  ],
  [
    /^(ENOSPC: no space left on device|EDQUOT: disk quota exceeded|database or disk is full)\b.*$/s,
    'The disk of this computer is full. Free some space, then try again.',
  ],
  // The reply was empty.
  [/^UnknownError$/, ''],
  [/\s*Deserialization error: to see the raw response.*$/s, ''],
  [/; if the root CA is installed locally, try running Node\.js .*$/, ''],
];

/** What a failure says, whatever was thrown. That can be nothing. */
export function messageOf(error: unknown): string {
  // A host with several addresses that all refuse the connection gives one error for each, and none for the whole.
  if (error instanceof AggregateError && !error.message) return error.errors.map(messageOf).join('; ');
  const message = error instanceof Error ? error.message : String(error);
  // Ceph says no more than the code.
  const { Code } = (error ?? {}) as { Code?: unknown };
  if (message === 'UnknownError' && Code) return `The server answered with the error ${Code}.`;
  return notForUsers.reduce((text, [pattern, instead]) => text.replace(pattern, instead), message);
}
