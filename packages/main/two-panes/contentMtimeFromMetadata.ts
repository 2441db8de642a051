/**
 * When the content was last changed where it came from, as uploads of this program note it. Mount programs keep that note, and add
 * their own when they save.
 */
export function contentMtimeFromMetadata(metadata: Record<string, string> = {}): string | undefined {
  const noted = metadata['mirelo-local-mtime'] ?? metadata['local-mtime'] ?? '';
  const time = new Date(/^\d+$/.test(noted) ? Number(noted) : noted);
  if (!(time.getTime() > 0)) return undefined;
  const saved = new Date(Number(metadata.mtime) * 1000);
  return (saved > time ? saved : time).toISOString();
}
