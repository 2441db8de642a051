/** When the content was last changed where it came from, as uploads of this program note it. */
export function contentMtimeFromMetadata(metadata: Record<string, string> = {}): string | undefined {
  const noted = metadata['mirelo-local-mtime'] ?? metadata['local-mtime'] ?? '';
  const time = new Date(/^\d+$/.test(noted) ? Number(noted) : noted);
  return time.getTime() > 0 ? time.toISOString() : undefined;
}
