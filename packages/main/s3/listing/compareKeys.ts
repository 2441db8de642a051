/** In the order of their UTF-8 bytes, as S3 lists them. */
export function compareKeys(one = '', other = ''): number {
  return one === other ? 0 : Buffer.compare(Buffer.from(one), Buffer.from(other));
}
