/** The MD5 that an ETag is, in hexadecimal digits; that of a multipart upload is none. */
export function plainMd5FromETag(eTag: string | undefined): string | undefined {
  const text = (eTag ?? '').replace(/^W\//, '').replaceAll('"', '').trim().toLowerCase();
  return /^[0-9a-f]{32}$/.test(text) ? text : undefined;
}
