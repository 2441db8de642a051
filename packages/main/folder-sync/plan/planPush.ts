import { dirname } from 'node:path';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { inLanes } from '../../async/inLanes.ts';
import { isDiskFullAt, lacksItsEnd, piece } from '../../disk/cutOff.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import { hashEntryOf, isOlder } from '../scan/hashEntries.ts';
import type { ChangedFile, FolderScan, MissingPath } from '../scan/scanFolder.ts';
import type { HashCacheEntry } from '../store/hashCacheEntry.ts';
import { hashFileMD5 } from './hashFileMD5.ts';
import { planRenames } from './planRenames.ts';

export interface PlannedUpload extends ChangedFile {
  /** The MD5 of the content as it was read now. */
  md5: string;
  /** The file had changed just before: `hashEntryOf` notes that, and the next run reads it again. */
  isFresh?: true;
  /** The place of the file's object, which could not be moved and goes once the file is sent. */
  movedFrom?: MissingPath;
}

/** A file that has only moved. */
export interface PlannedRename {
  from: MissingPath;
  to: PlannedUpload;
}

interface LockedFile {
  relPath: string;
  reason: string;
  /** The size of a new file: it may be one that has moved. */
  newSize?: number;
}

/** What a run is to do at the bucket, and what it has learned without that. */
export interface PushPlan {
  /** The files to send, by their paths. */
  uploads: PlannedUpload[];
  renames: PlannedRename[];
  /** Paths of empty folders, with a slash at their ends. */
  markers: string[];
  /** Empty unless the profile mirrors deletions. */
  deletions: MissingPath[];
  cacheSize: number;
  /** Files whose time alone has changed. */
  refreshed: (readonly [string, HashCacheEntry])[];
  /**
   * Paths of which nothing is known any more, whatever becomes of the plan: files that are gone while deletions are not mirrored,
   * older ones than were synced, and those that a full disk may have cut off.
   */
  forgotten: string[];
  /** Files that could not be read, with the reason. */
  locked: LockedFile[];
}

/** In bytes: S3 takes no larger object. */
const largestObject = 5 * 1024 ** 4;
/** How many files are read side by side. */
const readers = 8;

/** Whether what is missing in a profile's folder now goes from the bucket, too. */
export function mirrorsDeletions({
  deleteRemoteOnLocalDelete,
  mirrorsFromNextLook,
}: Pick<FolderSyncProfile, 'deleteRemoteOnLocalDelete' | 'mirrorsFromNextLook'>): boolean {
  return deleteRemoteOnLocalDelete === true && !mirrorsFromNextLook;
}

interface PlanOptions {
  profile: Parameters<typeof mirrorsDeletions>[0];
  /** The paths of files that may have been sent without a note: they are not in step, even if they are as they were. */
  announced?: ReadonlySet<string>;
  signal: AbortSignal;
}

/** Reads what may have changed and makes a plan of the scan. */
export async function planPush(
  scan: FolderScan,
  { profile, announced = new Set(), signal }: PlanOptions,
): Promise<PushPlan> {
  const uploads: PlannedUpload[] = [];
  const forgotten: string[] = [];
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
      if (content.md5 === cached?.md5 && !announced.has(relPath)) {
        refreshed.push([relPath, hashEntryOf(content, cached.eTag)]);
      } else if (await mayBeCutOff({ ...file, ...content })) {
        locked.push({ relPath, reason: 'its end is missing, as after a save on a full disk: save it again' });
      } else if (
        cached &&
        content.md5 !== cached.md5 &&
        (await isDoubtful({ ...file, ...content }, cached))
      ) {
        forgotten.push(relPath);
        uploads.push({ ...file, ...content, cached: undefined });
      } else uploads.push({ ...file, ...content });
    } catch (error) {
      signal.throwIfAborted();
      // The file has vanished since the scan, perhaps for a moment: the next run finds out.
      if (hasCode(error, 'ENOENT', 'ENOTDIR')) return;
      const reason = (error as NodeJS.ErrnoException).code ?? 'read error';
      locked.push({ relPath, reason, ...(!cached && { newSize: size }) });
    }
  });
  signal.throwIfAborted();
  uploads.sort((a, b) => (a.relPath < b.relPath ? -1 : 1));
  const common = { markers: scan.newEmptyFolders, cacheSize: scan.cacheSize, refreshed, forgotten, locked };
  if (mirrorsDeletions(profile)) return { ...common, ...planRenames(uploads, scan.missing) };
  for (const { relPath } of scan.missing) forgotten.push(relPath);
  return { ...common, uploads, renames: [], deletions: [] };
}

/** Whether a file must not replace what was synced before the user has decided. */
async function isDoubtful(file: Omit<PlannedUpload, 'cached'>, known: HashCacheEntry): Promise<boolean> {
  return isOlder(file, known) || (await isDiskFullAt(dirname(file.absolutePath)));
}

/** Whether a file lacks its end, and is not just growing: a full disk gives it no more room than it had. */
async function mayBeCutOff({ absolutePath, size, cached }: ChangedFile): Promise<boolean> {
  return cached !== undefined && size < cached.size + piece && (await lacksItsEnd(absolutePath, size));
}
