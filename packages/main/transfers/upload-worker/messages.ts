import type { Stats } from 'node:fs';
import type { UploadProgress, UploadResult } from '@corvane/bridge/transfers/uploads.ts';
import type { WorkerCredentials } from '../../connections/index.ts';
import type { PreserveSet } from '../../s3/preserveSet.ts';
import type { UploadStateEntry } from '../resume-journal/uploadStateEntry.ts';

/** In bytes: anything larger goes in parts. */
export const largestWhole = 5 * 1024 ** 2;

/** What only features ask for that oversee their uploads, such as a sync. */
export interface OverseenDetails {
  /** What is noted about the content, beside what is preserved. */
  metadata?: Record<string, string> | undefined;
  /** What the file was like when its upload was decided on. Another one is not uploaded. */
  decidedOn?: (Pick<Stats, 'size'> & { mtimeMs?: number; md5?: string | undefined }) | undefined;
  /**
   * Not every server minds conditions, and what is refused was sent for nothing: a small file's upload looks itself right
   * before.
   */
  looksFirst?: boolean | undefined;
  /** Goes on with an earlier upload or fails: for who does not know all that a new object is to have. */
  isOnlyResumed?: boolean | undefined;
}

/** One file to upload. */
export interface UploadTask extends OverseenDetails {
  /** The endpoint, the bucket and the object key, joined by "::". At most one upload of a key runs. */
  uploadKey: string;
  filePath: string;
  s3Key: string;
  bucketName: string;
  region: string;
  /** In bytes. */
  partSize: number;
  /** How many parts are under way at once. */
  queueSize: number;
  /** Whose upload this is: it never runs under another sign-in. */
  identity: string;
  /** The origin of the compatible server's endpoint, or "aws". */
  endpoint: string;
  /** The multipart upload to go on with. */
  uploadId?: string | undefined;
  resumeState?: UploadStateEntry | undefined;
  hasWebsiteHosting: boolean;
  profileName?: string | undefined;
  contentType?: string | undefined;
  contentEncoding?: string | undefined;
  preserve?: PreserveSet | undefined;
  /** Nothing goes on with the upload after its end: what it leaves at S3 is only to be thrown away. */
  isNeverResumed?: boolean | undefined;
  /** The ETag that the object must still have. */
  ifMatch?: string | undefined;
  /** There must be no object yet. */
  ifNoneMatch?: '*' | undefined;
  editInPlace?: { sessionId: string; identity: string } | undefined;
  /** Bytes per second; 0 is no limit. */
  bandwidthLimitBps?: number | undefined;
  sessionId: number;
}

export type ToUploadWorker =
  | ({ type: 'updateCredentials' } & WorkerCredentials)
  | { type: 'editIdentity'; identity: string | null }
  | { type: 'startUpload'; task: UploadTask }
  | { type: 'cancelUpload'; uploadKey: string; sessionId: number }
  /** With `resumes` the program ends, and not the user's wish: the row stays "uploading" and goes on at the next start. */
  | { type: 'pauseUpload'; uploadKey: string; resumes?: boolean }
  /** For the parts that it sends from now on. */
  | { type: 'limitUpload'; uploadKey: string; bandwidthLimitBps: number }
  | { type: 'stateUpdateAck'; requestId: string; success: boolean; error?: string };

export interface ProgressMessage
  extends Pick<
    UploadProgress,
    's3Key' | 'filePath' | 'transferredBytes' | 'totalBytes' | 'statusMessage' | 'isPseudoProgress'
  > {
  type: 'progress';
  uploadKey: string;
  /** It waits for the network, or for renewed keys. */
  isWaiting?: true | undefined;
}

/** Ends every upload that was started, once. */
export interface CompleteMessage extends UploadResult {
  type: 'complete';
  uploadKey: string;
  filePath: string;
  sessionId: number;
}

export interface CliIdentityChange {
  profileName: string;
  reason: string;
  expected: { account: string; arn?: string | undefined };
  actual: { account?: string | undefined; arn?: string | undefined };
}

export type FromUploadWorker =
  | { type: 'ready' }
  | ProgressMessage
  | CompleteMessage
  | { type: 'stateUpdate'; uploadKey: string; entry: UploadStateEntry | null; requestId?: string }
  | ({ type: 'cliIdentityChanged' } & CliIdentityChange)
  | { type: 'regionRedirect'; uploadKey: string; bucketName: string; oldRegion: string; newRegion: string };
