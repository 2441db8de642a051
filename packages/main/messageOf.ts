/** What a failure says, whatever was thrown. */
export function messageOf(error: unknown): string {
  const message = error instanceof Error ? error.message : String(error);
  // The runtime adds advice for developers to some refused certificates.
  return message.replace(/; if the root CA is installed locally, try running Node\.js .*$/, '');
}
