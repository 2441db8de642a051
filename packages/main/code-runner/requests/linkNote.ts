const presignedLink = /[?&](X-Amz-)?Signature=/i;

/** The output of a run. If it holds links that were signed with keys which end soon, it says until when they work. */
export function withLinkNote(output: string, expiresAt: number | undefined): string;
export function withLinkNote(output: string | undefined, expiresAt: number | undefined): string | undefined;
export function withLinkNote(output: string | undefined, expiresAt: number | undefined): string | undefined {
  if (!output || !expiresAt || !presignedLink.test(output)) return output;
  const end = new Date(expiresAt).toLocaleString('en', { dateStyle: 'medium', timeStyle: 'short' });
  return `${output.trimEnd()}\n\nThese links work until ${end} at the latest: then the session ends that has signed them.`;
}
