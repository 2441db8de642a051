import { mkdirSync, mkdtempSync, readdirSync, readFileSync, renameSync, rmSync, statSync } from 'node:fs';
import { dirname, join, sep } from 'node:path';
import { decodeRcloneCacheName } from './rcloneNames.ts';

/** A file that was saved to a drive, and that rclone has not sent. */
export interface CachedFile {
  /** What rclone calls the remote it belongs to. */
  fsName: string;
  /** Its path there: with the bucket on a plain drive, and in the drive on an encrypted one. */
  remotePath: string;
  metaPath: string;
  dataPath: string;
  size: number;
  modTime: string | null;
  /** What the object was like that the file takes the place of; empty where there was none. */
  fingerprint: string;
  /** Why it must not be sent, for the user. */
  problem?: string | undefined;
}

export interface CacheScan {
  pending: CachedFile[];
  /** Folders that could not be listed, and may hold others. */
  unreadable: string[];
}

export const pendingCount = ({ pending, unreadable }: CacheScan): number =>
  pending.length + unreadable.length;

/** Where files are kept from rclone, which would send them over newer objects, and cut-off ones, too. */
const aside = 'unsent';
const records = 'vfsMeta';
const contents = 'vfs';

const cutOff = 'It was cut off while it was being saved.';
const damaged = 'Its record is damaged, so that nobody can tell whether it is whole.';

/** All files of a drive's cache that have not reached S3. Everything here is for a thread of its own, as caches are large. */
export function scanVirtualDriveCache(folder: string): CacheScan {
  const scan = scanRcloneFolder(folder);
  for (const { name } of list(join(folder, aside), scan)) {
    const { pending, unreadable } = scanRcloneFolder(join(folder, aside, name));
    scan.pending.push(...pending);
    scan.unreadable.push(...unreadable);
  }
  return scan;
}

/** The same for what a mounted drive still has to send itself. */
export function scanRcloneFolder(folder: string): CacheScan {
  const scan: CacheScan = { pending: [], unreadable: [] };
  for (const entry of list(join(folder, records), scan)) {
    if (entry.isDirectory()) scanRecords(folder, [entry.name], scan);
  }
  return scan;
}

function scanRecords(folder: string, path: string[], scan: CacheScan): void {
  for (const entry of list(join(folder, records, ...path), scan)) {
    const inner = [...path, entry.name];
    if (entry.isDirectory()) scanRecords(folder, inner, scan);
    else if (entry.isFile()) scan.pending.push(...readRecord(folder, inner));
  }
}

/** Records without anything to send, by their paths: when they were written last. */
const clean = new Map<string, number>();

function readRecord(folder: string, path: string[]): CachedFile[] {
  const metaPath = join(folder, records, ...path);
  const dataPath = join(folder, contents, ...path);
  const [fsName, ...names] = path.map((name) => decodeRcloneCacheName(name));
  const file = { fsName: fsName!, remotePath: names.join('/'), metaPath, dataPath };
  const writtenAt = statSync(metaPath, { throwIfNoEntry: false })?.mtimeMs;
  // It went away just now.
  if (writtenAt === undefined) return [];
  if (clean.get(metaPath) === writtenAt) return [];
  let record: Record<string, unknown>;
  try {
    record = JSON.parse(readFileSync(metaPath, 'utf8'));
  } catch {
    const size = statSync(dataPath, { throwIfNoEntry: false })?.size ?? 0;
    return [{ ...file, size, modTime: null, fingerprint: '', problem: damaged }];
  }
  if (record.Dirty !== true) {
    // One that was written just now may change again within the same tick of the disk's clock.
    if (Date.now() - writtenAt > 2000) clean.set(metaPath, writtenAt);
    return [];
  }
  const size = Number(record.Size ?? 0);
  const isWhole =
    statSync(dataPath, { throwIfNoEntry: false })?.size === size &&
    rangesCoverFile(record.Rs as Range[] | null, size);
  return [
    {
      ...file,
      size,
      modTime: typeof record.ModTime === 'string' ? record.ModTime : null,
      fingerprint: String(record.Fingerprint ?? ''),
      problem: isWhole ? undefined : cutOff,
    },
  ];
}

interface Range {
  Pos?: number;
  Size?: number;
}

/** Whether the parts that a file has make up the whole of it. */
export function rangesCoverFile(ranges: readonly Range[] | null | undefined, size: number): boolean {
  if (!Number.isFinite(size) || size < 0) return false;
  const spans = (ranges ?? [])
    .map(({ Pos = 0, Size = 0 }) => ({ from: Pos, to: Pos + Size }))
    .filter(({ from, to }) => Number.isFinite(to) && to > from)
    .sort((one, other) => one.from - other.from);
  let covered = 0;
  for (const { from, to } of spans) {
    if (from > covered) return false;
    covered = Math.max(covered, to);
  }
  return covered >= size;
}

/** A folder that is not there has nothing. One that cannot be read is not taken for empty. */
function list(folder: string, scan: CacheScan) {
  try {
    return readdirSync(folder, { withFileTypes: true });
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT') scan.unreadable.push(folder);
    return [];
  }
}

/**
 * Takes what was not sent out of rclone's hands: at its next start it would send all of it, over newer objects and cut off, and
 * throw away what it has a damaged record of. Only for a cache that no rclone uses.
 */
export function setUnsentAside(folder: string): void {
  const { pending, unreadable } = scanRcloneFolder(folder);
  if (unreadable.length > 0)
    throw new Error(`${unreadable[0]} cannot be read. It may hold files that were not sent.`);
  if (pending.length === 0) return;
  mkdirSync(join(folder, aside), { recursive: true, mode: 0o700 });
  // Of its own, as a file of the same name may have been set aside a moment ago.
  const place = mkdtempSync(join(folder, aside, new Date().toISOString().replace(/\W/g, '')));
  for (const { metaPath, dataPath } of pending) {
    // The data first: without it a record is only a file that is cut off.
    for (const path of [dataPath, metaPath]) {
      const target = join(place, path.slice(folder.length + sep.length));
      mkdirSync(dirname(target), { recursive: true, mode: 0o700 });
      move(path, target);
    }
  }
}

function move(from: string, to: string): void {
  try {
    renameSync(from, to);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT') throw error;
  }
}

/** Deletes what rclone has cached. What was set aside stays. */
export function dropRcloneCache(folder: string): void {
  for (const name of [records, contents]) rmSync(join(folder, name), { recursive: true, force: true });
}

/** Forgets a file that has arrived. */
export function forgetUploadedItem({ metaPath, dataPath }: Pick<CachedFile, 'metaPath' | 'dataPath'>): void {
  rmSync(metaPath, { force: true });
  rmSync(dataPath, { force: true });
}

/** The bytes of all files below a folder. What cannot be read counts as nothing. */
export function directorySize(folder: string): number {
  const ignored: CacheScan = { pending: [], unreadable: [] };
  return list(folder, ignored).reduce((sum, entry) => {
    const path = join(folder, entry.name);
    if (entry.isDirectory()) return sum + directorySize(path);
    return sum + (entry.isFile() ? (statSync(path, { throwIfNoEntry: false })?.size ?? 0) : 0);
  }, 0);
}
