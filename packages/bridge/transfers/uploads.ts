import type { RecordedOwner } from '../connections/owner.ts';
import { ask, event, packed, reply, request } from '../declare.ts';
import type { CodedFailure, Done } from '../failure.ts';

export type UploadSelection = 'files' | 'folders';

/** What the user has chosen in the system's chooser. */
export interface ChosenPaths {
  canceled: boolean;
  filePaths: string[];
  /** The last part of each path, in the same order. */
  fileNames: string[];
  /** The bytes of the chosen files together; nothing when one of them could not be looked at. */
  selectedBytes?: number | undefined;
  selectedFileCount?: number | undefined;
  containsDirectory?: boolean | undefined;
}

/** A file or a folder to upload. */
export interface UploadItem {
  /** Where the file lies on this computer. */
  path: string;
  /** The file's name below the prefix; with "/" when it was found in a dropped folder. */
  name: string;
  type?: string | undefined;
}

export interface StartUploadsRequest {
  bucketName: string;
  /** Where the items go: empty, or ending in "/". */
  s3BasePrefix: string;
  items: UploadItem[];
  /** Who has uploaded them before: nobody else does so in their place. */
  owner?: RecordedOwner | undefined;
}

/** Which upload: at most one runs for each object. */
export interface UploadAddress {
  bucketName: string;
  s3Key: string;
  /** Whose upload it is, as the window was told: somebody else may be signed in by now. */
  owner: RecordedOwner;
}

export interface RetryUploadRequest extends UploadAddress {
  /** The local file, or the shortened address that an upload from the web reads. */
  filePath: string;
}

export interface StartUrlUploadRequest {
  bucketName: string;
  s3Key: string;
  /** The address with its query, which may be the key to the file, and with a user name and password if it has them. */
  url: string;
  /** Sent to the address's server only. */
  headers?: Record<string, string> | undefined;
}

export type StartUrlUploadReply = { success: true; sessionId: string } | CodedFailure;

/** The code when there is an object of this key already, which the user wants to keep. */
export const OBJECT_KEPT = 'KEPT';

/**
 * The code of a refused retry: the whole address of an upload from the web is not kept any more, or its server wants
 * another one. The user has to give it again.
 */
export const LINK_NEEDED = 'LINK_NEEDED';

/** Where an upload goes, as far as it is known. */
interface UploadContext {
  bucketName?: string | undefined;
  profileName?: string | null | undefined;
  region?: string | undefined;
  owner?: RecordedOwner | undefined;
}

export interface UploadProgress extends UploadContext {
  s3Key: string;
  filePath: string;
  transferredBytes: number;
  totalBytes: number;
  statusMessage?: string | undefined;
  /** The bytes are an estimate. */
  isPseudoProgress?: boolean | undefined;
  /** With a file that is queued. */
  ahead?: FilesAhead | undefined;
}

/** How many files of a request are still to be sent of which the window has not heard yet. */
export interface FilesAhead {
  requestId: string;
  fileCount: number;
}

/** What has become of one upload. */
export interface UploadResult {
  s3Key: string;
  success: boolean;
  /** Why the upload failed; after a success a warning. */
  error?: string | undefined;
  /** Of a failure's reason, as AWS or the system names it; "SourceChanged" when the file is not the one that was to be sent. */
  code?: string | undefined;
  manuallyCanceled?: boolean | undefined;
  paused?: boolean | undefined;
  /** A paused upload goes on by itself once the user is back in this account, as a sentence names it. */
  waitsFor?: string | undefined;
  /** Not sent: there was an object already, which the user wanted to keep. `success` is true then. */
  skipped?: true | undefined;
  location?: string | undefined;
  checksumCRC32?: string | undefined;
  etag?: string | undefined;
  versionId?: string | undefined;
  preconditionFailed?: boolean | undefined;
  identityChanged?: boolean | undefined;
  filePath?: string | undefined;
}

export interface UploadOutcome extends UploadResult, UploadContext {
  filePath: string;
  /** With a file that waits for its owner, as all others of its request do. */
  ahead?: FilesAhead | undefined;
  checksumVerified?: boolean | undefined;
}

/** Files that were cancelled before their turn came. */
export interface CanceledFiles extends UploadContext {
  /** Of the request that they belong to. */
  requestId: string;
  files: Pick<UploadOutcome, 's3Key' | 'filePath'>[];
}

/** How an upload has ended, or that it rests. "skipped" was not sent, as the user has kept what was there. */
export type UploadEnd = 'completed' | 'skipped' | 'error' | 'canceled' | 'paused';

/** What has become of all that was chosen together. */
export interface UploadSessionOutcome extends UploadContext {
  /** The request's id, as its files have named it. */
  requestId?: string | undefined;
  overallSuccess: boolean;
  /** Everything that was left has been stopped, by somebody who knows. */
  isStopped?: boolean | undefined;
  counts: Record<UploadEnd, number>;
  /** The first few thousand of each kind. */
  results: UploadResult[];
}

export const uploadRequests = {
  showUploadDialog: packed(
    'showUploadDialog',
    'reads',
    (selection: UploadSelection = 'files') => selection,
    reply<ChosenPaths>(),
  ),
  startFileUploads: request<StartUploadsRequest, Done>('startFileUploads', 'changes'),
  startUrlUpload: request<StartUrlUploadRequest, StartUrlUploadReply>('startUrlUpload', 'changes'),
  /** Answers when the upload has ended. */
  retryFileUpload: request<RetryUploadRequest, UploadResult | CodedFailure>('retryFileUpload', 'changes'),
  pauseUpload: request<UploadAddress, Done>('pauseUpload', 'stops'),
  cancelUpload: request<UploadAddress, Done>('cancelUpload', 'stops'),
  cancelAllUploads: ask<Done>('cancelAllUploads', 'stops'),
  hasActiveUploads: ask<{ hasActive: boolean }>('hasActiveUploads', 'reads'),
  resumePendingUploads: ask<Done>('resumePendingUploads', 'changes'),
};

export const uploadEvents = {
  onUploadProcessingStarted: event<{ itemCount: number; message: string }>('upload-processing-started'),
  onUploadItemProcessing: event('upload-item-processing'),
  onUploadProgress: event<UploadProgress>('upload-progress'),
  onUploadFileComplete: event<UploadOutcome>('upload-file-complete'),
  /** Comes before the end of their request, a few thousand files at a time. */
  onUploadsCanceled: event<CanceledFiles>('uploads-canceled'),
  onUploadSessionComplete: event<UploadSessionOutcome>('upload-session-complete'),
};
