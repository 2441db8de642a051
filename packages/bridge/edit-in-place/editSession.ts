/** One object that is open for editing. */
export interface EditSession {
  id: string;
  bucket: string;
  key: string;
  region: string;
  profile: string | null;
  /** The sign-in that opened it. */
  identity: string;
  fileName: string;
  localPath: string;
  /** Empty when none is known. */
  etag: string;
  versionId?: string;
  size: number;
  /** What every save keeps of the object's attributes. */
  preserve: Record<string, unknown>;
  tagsUnavailableReason?: string;
  /** Attributes that saves do not keep. */
  notes?: string[];
  status: 'downloading' | 'watching' | 'uploading' | 'conflict' | 'paused' | 'error';
  downloadedBytes?: number;
  /** The local file holds a save that is not in the bucket yet. */
  pendingChange: boolean;
  uploadCount: number;
  createdAt: string;
  updatedAt: string;
  lastUploadedAt?: string;
  synced?: FileContent;
  inFlight?: FileContent & { md5: string };
  expectAbsent?: boolean;
  conflict?: {
    localEtag: string;
    /** Null when the object is gone. */
    remoteEtag: string | null;
    remoteLastModified?: string;
    remoteSize?: number;
    detectedAt: string;
  };
  pausedReason?: string;
  pausedBy?: 'restart' | 'identity';
  lastError?: string;
}

interface FileContent {
  sha256: string;
  size: number;
  mtimeMs: number;
}
