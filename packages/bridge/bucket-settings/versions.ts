import { request } from '../declare.ts';
import type { Answer } from '../failure.ts';
import type { ObjectAddress } from '../objects/browsing.ts';

/** A deletion, as the history of a key has it. What S3 does not tell is missing. */
export interface DeleteMarker {
  key?: string | undefined;
  versionId?: string | undefined;
  isLatest?: boolean | undefined;
  /** ISO text in UTC. */
  lastModified?: string | undefined;
  /** The name of the owner. */
  owner?: string | undefined;
}

export interface ObjectVersion extends DeleteMarker {
  /** In bytes. */
  size?: number | undefined;
  storageClass?: string | undefined;
  /** With its quotes. */
  eTag?: string | undefined;
}

export interface VersionPage {
  versions: ObjectVersion[];
  deleteMarkers: DeleteMarker[];
  nextKeyMarker?: string | undefined;
  nextVersionIdMarker?: string | undefined;
  isTruncated?: boolean | undefined;
}

export interface VersionAddress extends ObjectAddress {
  /** "null" for an object from before the bucket kept versions. */
  versionId: string;
}

/** Whether a bucket keeps versions. Once it has, it can only stop to make new ones. */
export type Versioning = 'Enabled' | 'Suspended';

export interface VersioningStatus {
  /** "Disabled" for a bucket that never kept versions. */
  status: Versioning | 'Disabled';
  mfaDelete: 'Enabled' | 'Disabled';
}

export const versionRequests = {
  getBucketVersioning: request<{ bucketName: string }, Answer<VersioningStatus>>(
    'getBucketVersioning',
    'reads',
  ),
  putBucketVersioning: request<{ bucketName: string; status: Versioning }, Answer>(
    'putBucketVersioning',
    'changes',
  ),
  /** One page, which begins behind the markers. */
  listObjectVersions: request<
    {
      bucketName: string;
      prefix?: string | undefined;
      keyMarker?: string | undefined;
      versionIdMarker?: string | undefined;
      maxKeys?: number | undefined;
    },
    Answer<VersionPage>
  >('listObjectVersions', 'reads'),
  /**
   * Makes a copy of a version the newest one. `warning` tells what the copy lacks. While versioning is suspended, that can
   * destroy what is there now, which is refused unless the user knows it.
   */
  restoreObjectVersion: request<
    VersionAddress & { mayReplaceNull?: boolean | undefined },
    Answer<{ warning?: string | undefined }>
  >('restoreObjectVersion', 'changes'),
  /**
   * For good. The ETag is the one that was listed, `null` for a delete marker: where the version "null" is another object by
   * now, nothing is deleted.
   */
  deleteObjectVersion: request<VersionAddress & { eTag?: string | null | undefined }, Answer>(
    'deleteObjectVersion',
    'changes',
  ),
};
