import { isDeepStrictEqual } from 'node:util';
import { GetObjectTaggingCommand } from '@aws-sdk/client-s3';
import type { CrossProfileSyncRelationship } from '@corvane/bridge/cross-profile/syncRelationship.ts';
import { hasCode, isDefiniteRefusal, isNotImplemented } from '../../awsErrors.ts';
import { isSameETag } from '../../eTags.ts';
import {
  checksumAlgorithms,
  findObject,
  type ListedObject,
  type ObjectHead,
  readUserMetadata,
  wholeChecksum,
  withS3CopyRetry,
} from '../../objects/index.ts';
import { isMarkedCopy, withoutMark } from '../transferMark.ts';
import type { Side } from '../transferRun.ts';

export interface Sides {
  source: Side;
  destination: Side;
}

/** An object of each side, under the same key. */
export interface SharedObject {
  source: ListedObject;
  destination: ListedObject;
}

/** Whether the destination need not be written, as it has the same as the source. */
export async function isAlike(
  sides: Sides,
  shared: SharedObject,
  {
    comparisonMode,
    transferOptions,
  }: Pick<CrossProfileSyncRelationship, 'comparisonMode' | 'transferOptions'>,
): Promise<boolean> {
  const { source, destination } = shared;
  if (comparisonMode !== 'verified') {
    if (source.size !== destination.size) return false;
    return (
      hasSameETag(shared) ||
      (await isCopyOf(sides.destination, destination, source)) ||
      (await isCopyOf(sides.source, source, destination))
    );
  }
  const [from, to] = await Promise.all([
    look(sides.source, source.key, { ChecksumMode: 'ENABLED' }),
    look(sides.destination, destination.key, { ChecksumMode: 'ENABLED' }),
  ]);
  // It has just been deleted: there is nothing to copy any more.
  if (!from) return true;
  if (!to || from.ContentLength !== to.ContentLength) return false;
  return (
    hasSameContent(from, to, shared) &&
    (transferOptions.preserveMetadata === false || isDeepStrictEqual(describe(from), describe(to))) &&
    (transferOptions.preserveTags === false || (await hasSameTags(sides, source.key)))
  );
}

function hasSameETag({ source, destination }: SharedObject): boolean {
  return Boolean(source.eTag) && isSameETag(source.eTag, destination.eTag);
}

/**
 * ETags depend on how an object was cut and encrypted. What an earlier run has copied says of which original: also one that went
 * the other way.
 */
async function isCopyOf(side: Side, { key }: ListedObject, original: ListedObject): Promise<boolean> {
  try {
    return isMarkedCopy(await look(side, key), { ETag: original.eTag, ContentLength: original.size });
  } catch (error) {
    // Who may not look there can still copy it again.
    if (isDefiniteRefusal(error)) return false;
    throw error;
  }
}

/** Nothing when there is no object. Its key is given without the side's prefix. */
export function look(
  { client, location }: Side,
  key: string,
  more?: Parameters<typeof findObject>[3],
): Promise<ObjectHead | undefined> {
  const { bucket, prefix = '' } = location;
  return withS3CopyRetry(() => findObject(client, bucket, prefix + key, more));
}

function hasSameContent(from: ObjectHead, to: ObjectHead, shared: SharedObject): boolean {
  const algorithm = checksumAlgorithms.find((each) => wholeChecksum(from, each) && wholeChecksum(to, each));
  if (algorithm) return wholeChecksum(from, algorithm) === wholeChecksum(to, algorithm);
  return hasSameETag(shared) || isMarkedCopy(to, from) || isMarkedCopy(from, to);
}

function describe(object: ObjectHead) {
  const { CacheControl, ContentDisposition, ContentEncoding, ContentLanguage, ContentType, Expires } = object;
  const headers = {
    CacheControl,
    ContentDisposition,
    ContentEncoding,
    ContentLanguage,
    ContentType,
    Expires,
  };
  const metadata = Object.entries(readUserMetadata(withoutMark(object.Metadata)));
  // Ceph writes "by-whom" for "by_whom".
  return {
    ...headers,
    metadata: Object.fromEntries(metadata.map(([name, text]) => [name.replaceAll('_', '-'), text])),
  };
}

async function hasSameTags({ source, destination }: Sides, key: string): Promise<boolean> {
  const [from, to] = await Promise.all([readTags(source, key), readTags(destination, key)]);
  return !from || !to || isDeepStrictEqual(from, to);
}

/** Nothing where the server knows no tags: there are none to copy then, and no place for them. */
async function readTags(
  { client, location }: Side,
  key: string,
): Promise<Record<string, string | undefined> | undefined> {
  const { bucket, prefix = '' } = location;
  const command = new GetObjectTaggingCommand({ Bucket: bucket, Key: prefix + key });
  try {
    const { TagSet = [] } = await withS3CopyRetry(() => client.send(command));
    return Object.fromEntries(TagSet.map(({ Key, Value }) => [Key, Value]));
  } catch (error) {
    if (isNotImplemented(error)) return undefined;
    if (hasCode(error, 'NoSuchTagSet')) return {};
    throw error;
  }
}
