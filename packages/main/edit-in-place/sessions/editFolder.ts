import { execFile } from 'node:child_process';
import type { Dirent } from 'node:fs';
import { chmod, lstat, mkdir, readdir, readlink, rm } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { promisify } from 'node:util';
import { hasCode } from '../../awsErrors.ts';
import { messageOf } from '../../messageOf.ts';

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

/** Deletes the folder of a local copy. Answers whether it is gone: a program may have the file open. */
export async function removeEditFolder(localPath: string): Promise<boolean> {
  try {
    await rm(dirname(localPath), { recursive: true, force: true, maxRetries: 3 });
    return true;
  } catch (error) {
    console.warn(`[editInPlace] Could not remove ${dirname(localPath)}:`, messageOf(error));
    return false;
  }
}

/** Whether anything was written to the folder of a local copy after this time, in milliseconds. */
export async function hasNewerFiles(localPath: string, time: number): Promise<boolean> {
  const folder = dirname(localPath);
  const entries = await readEntries(folder);
  const isNewer = async (entry: Dirent) => (await lstat(join(folder, entry.name))).ctimeMs > time;
  return (await Promise.all(entries.map(isNewer))).includes(true);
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
