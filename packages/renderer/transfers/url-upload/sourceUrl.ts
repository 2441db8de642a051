/** Whether this is a whole address that a web server can answer. */
export function isHttpUrl(text: string): boolean {
  const url = URL.parse(text.trim());
  return url !== null && /^https?:$/.test(url.protocol) && url.hostname !== '';
}

/** The name that a file of this address has there; empty when it has none. */
export function fileNameFromUrl(text: string): string {
  const name = URL.parse(text.trim())?.pathname.split('/').findLast(Boolean) ?? '';
  try {
    return decodeURIComponent(name);
  } catch {
    return name;
  }
}
