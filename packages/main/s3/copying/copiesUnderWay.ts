/** An upload or a copy in parts that is not finished. */
export interface HalfUpload {
  bucket: string;
  key: string;
  /** Empty as long as the server has not told it: any of the key's may be it that has no parts. */
  uploadId: string;
}

/** What this program copies in parts within a bucket at the moment. */
export const copiesUnderWay = new Set<HalfUpload>();
