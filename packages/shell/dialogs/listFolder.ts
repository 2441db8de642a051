import { execFile } from 'node:child_process';
import { type Dirent, stat as statFile } from 'node:fs';
import { readdir } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import type { Details, Listing } from './messages.ts';
import { isReachable, servedDrives } from './reachable.ts';

/** Measured to be a third faster than its like among the promise functions, which counts for thousands of files. */
const stat = promisify(statFile);

/** Reads what a folder holds. Sizes and dates come apart from it, as asking for them takes a while for many files. */
export async function listFolder(folder: string): Promise<Listing> {
  if (!(await isReachable(folder))) return { state: 'failed', reason: 'This drive does not answer.' };
  try {
    const [entries, hidden] = await Promise.all([
      readdir(folder, { withFileTypes: true }),
      hiddenOnWindows(folder),
    ]);
    const listing = { state: 'listed' as const, folders: [] as string[], files: [] as string[], hidden };
    const links: Dirent[] = [];
    for (const entry of entries) {
      const { name } = entry;
      if (entry.isDirectory()) listing.folders.push(name);
      else if (entry.isFile()) listing.files.push(name);
      else if (entry.isSymbolicLink()) links.push(entry);
      if (name.startsWith('.') && process.platform !== 'win32') hidden.push(name);
    }
    // A link is what it leads to; one that leads nowhere is shown as a file.
    await eachOf(links, async ({ name }) => {
      const target = await stat(join(folder, name)).catch(() => undefined);
      if (target?.isDirectory()) listing.folders.push(name);
      else if (!target || target.isFile()) listing.files.push(name);
    });
    return listing;
  } catch (error) {
    const { code, message } = error as NodeJS.ErrnoException;
    if (code === 'ENOENT' || code === 'ENOTDIR') return { state: 'gone' };
    if (code === 'EACCES' || code === 'EPERM') return { state: 'forbidden' };
    return { state: 'failed', reason: message };
  }
}

/** Sizes and dates of entries of a folder, in the order of the names; null for one that is not there. */
export async function readDetails(folder: string, names: readonly string[]): Promise<(Details | null)[]> {
  const details: (Details | null)[] = names.map(() => null);
  const drives = await servedDrives();
  if (!(await isReachable(folder))) return details;
  await eachOf(names, async (name, index) => {
    if (drives.includes(join(folder, name))) return;
    const found = await stat(join(folder, name)).catch(() => undefined);
    if (found) details[index] = { size: found.size, modified: found.mtimeMs };
  });
  return details;
}

/** A few at a time, so that the program's other work with files gets its turn. */
async function eachOf<Item>(
  items: readonly Item[],
  work: (item: Item, index: number) => Promise<void>,
): Promise<void> {
  const queue = items.entries();
  const worker = async () => {
    for (const [index, item] of queue) await work(item, index);
  };
  await Promise.all(Array.from({ length: 8 }, worker));
}

/** Windows marks hidden files in a way that only its own listing tells. */
async function hiddenOnWindows(folder: string): Promise<string[]> {
  // The command cannot work in a network folder that has no drive letter.
  if (process.platform !== 'win32' || folder.startsWith('\\\\')) return [];
  try {
    const options = { cwd: folder, encoding: 'utf16le', windowsHide: true, maxBuffer: 2 ** 26 } as const;
    const { stdout } = await promisify(execFile)('cmd.exe', ['/d', '/u', '/c', 'dir /b /a:h'], options);
    return stdout.split('\r\n').filter(Boolean);
  } catch {
    // There are none, which the command counts as a failure.
    return [];
  }
}
