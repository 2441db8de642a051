import { ask, event, request } from '../declare.ts';
import type { ShareRecord } from '../delivery/shares.ts';
import type { Answer, CodedFailure, Done } from '../failure.ts';

/** An object or a folder of a bucket, as a listing has it. */
export interface ListedObject {
  /** The object's whole key; for a folder its prefix, which ends in "/". */
  key: string;
  isFolder: boolean;
  /** In bytes; 0 for folders. */
  size: number;
  /** A date from S3, milliseconds since 1970 from the local index; folders have none. */
  lastModified?: Date | number | null | undefined;
  storageClass?: string | null | undefined;
}

export interface ListObjectsRequest {
  bucketName: string;
  /** The folder's prefix; the bucket's root unless given. */
  prefix?: string | undefined;
  continuationToken?: string | undefined;
  maxKeys?: number | undefined;
  /** Lists the objects in all folders, too, in place of the folders. */
  withFolderContents?: boolean | undefined;
  /** The window goes on showing another bucket: the session stays in its Region. */
  keepsRegion?: boolean | undefined;
}

export type ObjectListing =
  | {
      success: true;
      objects: ListedObject[];
      nextContinuationToken?: string | undefined;
      isTruncated: boolean;
      /** The bucket's. */
      region?: string | undefined;
    }
  | (CodedFailure & {
      objects: ListedObject[];
      /** What S3 itself has said of a denial, such as which policy is behind it. */
      denial?: string | undefined;
    });

export interface KeySearchHit {
  key: string;
  size: number;
  /** ISO text; empty when S3 gives none. */
  lastModified: string;
  isFolder: boolean;
}

export type BucketKeySearch =
  | {
      success: true;
      results: KeySearchHit[];
      /** The bucket has more objects than one search reads. */
      truncated: boolean;
      listRequests: number;
      scannedObjects: number;
      maxListRequests: number;
    }
  | { success: false; error: string; results: KeySearchHit[] };

export interface ObjectAddress {
  bucketName: string;
  key: string;
}

/** An object as it is now, unless a version is named. */
export interface VersionedAddress extends ObjectAddress {
  versionId?: string | undefined;
}

export interface PreviewMetadata {
  size: number;
  mime?: string | undefined;
  /** ISO text. */
  lastModified?: string | undefined;
  /** With its quotes. */
  etag?: string | undefined;
  charset?: string | undefined;
  /** The object's content cannot be read before it is restored. */
  isArchived?: boolean | undefined;
}

export type ObjectPreview =
  | {
      success: true;
      metadata: PreviewMetadata;
      /** The whole content as a data URL, for small objects that the window can show. */
      previewData?: string | undefined;
      /** The whole content, when it was asked for as a Blob. */
      previewBlob?: Blob | undefined;
    }
  | CodedFailure;

export interface PresignedUrlRequest extends ObjectAddress {
  expiresInSeconds: number;
  label?: string | undefined;
}

export type PresignedUrlReply =
  { success: true; url: string; share?: ShareRecord | undefined } | (CodedFailure & { url?: undefined });

export interface CopyRequest {
  bucketName: string;
  sourceKey: string;
  destinationKey: string;
}

export type CopyResult =
  | {
      success: true;
      checksumCRC32?: string | undefined;
      /** What the copy lacks. */
      warning?: string | undefined;
    }
  | CodedFailure;

export type RenameResult =
  | {
      success: true;
      newKey: string;
      /** What else is worth knowing. */
      warning?: string | undefined;
      /** The object can still be seen under its old key. */
      isOriginalKept?: true | undefined;
    }
  | CodedFailure;

export interface DeleteError {
  /** None when a whole request failed. */
  key?: string | undefined;
  code?: string | undefined;
  message?: string | undefined;
}

/** Some of the objects were refused, or the request failed as a whole. */
export interface DeleteObjectsFailure {
  success: false;
  deleted?: number;
  errors?: DeleteError[];
  versioningWarning?: string;
  /** Of a request that failed as a whole. */
  error?: string | undefined;
  code?: string | undefined;
}

export type DeleteObjectsResult =
  { success: true; deleted: number; versioningWarning?: string } | DeleteObjectsFailure;

export type DeleteFolderResult =
  | { success: true; deletedCount: number }
  | (CodedFailure & { deletedCount?: number; errors?: DeleteError[] });

export interface FileCount {
  count: number;
  /** False when there are more. */
  isComplete: boolean;
}

/** The objects and folders of a bucket. */
export const browsingRequests = {
  listObjectsForBucket: request<ListObjectsRequest, ObjectListing>('listObjectsForBucket', 'reads'),
  /** A search ends the one before. */
  searchInBucket: request<{ bucketName: string; pattern: string; maxResults?: number }, BucketKeySearch>(
    'searchInBucket',
    'reads',
  ),
  endSearchInBucket: ask<Done>('endSearchInBucket', 'reads'),
  /** With `asBlob`, the content crosses without holding up the window, however large it is. */
  previewObject: request<ObjectAddress & { asBlob?: boolean }, ObjectPreview>('previewObject', 'reads'),
  generatePresignedUrl: request<PresignedUrlRequest, PresignedUrlReply>('generatePresignedUrl', 'reads'),
  createFolder: request<{ bucketName: string; folderKey: string }, { success: true } | CodedFailure>(
    'createFolder',
    'changes',
  ),
  copyObject: request<CopyRequest, CopyResult>('copyObject', 'changes'),
  renameObject: request<CopyRequest, RenameResult>('renameObject', 'changes'),
  deleteObjects: request<{ bucketName: string; keys: string[] }, DeleteObjectsResult>(
    'deleteObjects',
    'changes',
  ),
  /** Counts the files in folders, in all that is below them; with an empty prefix all of the bucket. */
  countFiles: request<{ bucketName: string; prefixes: readonly string[] }, Answer<FileCount>>(
    'countFiles',
    'reads',
  ),
  /** Why files and folders cannot be deleted at the moment: some of their objects are on their way elsewhere. */
  findUnfinishedWork: request<
    { bucketName: string; keys: readonly string[]; prefixes: readonly string[] },
    Answer<{ reason?: string | undefined }>
  >('findUnfinishedWork', 'reads'),
  deleteFolder: request<{ bucketName: string; folderPrefix: string }, DeleteFolderResult>(
    'deleteFolder',
    'changes',
  ),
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
  checksumCRC32?: string | undefined;
  error?: string | undefined;
}

export const copyEvents = {
  /** Comes for copies in parts only. */
  onCopyProgress: event<CopyProgress>('copy-progress'),
  onCopyComplete: event<CopyOutcome>('copy-complete'),
};
