/** Tells an upload from all others: where it goes. Two servers may each have a bucket of the same name. */
export function getUploadKey(endpoint: string, bucketName: string, s3Key: string): string {
  return `${endpoint}::${bucketName}::${s3Key}`;
}

/** The uploads that the user has cancelled, by upload key, so that nothing takes them up again unasked. */
export class CancelledUploads extends Set<string> {
  readonly #limit: number;

  constructor(limit = 10_000) {
    super();
    this.#limit = limit;
  }

  /** A full set first forgets its older half. */
  override add(uploadKey: string): this {
    if (this.size >= this.#limit && !this.has(uploadKey)) {
      const oldest = [...this].slice(0, Math.floor(this.size / 2));
      for (const each of oldest) this.delete(each);
      console.warn(
        `[permanentlyCanceled] Set reached max size (${this.#limit}). Evicted ${oldest.length} oldest entries.`,
      );
    }
    return super.add(uploadKey);
  }
}
