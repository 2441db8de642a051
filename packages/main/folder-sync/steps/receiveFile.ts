import { lstatSync, type Stats } from 'node:fs';
import { chmod, lstat, mkdir, rm, utimes } from 'node:fs/promises';
import { dirname } from 'node:path';
import { defaultFreeBytes } from '../../disk/freeBytes.ts';
import { renamePatiently } from '../../disk/renamePatiently.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import { plainMd5FromETag } from '../../s3/eTags.ts';
import { tooLittleSpace } from '../../transfers/index.ts';
import { hashFileMD5 } from '../plan/hashFileMD5.ts';
import { hashEntryOf, looksUnchanged } from '../scan/hashEntries.ts';
import type { HashCacheEntry } from '../store/hashCacheEntry.ts';
import type { Arrivals } from './arrivals.ts';
import { spellingsOf } from './localPlaces.ts';
import type { PullScope } from './pullScope.ts';
import { removePart, uniqueTempPath } from './receivedParts.ts';
import type { StepControl } from './step.ts';

/** The revision of an object that a folder is to have. */
export interface WantedObject {
  key: string;
  /** Of a past version. */
  versionId?: string | undefined;
  eTag: string;
  size: number;
  lastModified?: Date | undefined;
}

/** In bytes: for larger files it is found out first whether there is room. */
const smallFile = 1024 ** 2;

/** What the user has at the place now. */
export interface ReplacedFile {
  md5: string;
  stats: Pick<Stats, 'mode'>;
}

export interface Reception {
  relPath: string;
  wanted: WantedObject;
  /** Where the file goes. */
  path: string;
  /** Nothing when nothing is there. */
  replaced: ReplacedFile | undefined;
  /** Whether the file gets the time and the rights that were noted when it was sent. */
  restoresNotes: boolean;
  /** Called when all of the file is there. What it throws leaves the place as it is. */
  beforePlacing?(): Promise<unknown>;
}

/** The user has written to the place while a file was received for it. */
export class LocalChangeError extends Error {
  override readonly name = 'LocalChangeError';

  constructor() {
    super('The local file changed while the remote version was downloading; it was left unchanged');
  }
}

/**
 * Receives an object beside its place and lets it take that in one step, once all of it is there, was found right and lasts.
 * Fails with a `LocalChangeError`, and has changed nothing, when the place is not as it was by then. What is known of the file
 * may be written down only when `arrivals` has made the new name last.
 */
export async function receiveFile(
  scope: PullScope,
  { relPath, wanted, path, replaced, restoresNotes, beforePlacing }: Reception,
  arrivals: Arrivals,
  control: StepControl,
): Promise<HashCacheEntry> {
  const folder = dirname(path);
  await scope.root.assertSameOfLate();
  if (!arrivals.hasBegun(folder)) arrivals.noteFolders(await makeFolders(folder, relPath));
  if (wanted.size > smallFile) await assertRoom(folder, wanted.size);
  arrivals.begin(folder);
  const part = uniqueTempPath(folder);
  try {
    const mode = replaced && replaced.stats.mode & 0o7777;
    // The new file is still to be written to, also where the old one could only be read.
    const ownMode = mode && mode | 0o600;
    const lasting = { ...wanted, mode: ownMode, isLasting: true };
    const { md5, metadata } = await fetchWhole(scope, lasting, part, control);
    const noted = restoresNotes
      ? { mode: notedMode(metadata), time: notedTime(metadata, md5, wanted.lastModified) }
      : undefined;
    await describePart(part, { mode: noted?.mode ?? mode, time: noted?.time });
    await beforePlacing?.();
    control.signal.throwIfAborted();
    const { size, mtimeMs, ctimeMs } = await takePlace(scope, part, path, replaced, control.signal);
    // Where the drive counts time in coarse steps, a change right after may not show.
    const isFresh = Number.isInteger(ctimeMs);
    const entry = hashEntryOf({ size, mtimeMs, ctimeMs, md5, isFresh }, wanted.eTag);
    arrivals.add(folder, relPath, entry);
    return entry;
  } catch (error) {
    await removePart(part);
    throw error;
  }
}

/** Fails before anything is fetched for which there is no room. */
async function assertRoom(folder: string, size: number): Promise<void> {
  const free = await defaultFreeBytes(folder);
  if (free !== undefined && free < size) throw tooLittleSpace(size, free);
}

/** Makes the folders that are missing above a file, but never the profile's own. Answers those in which something was made. */
export async function makeFolders(folder: string, relPath: string): Promise<string[]> {
  const missing: string[] = [];
  const depth = relPath.split('/').length - 1;
  for (let path = folder; missing.length < depth && !(await exists(path)); path = dirname(path))
    missing.push(path);
  for (const path of missing.toReversed()) {
    await mkdir(path).catch((error) => {
      if (!hasCode(error, 'EEXIST')) throw error;
    });
  }
  return missing.map((path) => dirname(path));
}

async function exists(path: string): Promise<boolean> {
  const spellings = spellingsOf(path).map((each) => lstat(each).catch(() => undefined));
  const [found, other] = await Promise.all(spellings);
  if (!found && other) throw new LocalChangeError();
  return found !== undefined;
}

interface Received {
  md5: string;
  metadata: Record<string, string>;
}

/** Fetches all of an object, and tells what its bytes are. */
export async function fetchWhole(
  { fetcher, profile }: PullScope,
  wanted: WantedObject & { mode: number | undefined; isLasting?: boolean },
  part: string,
  { signal, onProgress }: StepControl,
): Promise<Received> {
  const target = { ...wanted, bucket: profile.bucketName, finalPath: part };
  for (let before: string | undefined; ; ) {
    let arrived = 0;
    const onBytes = (length: number) => {
      arrived += length;
      onProgress(arrived);
    };
    const { verification, metadata = {} } = await fetcher.fetch(target, { onBytes });
    if (verification === 'md5') return { md5: plainMd5FromETag(wanted.eTag)!, metadata };
    const { md5 } = await hashFileMD5(part, signal);
    const noted = metadata['content-md5']?.toLowerCase();
    // Tools that write an object anew may keep the note of its former content: then the same bytes come again.
    if (!noted || noted === md5 || before === md5) return { md5, metadata };
    before = md5;
    await rm(part, { force: true });
  }
}

function notedMode({ 'posix-mode': digits = '' }: Record<string, string>): number | undefined {
  if (process.platform === 'win32' || !/^[0-7]{3,6}$/.test(digits)) return undefined;
  return Number.parseInt(digits, 8) & 0o7777;
}

/** What mount programs have saved keeps the time of its former content. */
function notedTime(
  { 'local-mtime': noted, 'content-md5': notedMd5 = '' }: Record<string, string>,
  md5: string,
  lastModified: Date | undefined,
): Date | undefined {
  const isOutdated = notedMd5 !== '' && notedMd5.toLowerCase() !== md5;
  const time = noted === undefined || isOutdated ? lastModified : new Date(noted);
  return time && !Number.isNaN(time.getTime()) ? time : undefined;
}

/** Gives a file its rights and its time. Not every drive knows them, and the file is the same without. */
async function describePart(
  part: string,
  { mode, time }: { mode?: number | undefined; time?: Date | undefined },
): Promise<void> {
  if (time) await utimes(part, time, time).catch(() => {});
  if (mode !== undefined) await chmod(part, mode).catch(() => {});
}

async function takePlace(
  { root, places }: PullScope,
  part: string,
  path: string,
  replaced: ReplacedFile | undefined,
  signal: AbortSignal,
): Promise<Stats> {
  const current = replaced && (await hashFileMD5(path, signal).catch(unlessMissing));
  if (current?.md5 !== replaced?.md5) throw new LocalChangeError();
  await root.assertSameOfLate();
  if (!(await places.isContained(dirname(path)))) throw new Error('Its folder leads elsewhere by now');
  await renamePatiently(part, path, () => {
    signal.throwIfAborted();
    const [found] = spellingsOf(path).flatMap((each) => lstatSync(each, { throwIfNoEntry: false }) ?? []);
    if (current ? !found?.isFile() || !looksUnchanged(found, current) : found) throw new LocalChangeError();
  });
  // At once: an edit that follows is to be seen as one.
  return lstatSync(path);
}

function unlessMissing(error: unknown): undefined {
  if (!hasCode(error, 'ENOENT', 'ENOTDIR')) throw error;
  return undefined;
}
