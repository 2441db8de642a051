/*
 * Translates between S3's view of an object's metadata and the window's, in both directions.
 * `toObjectMetadata` turns the answer to a head request into plain texts and numbers, with dates
 * in ISO form. `readMetadataChange` checks a change from the window and turns it into the
 * description used for rewriting the object. Neither sends anything.
 */
import type { MetadataChange, ObjectMetadata } from '@corvane/bridge/bucket-settings/objectMetadata.ts';
import { requireInput } from '../../requests/inputs.ts';
import { isRecord } from '../../requests/isRecord.ts';
import type { ContentDescription } from '../../s3/copying/copyTask.ts';
import { readUserMetadata } from '../../s3/copying/userMetadata.ts';
import type { ObjectHead } from '../../s3/findObject.ts';
import { contentHeadersOf, rewrittenHeaders } from '../contentHeaders.ts';

/** What S3 tells of an object, as the window knows it. */
export function toObjectMetadata(found: ObjectHead): ObjectMetadata {
  return {
    ...contentHeadersOf(found),
    expires: found.Expires?.toISOString() ?? found.ExpiresString,
    storageClass: found.StorageClass,
    serverSideEncryption: found.ServerSideEncryption,
    sseKmsKeyId: found.SSEKMSKeyId,
    eTag: found.ETag,
    lastModified: found.LastModified?.toISOString(),
    contentLength: found.ContentLength,
    versionId: found.VersionId,
    userMetadata: readUserMetadata(found.Metadata),
    objectLockMode: found.ObjectLockMode,
    objectLockRetainUntilDate: found.ObjectLockRetainUntilDate?.toISOString(),
    objectLockLegalHoldStatus: found.ObjectLockLegalHoldStatus,
    ...checksumOf(found),
    replicationStatus: found.ReplicationStatus,
  };
}

/**
 * An object may carry several checksums, and the window shows one. The first in this order wins:
 * with SHA256 and CRC32 both present, SHA256 is told.
 */
function checksumOf(found: ObjectHead): Pick<ObjectMetadata, 'checksumAlgorithm' | 'checksumValue'> {
  for (const checksumAlgorithm of ['SHA256', 'SHA1', 'CRC32C', 'CRC32'] as const) {
    const checksumValue = found[`Checksum${checksumAlgorithm}`];
    if (checksumValue) return { checksumAlgorithm, checksumValue };
  }
  // Spread into the metadata, this adds no fields.
  return {};
}

const isText = (value: unknown) => typeof value === 'string';

/** Looks at a change from the window. Whether its names and values will do, S3 says. */
export function readMetadataChange(change: MetadataChange): ContentDescription {
  // Something other than a record is read as an empty change, so that taking it apart does not
  // throw. `isFine` then refuses it.
  const { userMetadata, ...others }: MetadataChange = isRecord(change) ? change : {};
  const headers = rewrittenHeaders(others);
  // A header that is null or undefined passes, a number does not. The record check on the user
  // metadata is what stops a list: the values of `['a']` are texts. There null is refused too.
  const isFine =
    isRecord(change) &&
    Object.values(headers).every((value) => isText(value ?? '')) &&
    isRecord(userMetadata ?? {}) &&
    Object.values(userMetadata ?? {}).every(isText);
  requireInput(isFine, 'The new metadata must be texts.', 'ValidationError');
  // Missing user metadata stays undefined, which is no change. An empty record is passed on and
  // clears the old entries.
  return { ...headers, Metadata: userMetadata && withSmallNames(userMetadata) };
}

/** As S3 tells them. */
function withSmallNames(userMetadata: Record<string, string>): Record<string, string> {
  // Where two names differ just in case, such as `By` and `by`, the later one wins.
  return Object.fromEntries(Object.entries(userMetadata).map(([name, value]) => [name.toLowerCase(), value]));
}
