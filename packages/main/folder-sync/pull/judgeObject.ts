import type { SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import { withProof } from '../../s3/copying/contentChecks.ts';
import { isSameETag } from '../../s3/eTags.ts';
import { findObject } from '../../s3/findObject.ts';
import { hashFileMD5 } from '../plan/hashFileMD5.ts';
import { hashEntryOf, looksUnchanged } from '../scan/hashEntries.ts';
import type { Arrivals } from '../steps/arrivals.ts';
import { compareBytes } from '../steps/compareBytes.ts';
import { inConflict } from '../steps/inConflict.ts';
import type { LocalPlace } from '../steps/localPlaces.ts';
import { hasDoubtfulNotes, isStillSynced, remoteBytesProvablyMatch } from '../steps/objectIdentity.ts';
import { isOwnWrite } from '../steps/ownWrite.ts';
import type { PullScope } from '../steps/pullScope.ts';
import type { ReplacedFile, WantedObject } from '../steps/receiveFile.ts';
import type { HashCacheEntry } from '../store/hashCacheEntry.ts';
import type { RemoteObject } from './listSelected.ts';

/**
 * What a pull does about an object. `in-step`: nothing, and `entry` is known of the file now. `left`: nothing, as what differs is
 * for the next push. `respelled`: the same, as the drive has a file whose name differs in case only.
 */
export type Verdict =
  | { kind: 'in-step'; entry: HashCacheEntry }
  | { kind: 'left' | 'respelled' }
  | { kind: 'download'; path: string; wanted: WantedObject; replaced: ReplacedFile | undefined }
  | { kind: 'conflict'; conflict: SyncConflict }
  | Extract<LocalPlace, { kind: 'refused' }>;

/** An object, and what is known of its file. */
export interface PulledObject {
  object: RemoteObject;
  relPath: string;
  cached: HashCacheEntry | undefined;
  /** The file's conflict that awaits the user already. */
  conflict: SyncConflict | undefined;
}

type ReadFile = Pick<HashCacheEntry, 'size' | 'mtimeMs' | 'ctimeMs' | 'md5'>;

/** Decides about an object that is not a folder's marker. It never lets go of what was written here and is in no bucket. */
export async function judgeObject(
  scope: PullScope,
  pulled: PulledObject,
  arrivals: Arrivals,
  signal: AbortSignal,
): Promise<Verdict> {
  const { object, relPath, cached } = pulled;
  const { client, profile, places } = scope;
  const mirrorsDeletions = profile.deleteRemoteOnLocalDelete === true;
  const place = await places.find(relPath);
  if (place.kind === 'refused') return place;
  if (place.kind === 'taken' && place.isRespelled) return { kind: 'respelled' };
  const isDeletedHere = place.kind === 'free' && cached !== undefined && mirrorsDeletions;
  if (isAsSynced(object, cached) && (place.kind !== 'free' || isDeletedHere)) return { kind: 'left' };
  if (place.kind === 'folder' || place.kind === 'taken') return unreadable(scope, pulled);
  const { eTag } = object;
  if (place.kind === 'free' && !isDeletedHere && eTag)
    return { kind: 'download', path: place.path, wanted: { ...object, eTag }, replaced: undefined };

  const look = (more = {}) => findObject(client, profile.bucketName, object.key, more);
  const found = await withProof(await look(), look);
  // The object is gone by now: the next pull finds out.
  if (!found) return { kind: 'left' };
  const { ETag, ContentLength: size = object.size, LastModified: lastModified } = found;
  if (!ETag) throw new Error('S3 did not return an ETag');
  if (cached && isDeletedHere)
    return isStillSynced(found, cached) ? { kind: 'left' } : inConflict(scope, { relPath, md5: '' }, found);
  const wanted: WantedObject = { key: object.key, eTag: ETag, size, lastModified };
  const { path } = place;
  if (place.kind === 'free') return { kind: 'download', path, wanted, replaced: undefined };

  const { stats } = place;
  let file: ReadFile;
  try {
    file = cached && looksUnchanged(stats, cached) ? cached : await hashFileMD5(path, signal);
  } catch (error) {
    signal.throwIfAborted();
    // Editors save by renaming: the next pull finds it.
    if (hasCode(error, 'ENOENT')) return { kind: 'left' };
    const reason = (error as NodeJS.ErrnoException).code ?? 'read error';
    console.warn(`[folderSyncEngine] Pull: could not read local file (${reason}): ${relPath}`);
    return unreadable(scope, pulled);
  }
  const { md5 } = file;
  if (!hasDoubtfulNotes(found, cached) && remoteBytesProvablyMatch(found, md5, file.size))
    return { kind: 'in-step', entry: hashEntryOf(file, ETag) };
  if ((cached && isStillSynced(found, cached)) || isOwnWrite(scope, relPath, found, file))
    return { kind: 'left' };
  if (cached?.md5 === md5) return { kind: 'download', path, wanted, replaced: { md5, stats } };
  const { conflict: known } = pulled;
  const { conflict } = inConflict(scope, { relPath, md5 }, found);
  const asKnown = (remoteMd5: string | null): Verdict => ({
    kind: 'conflict',
    conflict: { ...conflict, remoteMd5: remoteMd5 ?? conflict.remoteMd5 },
  });
  // A push compares no bytes, and so leaves open what it cannot tell.
  if (known?.localMd5 === md5 && known.remoteMd5 !== null && isSameETag(known.remoteEtag, ETag))
    return asKnown(known.remoteMd5);
  const remoteMd5 = await compareBytes(
    scope,
    found,
    wanted,
    { absolutePath: path, ...file },
    arrivals,
    signal,
  );
  return remoteMd5 === md5 ? { kind: 'in-step', entry: hashEntryOf(file, ETag) } : asKnown(remoteMd5);
}

/** Whether an object is the one with which its file was in step last. */
function isAsSynced({ eTag }: RemoteObject, cached: HashCacheEntry | undefined): boolean {
  return cached?.eTag !== undefined && isSameETag(cached.eTag, eTag);
}

/** Something is at the place that cannot be read as a file: the user has to look at it. */
function unreadable({ profile }: PullScope, { object, relPath, cached }: PulledObject): Verdict {
  const conflict: SyncConflict = {
    profileId: profile.id,
    relPath,
    // An empty text would say that the file was deleted.
    localMd5: cached?.md5 ?? 'unknown',
    remoteMd5: null,
    remoteDeviceId: null,
    remoteLastModified: object.lastModified?.getTime() ?? null,
    remoteEtag: object.eTag ?? null,
    detectedAt: Date.now(),
    kind: 'multi-device',
  };
  return { kind: 'conflict', conflict };
}
