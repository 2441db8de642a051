import { execFile } from 'node:child_process';
import { type Dirent, existsSync, lstatSync, renameSync } from 'node:fs';
import { chmod, lstat, mkdir, readdir, readlink, rm } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { promisify } from 'node:util';
import { hasCode } from '../../errors/awsErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { PARTIAL_SUFFIX } from '../../transfers/index.ts';
import { type FileLook, isSameLook } from './fileWatch.ts';

/** Makes a new folder for a local copy. Fails where others could read it or put something in its place. */
export async function makeEditFolder(folder: string): Promise<void> {
  const root = dirname(folder);
  await mkdir(root, { recursive: true, mode: 0o700 });
  const stats = await lstat(root);
  const refuse = (reason: string) =>
    new Error(`Refusing to use ${root} for edit-in-place files: it ${reason}.`);
  if (!stats.isDirectory()) throw refuse('is a link or not a folder');
  if (process.getuid && stats.uid !== process.getuid()) throw refuse('belongs to another user');
  if (process.platform !== 'win32' && stats.mode & 0o077) await chmod(root, 0o700);
  await mkdir(folder, { mode: 0o700 });
}

/** Before a folder is deleted it goes there, where no program saves anything any more. */
const asideOf = (localPath: string) => `${dirname(localPath)}.old`;

function moveAside(localPath: string): boolean {
  try {
    renameSync(dirname(localPath), asideOf(localPath));
    return true;
  } catch {
    // The folder is gone already, or Windows keeps it as a program has the file open.
    return false;
  }
}

/** Takes a local copy away from all programs, unless it looks otherwise than it did: then one has just saved something. */
export function takeAway(localPath: string, look: FileLook | undefined): boolean {
  const isMoved = moveAside(localPath);
  const path = isMoved ? join(asideOf(localPath), basename(localPath)) : localPath;
  const now = lstatSync(path, { throwIfNoEntry: false });
  if (!now || isSameLook(now, look)) return true;
  if (isMoved) renameSync(asideOf(localPath), dirname(localPath));
  return false;
}

/**
 * Deletes the folder of a local copy. Answers what stays, if anything: a file that a program has open, or that the user may
 * still need. `isGivenUp` tells that this is not so for the text of the local copy.
 */
export async function removeEditFolder(localPath: string, isGivenUp = false): Promise<string | undefined> {
  moveAside(localPath);
  const [folder, aside] = [dirname(localPath), asideOf(localPath)];
  const place = existsSync(aside) ? aside : folder;
  try {
    const other = await findOtherWork(join(place, basename(localPath)), isGivenUp);
    if (!other) {
      await rm(place, { recursive: true, force: true, maxRetries: 3 });
      return undefined;
    }
    await rm(join(place, basename(localPath)), { force: true });
    if (place === aside) renameSync(aside, folder);
    return join(folder, other);
  } catch (error) {
    console.warn(`[editInPlace] Could not remove ${place}:`, messageOf(error));
    return localPath;
  }
}

/** What programs leave beside a file while they save it, and what this one does. */
const byProduct = /^[.~#]|[~#]$|\.(bak|backup|lock|new|old|orig|te?mp)$| \(S3 version\)/i;

/**
 * The name of a file beside a local copy that its user may still need: they have saved it there, where programs propose it, or
 * an editor has ended between its backup and the new file.
 */
export async function findOtherWork(localPath: string, isGivenUp = false): Promise<string | undefined> {
  const names = (await readEntries(dirname(localPath))).map(({ name }) => name);
  const others = names.filter((name) => !editorsLock.test(name) && !name.endsWith(PARTIAL_SUFFIX));
  return isGivenUp || others.includes(basename(localPath))
    ? others.find((name) => name !== basename(localPath) && !byProduct.test(name))
    : others.find((name) => !name.startsWith('.'));
}

/** Files that editors keep beside one that is open, by the beginning or the end of their names. */
const editorsLock = /^(\.~lock\.|~\$|\.#)|\.sw[a-p]$/;

/** Whether a program seems to have the local copy open, so that more may be saved. */
export async function isInUse(localPath: string): Promise<boolean> {
  const entries = await readEntries(dirname(localPath));
  if (entries.some(({ name }) => name !== basename(localPath) && editorsLock.test(name))) return true;
  if (process.platform === 'linux') return await isOpenOnLinux(localPath);
  // Windows does not delete a file that is open.
  return process.platform === 'darwin' && (await isOpenOnMacOS(localPath));
}

async function readEntries(folder: string): Promise<Dirent[]> {
  try {
    return await readdir(folder, { withFileTypes: true });
  } catch (error) {
    if (hasCode(error, 'ENOENT')) return [];
    throw error;
  }
}

/** Looks at the open files of all programs, as far as this user may. */
async function isOpenOnLinux(path: string): Promise<boolean> {
  const processes = (await readdir('/proc')).filter(
    (name) => /^\d+$/.test(name) && Number(name) !== process.pid,
  );
  const found = await Promise.all(
    processes.map(async (id) => {
      const folder = `/proc/${id}/fd`;
      const files = await readdir(folder).catch(() => []);
      const targets = await Promise.all(files.map((file) => readlink(join(folder, file)).catch(() => '')));
      return targets.includes(path);
    }),
  );
  return found.includes(true);
}

async function isOpenOnMacOS(path: string): Promise<boolean> {
  const run = promisify(execFile);
  return await run('/usr/sbin/lsof', ['-t', '--', path]).then(
    ({ stdout }) => stdout.trim() !== '',
    () => false,
  );
}
