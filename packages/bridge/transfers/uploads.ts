import { ask, event, packed, request } from '../declare.ts';

export type UploadSelection = 'files' | 'folders';

export const uploadRequests = {
  showUploadDialog: packed('showUploadDialog', 'reads', (selection: UploadSelection = 'files') => selection),
  startFileUploads: request('startFileUploads', 'changes'),
  startUrlUpload: request('startUrlUpload', 'changes'),
  retryFileUpload: request('retryFileUpload', 'changes'),
  pauseUpload: request('pauseUpload', 'changes'),
  cancelUpload: request('cancelUpload', 'changes'),
  cancelAllUploads: ask('cancelAllUploads', 'changes'),
  hasActiveUploads: ask<{ hasActive: boolean }>('hasActiveUploads', 'reads'),
  resumePendingUploads: ask('resumePendingUploads', 'changes'),
};

/** Where an upload goes, as far as it is known. */
interface UploadContext {
  bucketName?: string;
  profileName?: string;
  region?: string;
}

export interface UploadProgress extends UploadContext {
  s3Key: string;
  filePath: string;
  transferredBytes: number;
  totalBytes: number;
  statusMessage?: string;
  /** The bytes are an estimate. */
  isPseudoProgress?: boolean;
}

/** What has become of one upload. */
export interface UploadResult {
  s3Key: string;
  success: boolean;
  error?: string;
  manuallyCanceled?: boolean;
  paused?: boolean;
  location?: string;
  checksumCRC32?: string;
  etag?: string;
  versionId?: string;
  preconditionFailed?: boolean;
  identityChanged?: boolean;
}

export interface UploadOutcome extends UploadResult, UploadContext {
  filePath: string;
  checksumVerified?: boolean;
}

/** What has become of all that was chosen together. */
export interface UploadSessionOutcome extends UploadContext {
  overallSuccess: boolean;
  results: UploadResult[];
}

export const uploadEvents = {
  onUploadProcessingStarted: event<{ itemCount: number; message: string }>('upload-processing-started'),
  onUploadItemProcessing: event('upload-item-processing'),
  onUploadProgress: event<UploadProgress>('upload-progress'),
  onUploadFileComplete: event<UploadOutcome>('upload-file-complete'),
  onUploadSessionComplete: event<UploadSessionOutcome>('upload-session-complete'),
};
