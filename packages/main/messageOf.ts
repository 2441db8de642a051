/** What the runtime and the AWS SDK put into their messages for developers. */
const notForUsers = [
  /^@smithy\/node-http-handler - \[\w+\] /,
  /\s*Deserialization error: to see the raw response.*$/s,
  /; if the root CA is installed locally, try running Node\.js .*$/,
];

/** What a failure says, whatever was thrown. */
export function messageOf(error: unknown): string {
  // A host with several addresses that all refuse the connection gives one error for each, and none for the whole.
  if (error instanceof AggregateError && !error.message) return error.errors.map(messageOf).join('; ');
  const message = error instanceof Error ? error.message : String(error);
  return notForUsers.reduce((text, advice) => text.replace(advice, ''), message);
}
