import type { Stats } from 'node:fs';
import { readdir, realpath, stat } from 'node:fs/promises';
import { basename, dirname, join, resolve } from 'node:path';
import { withinTime } from '../../async/withinTime.ts';

/** In milliseconds: a network drive may never answer, and a logout waits for the requests under way. */
const patience = 3000;

/** What is at a path, links followed; nothing when it cannot be reached. */
export function findStats(path: string): Promise<Stats | undefined> {
  return withinTime(stat(path), patience, 'No answer').catch(() => undefined);
}

/**
 * Where a folder really lies, by the one name that its drive has for it: links are followed, and a drive that takes "Docs" and
 * "docs" for the same has stored only one of them. What cannot be reached keeps its name.
 */
export async function folderPlace(path: string): Promise<string> {
  const place = realpath(path).then(nameAsStored);
  return await withinTime(place, patience, 'No answer').catch(() => resolve(path));
}

async function nameAsStored(path: string): Promise<string> {
  const folder = dirname(path);
  if (folder === path) return path;
  const name = basename(path);
  const names = await readdir(folder).catch(() => [name]);
  const stored = names.includes(name) ? name : (names.find((each) => plain(each) === plain(name)) ?? name);
  return join(await nameAsStored(folder), stored);
}

const plain = (name: string) => name.normalize().toLowerCase();
