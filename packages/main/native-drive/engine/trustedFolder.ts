import { lstat, realpath } from 'node:fs/promises';
import { basename, dirname, join, resolve } from 'node:path';
import { DriveError } from './driveError.ts';

const replaced = () =>
  new DriveError('ACCESS_DENIED', "The drive's working folder was replaced by a link; it won't be used.");

/**
 * The real path of a folder that others can write near. Fails when it, or one of the levels above, was replaced by a link: what
 * is read or deleted there would be somewhere else.
 */
export async function trustedDirectory(folder: string, levels = 2): Promise<string> {
  let level = resolve(folder);
  const trusted = await realPathOf(level);
  for (let count = 0; count < levels; count++) {
    const found = await lstat(level).catch(() => {
      throw missing();
    });
    if (!found.isDirectory()) throw replaced();
    const parent = dirname(level);
    if (parent === level) break;
    if ((await realPathOf(level)) !== join(await realPathOf(parent), basename(level))) throw replaced();
    level = parent;
  }
  return trusted;
}

const missing = () => new DriveError('NOT_FOUND', "The drive's working folder is missing.");

async function realPathOf(path: string): Promise<string> {
  return await realpath(path).catch(() => {
    throw missing();
  });
}
