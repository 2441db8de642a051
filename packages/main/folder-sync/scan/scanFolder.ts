import { once } from 'node:events';
import { Worker } from 'node:worker_threads';
import type { FolderSyncProfile, LinkedFolders } from '@corvane/bridge/folder-sync/profile.ts';
import { withinTime } from '../../async/withinTime.ts';
import { smallHeap } from '../../threads/smallHeap.ts';
import type { HashCacheEntry } from '../store/hashCacheEntry.ts';
import type { SyncStore } from '../store/syncStore.ts';

export type ScannedProfile = Pick<
  FolderSyncProfile,
  'id' | 'localPath' | 'excludePatterns' | 'includePatterns' | 'symlinkPolicy'
>;

/** A file that is new, or whose size or time is not what is known of it. */
export interface ChangedFile {
  /** Below the folder: composed (NFC), with slashes. */
  relPath: string;
  /** The path as the file system has it. */
  absolutePath: string;
  size: number;
  mtimeMs: number;
  ctimeMs?: number;
  /** What is known of the file; nothing of a new one. */
  cached?: HashCacheEntry | undefined;
}

/** A path that is known, but not in the folder any more. */
export interface MissingPath {
  relPath: string;
  cached: HashCacheEntry;
}

/** What a look through the folder has found, beside all that is as it was. */
export interface FolderScan {
  fileCount: number;
  /** How many paths were known. */
  cacheSize: number;
  /** There are more files than a run takes: nothing may be planned. */
  truncated: boolean;
  /** The changed files, by their paths. */
  changed: ChangedFile[];
  /** Empty folders that are not known as such, each with a slash at its end. */
  newEmptyFolders: string[];
  missing: MissingPath[];
  /** Links that are not followed and have taken the place of synced files and folders, which do not count as deleted. */
  links: ReadonlySet<string>;
  /** Nothing when a drive that one leads to does not answer. */
  linkedFolders?: LinkedFolders;
  /** Files that were left out because another one has the same name in another Unicode form. */
  collisions: string[];
  /** Files and folders that nobody can open, as their names are not written in UTF-8. */
  misnamed: string[];
  /** Folders where another drive, a share or an encrypted vault is mounted, or was when it was last seen. */
  drives: ReadonlySet<string>;
  /** Known paths over which a drive was mounted since, or that are excluded by now: their files do not count as deleted. */
  hidden: string[];
  /** Folders whose drive is not mounted: nothing in them was looked at, nor counts as deleted. */
  unmounted: ReadonlySet<string>;
}

/** What the thread that looks through a folder begins with. */
export interface ScanOrder {
  profile: ScannedProfile;
  databasePath: string;
  /** Where other drives were mounted when they were last seen. */
  knownDrives: string[];
}

/** What the thread is asked for: a portion of what it has found, or where links lead. */
export type ScanQuestion = 'next' | 'linked folders';

/** In milliseconds: so long a scan waits for the drives that links lead to. */
const patience = 2000;
/** Profiles with a link to a drive that has not answered yet: a thread waits for it, and no other is to. */
const unanswered = new Set<string>();

/**
 * Looks through a profile's folder, in a thread of its own. Fails with a `LocalWalkError` when anything cannot be read: what
 * was not seen must not count as deleted.
 */
export async function scanFolder(
  profile: ScannedProfile,
  {
    store,
    signal,
  }: { store: Pick<SyncStore, 'hashCaches' | 'databasePath' | 'replaceIfDamaged'>; signal: AbortSignal },
): Promise<FolderScan> {
  const scan = () => {
    const knownDrives = store.hashCaches.getDrives(profile.id);
    return scanInThread({ profile, databasePath: store.databasePath, knownDrives }, signal);
  };
  return await scan().catch((error) => {
    if (!store.replaceIfDamaged(error)) throw error;
    return scan();
  });
}

async function scanInThread(order: ScanOrder, signal: AbortSignal): Promise<FolderScan> {
  signal.throwIfAborted();
  const worker = new Worker(new URL('./scanThread.ts', import.meta.url), {
    resourceLimits: smallHeap,
    workerData: order,
  });
  worker.unref();
  // The thread may fail while it is being stopped, when nobody waits for it any more.
  worker.on('error', () => {});
  try {
    const hear = async () => (await once(worker, 'message', { signal }))[0];
    const ask = (question: ScanQuestion) => {
      worker.postMessage(question);
      return hear();
    };
    const scan: FolderScan = await hear();
    for (;;) {
      const portion: Partial<FolderScan> | undefined = await ask('next');
      if (!portion) break;
      scan.changed.push(...(portion.changed ?? []));
      scan.missing.push(...(portion.missing ?? []));
      scan.newEmptyFolders.push(...(portion.newEmptyFolders ?? []));
    }
    const { id } = order.profile;
    if (unanswered.has(id)) return scan;
    try {
      const linkedFolders: LinkedFolders = await withinTime(ask('linked folders'), patience, 'No answer');
      return { ...scan, linkedFolders };
    } catch {
      signal.throwIfAborted();
      unanswered.add(id);
      worker.once('exit', () => unanswered.delete(id));
      return scan;
    }
  } catch (error) {
    signal.throwIfAborted();
    throw error;
  } finally {
    void worker.terminate();
  }
}
