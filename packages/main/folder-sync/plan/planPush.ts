import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { inLanes } from '../../async/inLanes.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import { hashEntryOf } from '../scan/hashEntries.ts';
import type { ChangedFile, FolderScan, MissingPath } from '../scan/scanFolder.ts';
import type { HashCacheEntry } from '../store/hashCaches.ts';
import { hashFileMD5 } from './hashFileMD5.ts';
import { planRenames } from './planRenames.ts';

export interface PlannedUpload extends ChangedFile {
  /** Of the content as it was read now. */
  md5: string;
  /** It had changed just before: `hashEntryOf` notes that, and the next run reads it again. */
  isFresh?: true;
  /** The place of its object, which could not be moved and goes once the file is sent. */
  movedFrom?: MissingPath;
}

/** A file that has only moved. */
export interface PlannedRename {
  from: MissingPath;
  to: PlannedUpload;
}

export interface LockedFile {
  relPath: string;
  reason: string;
  /** Of a new file: it may be one that has moved. */
  newSize?: number;
}

/** What a run is to do at the bucket, and what it has learned without that. */
export interface PushPlan {
  /** By their paths. */
  uploads: PlannedUpload[];
  renames: PlannedRename[];
  /** Paths of empty folders, with a slash at their ends. */
  markers: string[];
  /** Empty unless the profile mirrors deletions. */
  deletions: MissingPath[];
  cacheSize: number;
  /** Files whose time alone has changed. */
  refreshed: (readonly [string, HashCacheEntry])[];
  /** Paths that are gone while deletions are not mirrored: they are forgotten when the run has ended well. */
  forgotten: string[];
  /** Files that could not be read, with the reason. */
  locked: LockedFile[];
}

/** In bytes: S3 takes no larger object. */
const largestObject = 5 * 1024 ** 4;
/** How many files are read side by side. */
const readers = 8;

/** Reads what may have changed and makes a plan of the scan. */
export async function planPush(
  scan: FolderScan,
  { profile, signal }: { profile: Pick<FolderSyncProfile, 'deleteRemoteOnLocalDelete'>; signal: AbortSignal },
): Promise<PushPlan> {
  const uploads: PlannedUpload[] = [];
  const refreshed: PushPlan['refreshed'] = [];
  const locked = scan.misnamed.map(
    (relPath): LockedFile => ({ relPath, reason: 'its name is not written in UTF-8' }),
  );
  await inLanes(readers, scan.changed, async (file) => {
    const { relPath, absolutePath, size, cached } = file;
    if (size > largestObject) {
      locked.push({ relPath, reason: 'it is larger than 5 TiB' });
      return;
    }
    try {
      const content = await hashFileMD5(absolutePath, signal);
      if (content.md5 === cached?.md5) refreshed.push([relPath, hashEntryOf(content, cached.eTag)]);
      else uploads.push({ ...file, ...content });
    } catch (error) {
      signal.throwIfAborted();
      // It has vanished since the scan, perhaps for a moment: the next run finds out.
      if (hasCode(error, 'ENOENT', 'ENOTDIR')) return;
      const reason = (error as NodeJS.ErrnoException).code ?? 'read error';
      locked.push({ relPath, reason, ...(!cached && { newSize: size }) });
    }
  });
  signal.throwIfAborted();
  uploads.sort((a, b) => (a.relPath < b.relPath ? -1 : 1));
  const common = { markers: scan.newEmptyFolders, cacheSize: scan.cacheSize, refreshed, locked };
  if (profile.deleteRemoteOnLocalDelete) {
    return { ...common, ...planRenames(uploads, scan.missing), forgotten: [] };
  }
  // The object of a file that was only respelled is still to go when deletions are mirrored one day.
  const forgotten = scan.missing.filter(({ isRespelled }) => !isRespelled).map(({ relPath }) => relPath);
  return { ...common, uploads, renames: [], deletions: [], forgotten };
}
