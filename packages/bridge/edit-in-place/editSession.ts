/** One object that is open for editing. It is stored: fields keep their names. */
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
  /** Of the object that the local file goes back to, without quotes. Empty when none is known. */
  etag: string;
  versionId?: string;
  size: number;
  /** What saves do not keep of the object, in sentences for the user. */
  notes?: string[];
  status: 'downloading' | 'watching' | 'uploading' | 'conflict' | 'paused' | 'error';
  downloadedBytes?: number;
  /** The local file holds a save that is not in the bucket yet. */
  pendingChange: boolean;
  uploadCount: number;
  createdAt: string;
  updatedAt: string;
  lastUploadedAt?: string;
  /** What the local file was like when it was the same as the object. */
  synced?: FileContent;
  /** What the running upload sends, or the last one of which nobody knows whether it has arrived. */
  inFlight?: FileContent & {
    /** What the object is to hold instead, where that is stored compressed. */
    stored?: Pick<FileContent, 'sha256' | 'size'>;
  };
  /** There is no object yet: the edited file is to be saved as a copy. */
  expectAbsent?: boolean;
  conflict?: {
    localEtag: string;
    /** Null when the object is gone. */
    remoteEtag: string | null;
    remoteLastModified?: string;
    remoteSize?: number;
    detectedAt: string;
  };
  /** Why the object's save rests, such as a lost network: it goes on by itself. */
  waiting?: string;
  pausedReason?: string;
  pausedBy?: 'restart' | 'identity';
  lastError?: string;
}

export interface FileContent {
  /** In hexadecimal digits; nothing when nobody has read the file yet. */
  sha256?: string;
  size: number;
  mtimeMs: number;
  /** Some programs set back `mtimeMs`, the time of a save, but none can do so with this one. */
  ctimeMs?: number;
}
