import type { PreserveSet } from '../../s3/preserveSet.ts';

/** A multipart upload that is not finished, as the journal keeps it. It is a stored format: fields keep their names. */
export interface UploadStateEntry {
  filePath: string;
  s3Key: string;
  /** Empty as long as the server has not told it: the upload may have begun all the same. */
  uploadId: string;
  bucketName: string;
  profileName?: string | undefined;
  /** Missing in rows of earlier versions, like `endpoint`: they belong to the profile that they name. */
  identity?: string | undefined;
  endpoint?: string | undefined;
  region?: string | undefined;
  sourceSize?: number | undefined;
  sourceMtimeMs?: number | undefined;
  sourceSha256?: string | undefined;
  partSize?: number | undefined;
  createdAt?: string | undefined;
  completionToken?: string | undefined;
  origin?: 'edit-in-place' | undefined;
  editSessionId?: string | undefined;
  editIdentity?: string | undefined;
  ifMatch?: string | undefined;
  ifNoneMatch?: '*' | undefined;
  preserve?: PreserveSet | undefined;
  /** Missing in rows of earlier versions, which were uploading. */
  status?: 'uploading' | 'paused' | 'cleanup-required' | undefined;
  canceled?: boolean | undefined;
  cleanupError?: string | undefined;
}

/** The journal's rows by their keys. A row is replaced, not changed. */
export type UploadStates = Record<string, Readonly<UploadStateEntry>>;

/** Whether the upload saves a file that is edited in place: only its edit session goes on with it. */
export function isEditInPlaceUploadState({ origin }: Pick<UploadStateEntry, 'origin'>): boolean {
  return origin === 'edit-in-place';
}
