/** What a failure says, whatever was thrown. */
export function messageOf(error: unknown): string {
  // A host with several addresses that all refuse the connection gives one error for each, and none for the whole.
  if (error instanceof AggregateError && !error.message) return error.errors.map(messageOf).join('; ');
  const message = error instanceof Error ? error.message : String(error);
  // The runtime adds advice for developers to some refused certificates.
  return message.replace(/; if the root CA is installed locally, try running Node\.js .*$/, '');
}
