/*
 * Keeps downloads in a drive's staging folder until they are taken over, discarded or swept away.
 * A staged file gets a random name behind a fixed prefix, by which discarding and sweeping later
 * recognise it. Staging, discarding and sweeping all work on the real path that trustedDirectory
 * answers, not on the configured one.
 */
import { randomUUID } from 'node:crypto';
import { lstat, mkdir, readdir, rm } from 'node:fs/promises';
import { basename, dirname, join, resolve } from 'node:path';
import { defaultFreeBytes } from '../../disk/freeBytes.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { partialPathFor } from '../../transfers/index.ts';
import { DriveError, toDriveError } from './driveError.ts';
import type { DriveServices } from './driveServices.ts';
import { trustedDirectory } from './trustedFolder.ts';

const staged = 'fetch-';
/** In milliseconds. */
const oldest = 6 * 60 * 60 * 1000;
/** In bytes: so much stays free. */
const spaceMargin = 64 * 1024 * 1024;

type StagingServices = Pick<DriveServices, 'folders' | 'freeBytes'>;

/**
 * Writes a file that the operating system takes over, and removes it again when that fails. `free` are the bytes that it may
 * take up, if that is known.
 */
export async function stage<Result>(
  { folders, freeBytes = defaultFreeBytes }: StagingServices,
  driveId: string,
  write: (path: string, free: number | undefined) => Promise<Result>,
): Promise<{ path: string } & Result> {
  const folder = folders.staging(driveId);
  // The folder must exist before the check, as trustedDirectory fails for a missing one.
  await mkdir(folder, { recursive: true, mode: 0o700 });
  const trusted = await trustedDirectory(folder);
  const free = await freeBytes(trusted);
  const path = join(trusted, staged + randomUUID());
  try {
    // The margin may make this negative: with 50 MiB free, the writer gets -14 MiB, and
    // requireSpace then refuses even an empty file.
    const result = await write(path, free === undefined ? undefined : free - spaceMargin);
    return { path, ...result };
  } catch (error) {
    // Failures to remove are swallowed, so the caller hears of the error that came first.
    for (const left of [path, partialPathFor(path)]) await rm(left, { force: true }).catch(() => {});
    throw toDriveError(error, 'downloading the file');
  }
}

/** Fails where a whole file would not fit. */
export function requireSpace(size: number, free: number | undefined): void {
  if (free === undefined || free >= size) return;
  const needed = Math.ceil(size / 1024 ** 2);
  throw new DriveError('NO_SPACE', `Not enough free disk space to download this file (${needed} MB needed).`);
}

/** Removes a staged file that is not needed any more. */
export async function discardStaged(
  { folders }: StagingServices,
  driveId: string,
  path: string,
): Promise<void> {
  const folder = resolve(folders.staging(driveId));
  const trusted = await trustedDirectory(folder).catch(() => undefined);
  // The path may be spelled through the configured folder or through its real one, so either
  // counts.
  const isSame = (other: string | undefined) =>
    other !== undefined && withoutCase(other) === withoutCase(dirname(resolve(path)));
  if (!basename(path).startsWith(staged) || !(isSame(folder) || isSame(trusted)))
    throw new DriveError('BAD_REQUEST', 'Not a staged download.');
  // Only the name comes from the caller; the folder is the checked one. Without it nothing is
  // removed, and the call still succeeds.
  if (trusted) await rm(join(trusted, basename(path)), { force: true });
}

const withoutCase = (path: string) => (process.platform === 'win32' ? path.toLowerCase() : path);

/** Removes what nobody has taken over. */
export async function sweepStaging({ folders }: StagingServices, driveId: string): Promise<void> {
  const trusted = await trustedDirectory(folders.staging(driveId)).catch(() => undefined);
  if (!trusted) return;
  for (const name of await readdir(trusted)) {
    if (!name.startsWith(staged)) continue;
    const path = join(trusted, name);
    // Caught for each file, so one that is locked or already gone does not end the sweep.
    try {
      const found = await lstat(path);
      if (!found.isDirectory() && Date.now() - found.mtimeMs > oldest) await rm(path);
    } catch (error) {
      console.warn('[nativeDrive] a staged download could not be removed', messageOf(error));
    }
  }
}
