import type { FileHandle } from 'node:fs/promises';
import type { Readable } from 'node:stream';
import type {
  CompleteMultipartUploadCommandOutput,
  CreateMultipartUploadCommandInput,
  S3Client,
} from '@aws-sdk/client-s3';
import type { MultipartTransferController } from './transferController.ts';

/** What a multipart upload needs to go on later. Whoever starts the upload keeps it. */
export interface MultipartUploadState {
  uploadId: string;
  bucket: string;
  key: string;
  filePath: string;
  partSize: number;
  size: number;
  mtimeMs: number;
  sha256: string;
  /** ISO text. */
  createdAt: string;
  expectedRemoteEtag?: string | undefined;
  expectedRemoteAbsent?: true | undefined;
  completionToken?: string | undefined;
}

export interface MultipartUploadOptions {
  /** For the bucket's own Region: a part that is redirected fails. */
  client: S3Client;
  bucket: string;
  key: string;
  filePath: string;
  partSize: number;
  queueSize: number;
  controller: MultipartTransferController;
  /**
   * Settles once it is durable that an upload may have begun. It is called when the answer that names it takes longer than a
   * moment, or does not come. `clearState` forgets that, too.
   */
  persistBeginning(): Promise<void>;
  /** Settles once the state is durable: no part is sent before. */
  persistState(state: MultipartUploadState): Promise<void>;
  clearState(): Promise<void>;
  existingState?: MultipartUploadState | undefined;
  createParams?: Omit<CreateMultipartUploadCommandInput, 'Bucket' | 'Key'> | undefined;
  condition?: { ifMatch?: string | undefined; ifNoneMatch?: '*' | undefined } | undefined;
  expectedSourceMd5?: string | undefined;
  /** Start anew when the state does not fit the file, or S3 has thrown the parts away; so it is unless this is false. */
  restartOnSourceMismatch?: boolean | undefined;
  fileHandle?: FileHandle | undefined;
  /** Answers the stream to send in place of a part's body. */
  transformBody?: ((body: Readable) => Readable) | undefined;
  onState?: ((state: MultipartUploadState) => void) | undefined;
  onProgress?: ((loaded: number, total: number) => void) | undefined;
  /**
   * Hears, again and again, that there is no network. Who gives it lets the upload wait for the network for up to an
   * hour, which saves reading the whole file anew; otherwise the upload fails after a few attempts.
   */
  onOffline?: (() => void) | undefined;
  /** Milliseconds after which a connection is given up on which nothing moves: 30 seconds when left out. */
  longestStandstill?: number | undefined;
  /** Milliseconds for which a server may say nothing while it joins the parts: 10 minutes when left out. */
  longestSilence?: number | undefined;
}

export interface MultipartUploadOutcome {
  state: MultipartUploadState;
  output: Partial<CompleteMultipartUploadCommandOutput>;
  /** Parts that were there before. */
  resumedParts: number;
  /** The object is there, but the state could not be cleared. */
  stateCleanupPending: boolean;
}
