/** A multipart upload whose parts are still to be thrown away. Times are in milliseconds. */
export interface PendingAbortRecord {
  profileId: string;
  uploadId: string;
  bucket: string;
  s3Key: string;
  region: string;
  attempts: number;
  nextAttemptAt: number;
  lastError: string | null;
  createdAt: number;
  /** The server that has them: an origin, or "aws". Null in rows of earlier versions. */
  endpoint: string | null;
  /** Whose keys have sent them, as profiles name it: nobody else is asked to throw them away. Null in rows of earlier versions. */
  accountIdentifier: string | null;
}

/** These outlive their profiles: only the server's word that the parts are gone removes a row. Oldest first. */
export interface PendingAborts {
  addPendingAbort(record: PendingAbortRecord): void;
  removePendingAbort(profileId: string, uploadId: string): void;
  recordAbortAttemptFailure(profileId: string, uploadId: string, error: string, nextAttemptAt: number): void;
  getDuePendingAborts(now?: number): PendingAbortRecord[];
  listAllPendingAborts(): PendingAbortRecord[];
}
