/** Reads an encoded key. A blank may come as "+", but some servers leave that sign itself as it is. */
export function decodeKey(encoded: string, prefix = ''): string {
  if (!encoded.includes('%') && !encoded.includes('+')) return encoded;
  try {
    const key = decodeURIComponent(encoded.replaceAll('+', ' '));
    const literal = decodeURIComponent(encoded);
    return !key.startsWith(prefix) && literal.startsWith(prefix) ? literal : key;
  } catch {
    // No text in UTF-8, as some servers keep from file systems: nothing better can be shown.
    return encoded;
  }
}
