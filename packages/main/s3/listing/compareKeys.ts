/** Compares keys by their UTF-8 bytes, in whose order S3 lists them. */
export function compareKeys(one = '', other = ''): number {
  return one === other ? 0 : Buffer.compare(Buffer.from(one), Buffer.from(other));
}
