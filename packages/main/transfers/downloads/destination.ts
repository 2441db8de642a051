import { realpath } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, dirname, join, resolve } from 'node:path';
import type { Shell, ShellWindow } from '@corvane/shell';
import { findUserFolders } from '@corvane/shell/dialogs/userFolders.ts';
import { proposedFileName } from './proposedFileName.ts';

export interface DestinationServices {
  shell: { dialogs: Pick<Shell['dialogs'], 'showSaveDialog'> };
  getMainWindow(): ShellWindow | null;
}

/** Lets the user choose where to save an object; nothing when that was cancelled. */
export async function askDestination(
  key: string,
  { shell, getMainWindow }: DestinationServices,
): Promise<string | undefined> {
  const chosen = await shell.dialogs.showSaveDialog({
    parent: getMainWindow(),
    title: 'Save S3 Object As…',
    defaultPath: join(await findDownloadsFolder(), proposedFileName(key)),
  });
  return chosen.canceled ? undefined : chosen.path;
}

/** Where choosers of a place for downloads begin. */
export async function findDownloadsFolder(): Promise<string> {
  return (await findUserFolders()).get('downloads') ?? homedir();
}

/** One text for each file, by whichever path it is named. */
export async function placeOf(filePath: string): Promise<string> {
  const path = resolve(filePath);
  const place = join(await realpath(dirname(path)).catch(() => dirname(path)), basename(path));
  return process.platform === 'linux' ? place : place.toLowerCase();
}
