/** What is kept of a download that may go on later. */
export interface DownloadResumeMetadata {
  bucket: string;
  key: string;
  etag?: string | undefined;
  totalBytes: number;
  /** An ISO text. */
  createdAt: string;
  /**
   * So many bytes of the partial file outlast a power cut: it can be longer, but filled with nothing. All of them in the
   * records of earlier versions.
   */
  flushedBytes?: number | undefined;
  /** When the computer was started, in milliseconds. */
  bootedAt?: number | undefined;
}

/** The object as it is now. */
interface CurrentObject {
  bucket: string;
  key: string;
  eTag?: string | undefined;
  size: number;
}

interface DownloadResumePlan {
  offset: number;
  /** Why the partial file cannot be used, for the log. */
  discardReason?: string;
  alreadyComplete?: true;
}

/** Reads a record; nothing when it is none. */
export function parseDownloadResumeMetadata(text: string): DownloadResumeMetadata | undefined {
  let record: Partial<Record<keyof DownloadResumeMetadata, unknown>> | null;
  try {
    record = JSON.parse(text);
  } catch {
    return undefined;
  }
  const { bucket, key, etag, totalBytes, createdAt, flushedBytes } = record ?? {};
  const isValid =
    [bucket, key, createdAt].every((value) => typeof value === 'string') &&
    (etag === undefined || typeof etag === 'string') &&
    isLength(totalBytes) &&
    (flushedBytes === undefined || isLength(flushedBytes));
  return isValid ? (record as unknown as DownloadResumeMetadata) : undefined;
}

/** Decides whether a partial file can be gone on with. */
export function planDownloadResume(
  partialLength: number,
  metadata: DownloadResumeMetadata | undefined,
  object: CurrentObject,
): DownloadResumePlan {
  const discard = (discardReason: string) => ({ offset: 0, discardReason });
  if (!isLength(partialLength) || partialLength === 0) return { offset: 0 };
  if (!metadata) return discard('Resume metadata is missing or invalid');
  if (metadata.bucket !== object.bucket || metadata.key !== object.key) {
    return discard('Partial file belongs to a different S3 object');
  }
  if (metadata.totalBytes !== object.size) return discard('S3 object size changed');
  if (metadata.etag && object.eTag && metadata.etag !== object.eTag) {
    return discard('S3 object identity changed');
  }
  if (partialLength > object.size) return discard('Partial file is larger than the S3 object');
  const offset = Math.min(partialLength, metadata.flushedBytes ?? partialLength);
  return offset === object.size ? { offset, alreadyComplete: true } : { offset };
}

function isLength(value: unknown): value is number {
  return typeof value === 'number' && Number.isFinite(value) && value >= 0;
}
