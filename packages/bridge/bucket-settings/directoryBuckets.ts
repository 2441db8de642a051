import { orEmpty, packed, reply, request } from '../declare.ts';
import type { Answer, CodedFailure } from '../failure.ts';

/** Where a directory bucket can be reached. */
export interface DirectoryBucketEndpoints {
  /** The Availability Zone that the bucket's name ends with. */
  zoneId: string;
  /** For making, listing and deleting buckets. */
  regionalEndpoint: string;
  /** For the bucket's objects. */
  zonalEndpoint: string;
  addressingStyle: 'virtual-hosted';
  sessionAuth: 'sdk-managed';
}

/** Whether a session with a bucket could be opened when that was last tried. */
export interface DirectoryBucketSession {
  bucket: string;
  region: string;
  /** Empty when the name tells none. */
  zoneId: string;
  state: 'ready' | 'error';
  /** ISO text in UTC, as all times here. */
  checkedAt: string;
  /** When a session that is ready is renewed. */
  refreshDueAt?: string;
  requestId?: string | undefined;
  error?: string;
}

/** One of the account's buckets for objects that are kept in a single zone, and read and written fast. */
export interface DirectoryBucket extends Partial<DirectoryBucketEndpoints> {
  name?: string | undefined;
  creationDate?: string | undefined;
  bucketRegion?: string | undefined;
  bucketArn?: string | undefined;
  session?: DirectoryBucketSession | undefined;
}

export interface DirectoryObject {
  key: string;
  size: number;
  lastModified?: string | undefined;
  storageClass?: string | undefined;
}

/** The first 64 KiB of an object. */
export interface DirectoryObjectPreview {
  key: string;
  content: string;
  /** What is no text comes as hexadecimal digits, 16 bytes a line. */
  encoding: 'utf8' | 'hex';
  size: number;
  bytesRead: number;
  truncated: boolean;
  contentType?: string | undefined;
  lastModified?: string | undefined;
  eTag?: string | undefined;
}

interface SessionFacts {
  managedBySdk: true;
  credentialsExposed: false;
  session: DirectoryBucketSession;
}

/** S3 Express One Zone. A Region that is left out is the session's. */
export const directoryBucketRequests = {
  /** One page of those in a Region, which begins behind the token. */
  listDirectoryBuckets: packed(
    'directoryBuckets:list',
    'reads',
    orEmpty<{ region?: string | undefined; continuationToken?: string | undefined }>,
    reply<Answer<{ region: string; buckets: DirectoryBucket[]; continuationToken?: string | undefined }>>(),
  ),
  createDirectoryBucket: request<
    { name: string; zoneId: string; region: string; confirm: boolean },
    Answer<{ name: string; bucketArn?: string | undefined; location?: string | undefined }>
  >('directoryBuckets:create', 'changes'),
  /** Deletes an empty one, once its name was typed. */
  deleteDirectoryBucket: request<{ name: string; region?: string | undefined; confirmation: string }, Answer>(
    'directoryBuckets:delete',
    'changes',
  ),
  getDirectoryBucketEndpoints: request<
    { name: string; region?: string | undefined },
    Answer<DirectoryBucketEndpoints>
  >('directoryBuckets:endpoints', 'reads'),
  /** Tries whether the bucket lets this sign-in read. */
  probeDirectoryBucketSession: request<
    { name: string; region?: string | undefined },
    ({ success: true } & SessionFacts & DirectoryBucketEndpoints) | (CodedFailure & Partial<SessionFacts>)
  >('directoryBuckets:probeSession', 'reads'),
  /** One page of a folder. */
  listDirectoryBucketObjects: request<
    { name: string; region: string; prefix?: string | undefined; continuationToken?: string | undefined },
    Answer<{
      prefixes: string[];
      objects: DirectoryObject[];
      isTruncated: boolean;
      continuationToken?: string | undefined;
    }>
  >('directoryBuckets:listObjects', 'reads'),
  readDirectoryBucketObject: request<
    { name: string; region: string; key: string },
    Answer<DirectoryObjectPreview>
  >('directoryBuckets:readObject', 'reads'),
};
