const mebibyte = 1024 * 1024;

/** In bytes: so large that S3's limit of 10,000 parts is not reached. */
export function computeAdaptivePartSize(size: number): number {
  return Math.max(10, Math.ceil(size / 9000 / mebibyte)) * mebibyte;
}
