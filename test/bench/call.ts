import type { Bucket, StoredObject } from './bucket.ts';
import type { Content } from './content.ts';
import { noSuchKey } from './objects.ts';
import { S3Error } from './s3Error.ts';

/** A request whose signature is right. */
export interface Call {
  buckets: Map<string, Bucket>;
  region: string;
  bucketName: string;
  key: string;
  query: Record<string, string>;
  headers: Record<string, string>;
  body: Content;
}

export interface Answer {
  status?: number;
  headers?: Record<string, string>;
  /** A text is XML. */
  body?: string | Content;
}

/** What the server can do, by the names in the AWS documentation. */
export type Operations = Record<string, (call: Call) => Answer>;

export function bucketOf({ buckets, bucketName }: Call): Bucket {
  const bucket = buckets.get(bucketName);
  if (!bucket) throw new S3Error(404, 'NoSuchBucket', 'The specified bucket does not exist');
  return bucket;
}

/** The bucket, if the call may change its key. */
export function bucketToChange(call: Call): Bucket {
  const bucket = bucketOf(call);
  if (Buffer.byteLength(call.key) > 1024) throw new S3Error(400, 'KeyTooLongError', 'Your key is too long');
  if (bucket.isFixed(call.key)) throw new S3Error(403, 'AccessDenied', 'This folder cannot be changed.');
  return bucket;
}

export function objectOf(call: Call): StoredObject {
  const object = bucketOf(call).get(call.key);
  const { versionId } = call.query;
  const isThere = object?.history?.some(
    (entry) => entry.versionId === versionId && entry.element === 'Version',
  );
  if (!isThere) refuseOtherVersion(versionId);
  if (!object) throw noSuchKey();
  return object;
}

/** Refuses any version but the one that each object has. */
export function refuseOtherVersion(versionId = 'null'): void {
  if (versionId !== 'null')
    throw new S3Error(404, 'NoSuchVersion', 'The specified version does not exist.', {
      VersionId: versionId,
    });
}
