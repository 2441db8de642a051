/** A key as S3 writes it in events, and wants it in the filters of notifications: "my+photos/%C3%BC.jpg". */
export function encodeS3EventKey(key: string): string {
  return encodeURIComponent(key.toWellFormed()).replaceAll('%2F', '/').replaceAll('%20', '+');
}

/** The key that an event tells of. What is not encoded stays as it is. */
export function decodeS3EventKey(key: string): string {
  try {
    return decodeURIComponent(key.replaceAll('+', ' '));
  } catch {
    return key;
  }
}
