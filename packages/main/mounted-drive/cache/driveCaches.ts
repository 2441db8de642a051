import { hash } from 'node:crypto';
import { mkdir, readdir } from 'node:fs/promises';
import { basename, join } from 'node:path';
import type { DriveCache } from '@corvane/bridge/mounted-drive/drives.ts';
import type { UnsentToServer } from '@corvane/bridge/mounted-drive/servers.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { AnsweringThread } from '../../threads/answeringThread.ts';
import { driveCacheRoot } from '../drives/driveJobs.ts';
import type { cacheAnswers } from './cacheThread.ts';
import { type CacheManifest, readCacheManifest, updateCacheManifest } from './manifest.ts';
import { type CacheScan, pendingCount } from './scanCache.ts';

/** What a cache belongs to. */
interface CacheOwner {
  /** The sign-in. */
  identity: string;
  /** The address of a compatible server, or "aws". */
  endpoint: string;
  bucket: string;
  prefix: string;
  /** "plain", or what stands for the passwords. */
  crypt: string;
}

/** How many files that wait are named to the user. */
const mostNamed = 20;

/** Everything that drives keep on this computer, of all users. Files that have not reached S3 are nowhere else. */
export class DriveCaches {
  readonly root: string;
  /** Reads and deletes thousands of files, with which the main thread would stand still. */
  readonly #thread = new AnsweringThread<typeof cacheAnswers>(new URL('./cacheThread.ts', import.meta.url));

  constructor(userDataFolder: string) {
    this.root = driveCacheRoot(userDataFolder);
  }

  folderOf(cacheId: string): string {
    return join(this.root, cacheId);
  }

  /** Makes a cache ready for a drive. */
  async open(cacheId: string, manifest: CacheManifest): Promise<string> {
    const folder = this.folderOf(cacheId);
    await mkdir(folder, { recursive: true, mode: 0o700 });
    await updateCacheManifest(folder, manifest);
    await this.#thread.ask('setUnsentAside', folder);
    return folder;
  }

  scan(folder: string): Promise<CacheScan> {
    return this.#thread.ask('scan', folder);
  }

  /** How many files a mounted drive has not sent yet, with those that are still being written. */
  countUnsentBy(folder: string): Promise<number> {
    return this.#thread.ask('countUnsentBy', folder);
  }

  /**
   * For a drive that has ended: sets aside what it has not sent, and deletes the rest unless that is to be kept. Answers how many
   * files wait.
   */
  async settle(folder: string, isKept: boolean): Promise<number> {
    let pendingUploads: number;
    try {
      if (isKept) {
        await this.#thread.ask('setUnsentAside', folder);
        pendingUploads = pendingCount(await this.scan(folder));
      } else pendingUploads = await this.#thread.ask('clean', folder);
    } catch (error) {
      // On a full disk, for example. All stays where it is until the next mount.
      console.warn('[virtualDrive] A cache could not be tidied up:', messageOf(error));
      pendingUploads = pendingCount(await this.scan(folder));
    }
    if (isKept || pendingUploads > 0) await this.noteWaiting(folder, pendingUploads).catch(() => {});
    return pendingUploads;
  }

  async noteWaiting(folder: string, pendingUploads: number): Promise<void> {
    if (!(await readCacheManifest(folder))) return;
    await updateCacheManifest(folder, { pendingUploads, pendingCheckedAt: new Date().toISOString() });
  }

  remove(cacheId: string): Promise<void> {
    return this.#thread.ask('remove', this.folderOf(cacheId));
  }

  /** Those of buckets. */
  async list(isActive: (cacheId: string) => boolean): Promise<DriveCache[]> {
    const ids = await this.#listIds();
    const caches = await Promise.all(ids.map((cacheId) => this.#describe(cacheId, isActive(cacheId))));
    return caches.filter((cache) => cache !== undefined);
  }

  /** What waits for servers that are not mounted. */
  async listUnsentToServers(isActive: (cacheId: string) => boolean): Promise<UnsentToServer[]> {
    const ids = (await this.#listIds()).filter((cacheId) => !isActive(cacheId));
    const waiting = await Promise.all(
      ids.map(async (cacheId) => {
        const folder = this.folderOf(cacheId);
        const { protocol, bucket = '', prefix = '' } = (await readCacheManifest(folder)) ?? {};
        if (!protocol) return [];
        const count = pendingCount(await this.scan(folder));
        return count > 0 ? [{ protocol, label: bucket, remotePath: prefix, count }] : [];
      }),
    );
    return waiting.flat();
  }

  async #listIds(): Promise<string[]> {
    const entries = await readdir(this.root, { withFileTypes: true }).catch(() => []);
    return entries.filter((entry) => entry.isDirectory() && isCacheId(entry.name)).map(({ name }) => name);
  }

  async #describe(cacheId: string, active: boolean): Promise<DriveCache | undefined> {
    const folder = this.folderOf(cacheId);
    const manifest = await readCacheManifest(folder);
    if (!manifest || manifest.protocol) return undefined;
    const { bucket, prefix, mountPath, cacheMode, cacheMaxSizeMiB, cacheMaxAgeHours, updatedAt } = manifest;
    const scan = active ? { pending: [], unreadable: [] } : await this.scan(folder);
    return {
      ...{
        cacheId,
        bucket,
        prefix,
        mountPath,
        cacheMode,
        cacheMaxSizeMiB,
        cacheMaxAgeHours,
        updatedAt,
        active,
      },
      encrypted: manifest.encrypted === true,
      identityLabel: manifest.identityLabel ?? null,
      fromEarlierVersion: manifest.identity === undefined,
      sizeBytes: await this.#thread.ask('measure', folder),
      pendingUploads: pendingCount(scan),
      unsent: scan.pending
        .slice(0, mostNamed)
        .map(({ remotePath, problem }) => ({ path: pathInDrive(remotePath, manifest), problem })),
    };
  }
}

/** A file's path as the drive has shown it. On a plain drive rclone puts the bucket and the folder in front. */
function pathInDrive(remotePath: string, { bucket, prefix, encrypted }: CacheManifest): string {
  const place = prefix ? `${bucket}/${prefix}/` : `${bucket}/`;
  return !encrypted && remotePath.startsWith(place) ? remotePath.slice(place.length) : remotePath;
}

export const isCacheId = (value: unknown): value is string =>
  typeof value === 'string' && /^[\da-f]{20}$/.test(value) && basename(value) === value;

export function cacheIdFor({ identity, endpoint, bucket, prefix, crypt }: CacheOwner): string {
  const parts = ['virtual-drive-cache-v2', identity, endpoint, bucket, prefix, crypt];
  return hash('sha256', JSON.stringify(parts)).slice(0, 20);
}

/** The same for caches of earlier versions, which belonged to an access key and to the drive's folder. */
export function legacyCacheIdFor(
  accessKeyId: string,
  { endpoint, bucket, prefix, crypt }: Omit<CacheOwner, 'identity'>,
  mountPath: string,
): string {
  return hash('sha256', [accessKeyId, endpoint, bucket, prefix, mountPath, crypt].join(':')).slice(0, 20);
}
