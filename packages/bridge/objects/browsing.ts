import { event, request } from '../declare.ts';

/** The objects and folders of a bucket. */
export const browsingRequests = {
  listObjectsForBucket: request('listObjectsForBucket', 'reads'),
  searchInBucket: request('searchInBucket', 'reads'),
  previewObject: request('previewObject', 'reads'),
  generatePresignedUrl: request('generatePresignedUrl', 'reads'),
  createFolder: request('createFolder', 'changes'),
  copyObject: request('copyObject', 'changes'),
  renameObject: request('renameObject', 'changes'),
  deleteObjects: request('deleteObjects', 'changes'),
  deleteFolder: request('deleteFolder', 'changes'),
};

export interface CopyProgress {
  sourceKey: string;
  destinationKey: string;
  progressPercent: number;
  copiedParts: number;
  totalParts: number;
}

export interface CopyOutcome {
  sourceKey: string;
  destinationKey: string;
  bucketName: string;
  success: boolean;
  checksumCRC32?: string;
  error?: string;
}

export const copyEvents = {
  /** Comes for copies in parts only. */
  onCopyProgress: event<CopyProgress>('copy-progress'),
  onCopyComplete: event<CopyOutcome>('copy-complete'),
};
