/** Whether this is a whole address that a web server can answer. */
export function isHttpUrl(text: string): boolean {
  const url = URL.parse(text.trim());
  return url !== null && /^https?:$/.test(url.protocol) && url.hostname !== '';
}

/** The name that a file of this address has there; empty when it has none. */
export function fileNameFromUrl(text: string): string {
  const name = lastPart(URL.parse(text.trim())?.pathname);
  try {
    // Some storages write the whole path of a file as one part.
    return lastPart(decodeURIComponent(name));
  } catch {
    return name;
  }
}

const lastPart = (path = '') => path.split('/').findLast(Boolean) ?? '';
