/** A multipart upload that has begun and not ended. It is stored: fields keep their names. */
export interface PendingUploadEntry {
  profileId: string;
  relPath: string;
  uploadId: string;
  bucket: string;
  s3Key: string;
  region: string;
  totalBytes: number;
  /** ISO text. */
  createdAt: string;
  partSize?: number | undefined;
  sha256?: string | undefined;
  completionToken?: string | undefined;
  md5?: string | undefined;
  sourceMtimeMs?: number | undefined;
  contentType?: string | undefined;
  deviceId?: string | undefined;
  localMtime?: string | undefined;
  expectedRemoteEtag?: string | undefined;
  expectedRemoteAbsent?: boolean | undefined;
  /** The server that has its parts: an origin, or "aws". Earlier versions did not note it. */
  endpoint?: string | undefined;
  /** Whose keys send them, as profiles name it. Earlier versions did not note it. */
  accountIdentifier?: string | undefined;
}

/** The journal of uploads in parts, at most one for each file. A change is on the disk when its call returns. */
export interface PendingUploads {
  addPendingUpload(entry: PendingUploadEntry): void;
  removePendingUpload(profileId: string, relPath: string): void;
  getPendingUploads(profileId?: string): PendingUploadEntry[];
}
