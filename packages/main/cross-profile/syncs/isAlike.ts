import { isDeepStrictEqual } from 'node:util';
import type { CrossProfileSyncRelationship } from '@corvane/bridge/cross-profile/syncRelationship.ts';
import { isDefiniteRefusal, isNotImplemented } from '../../errors/awsErrors.ts';
import { verifyCopy } from '../../objects/index.ts';
import { withS3CopyRetry } from '../../s3/copying/copyRetry.ts';
import { contentOf } from '../../s3/copying/copyTask.ts';
import { askForTags } from '../../s3/copying/readTags.ts';
import { readUserMetadata } from '../../s3/copying/userMetadata.ts';
import { isSameETag } from '../../s3/eTags.ts';
import { findObject, type ObjectHead } from '../../s3/findObject.ts';
import { lookAt } from '../object/lookAt.ts';
import { isMarkedCopy, withoutMark } from '../transferMark.ts';
import type { Side } from '../transferRun.ts';
import type { KnownCopies } from './knownCopies.ts';
import type { SharedObject, Sides } from './sides.ts';

/** Whether the destination need not be written, as it has the same as the source. */
export async function isAlike(
  sides: Sides,
  shared: SharedObject,
  {
    comparisonMode,
    transferOptions,
  }: Pick<CrossProfileSyncRelationship, 'comparisonMode' | 'transferOptions'>,
  known: KnownCopies,
): Promise<boolean> {
  const { source, destination } = shared;
  if (comparisonMode !== 'verified') {
    if (source.size !== destination.size) return false;
    return (
      hasSameETag(shared) || isLeftAlike(shared) || (await known.has(shared, () => isCopy(sides, shared)))
    );
  }
  const [from, to] = await lookAtBoth(sides, shared);
  // The original has just been deleted: there is nothing to copy any more.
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

/** Which of the two sides are as a run has left them. */
function unchangedSides({ before, source, destination }: SharedObject): boolean[] {
  if (!before) return [];
  return [isSameETag(before.source, source.eTag), isSameETag(before.destination, destination.eTag)];
}

/** Whether neither side has changed since a run found them alike. */
function isLeftAlike(shared: SharedObject): boolean {
  const unchanged = unchangedSides(shared);
  return Boolean(shared.source.eTag) && unchanged.length > 0 && !unchanged.includes(false);
}

async function isCopy(sides: Sides, shared: SharedObject): Promise<boolean> {
  try {
    const [from, to] = await lookAtBoth(sides, shared);
    return from !== undefined && to !== undefined && hasSameContent(from, to, shared);
  } catch (error) {
    // Who may not look there can still copy it again.
    if (isDefiniteRefusal(error)) return false;
    throw error;
  }
}

/** What both sides tell of a key, with their checksums where there are any. */
export function lookAtBoth({ source, destination }: Sides, { source: { key } }: SharedObject) {
  return Promise.all([source, destination].map((side) => lookAt(side, keyIn(side, key))));
}

/** Nothing when there is no object. Its key is given without the side's prefix. */
export function look(side: Side, key: string): Promise<ObjectHead | undefined> {
  return withS3CopyRetry(() => findObject(side.client, side.location.bucket, keyIn(side, key)));
}

/** A key with the side's prefix. */
export function keyIn({ location: { prefix = '' } }: Side, key: string): string {
  return prefix + key;
}

/**
 * ETags depend on how an object was cut and encrypted. Where nothing else tells, what an earlier run has copied says of which
 * original, also one that went the other way: unless only one of the two has changed since.
 */
function hasSameContent(from: ObjectHead, to: ObjectHead, shared: SharedObject): boolean {
  const evidence = verifyCopy(from, to);
  if (evidence !== 'size') return evidence !== undefined;
  if (hasSameETag(shared)) return true;
  const isOneChanged = new Set(unchangedSides(shared)).size > 1;
  return !isOneChanged && (isMarkedCopy(to, from) || isMarkedCopy(from, to));
}

function describe(object: ObjectHead) {
  const { Metadata, ...content } = contentOf(object);
  const metadata = Object.entries(readUserMetadata(withoutMark(Metadata)));
  // Ceph writes "by-whom" for "by_whom".
  return {
    ...content,
    Expires: object.Expires,
    metadata: Object.fromEntries(metadata.map(([name, text]) => [name.replaceAll('_', '-'), text])),
  };
}

async function hasSameTags({ source, destination }: Sides, key: string): Promise<boolean> {
  const [from, to] = await Promise.all([readTags(source, key), readTags(destination, key)]);
  return !from || !to || isDeepStrictEqual(from, to);
}

/** Nothing where the server knows no tags: there are none to copy then, and no place for them. */
async function readTags(side: Side, key: string): Promise<Record<string, string | undefined> | undefined> {
  const address = { bucketName: side.location.bucket, key: keyIn(side, key) };
  try {
    const tags = await withS3CopyRetry(() => askForTags(side.client, address));
    return Object.fromEntries(tags.map(({ Key, Value }) => [Key, Value]));
  } catch (error) {
    if (isNotImplemented(error)) return undefined;
    throw error;
  }
}
