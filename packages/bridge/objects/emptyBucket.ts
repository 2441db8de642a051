import { event, request } from '../declare.ts';
import type { Answer, CodedFailure } from '../failure.ts';
import type { DeleteError } from './browsing.ts';

/** Something in a bucket that the server refused to delete. */
export interface EmptyingRefusal extends DeleteError {
  versionId?: string | undefined;
}

/** How much of a bucket's content is gone. */
export interface EmptyingCounts {
  /** Objects, versions and delete markers. */
  deleted: number;
  /** Uploads that were begun and never finished. */
  abortedUploads: number;
}

export type Emptying =
  | {
      success: true;
      deleted: number;
      abortedUploads?: number | undefined;
      failedUploads?: number | undefined;
      /** Why nobody looked for unfinished uploads. */
      uploadsNote?: string | undefined;
    }
  /** Something remains. */
  | (CodedFailure &
      Partial<EmptyingCounts> & {
        failed?: number | undefined;
        failedUploads?: number | undefined;
        errors?: EmptyingRefusal[] | undefined;
      });

export const emptyBucketRequests = {
  /** Deletes all that is in a bucket, with its earlier versions. */
  emptyBucket: request<{ bucketName: string; abortMultipartUploads?: boolean }, Emptying>(
    'emptyBucket',
    'changes',
  ),
  /** Deletes only an empty bucket, unless `forceEmpty` says that its content is to go too. */
  deleteBucket: request<{ bucketName: string; forceEmpty?: boolean }, Answer>('deleteBucket', 'changes'),
};

export const emptyBucketEvents = {
  /** What is really gone, after each batch. */
  onEmptyBucketProgress: event<EmptyingCounts & { bucketName: string }>('emptyBucket:progress'),
};
