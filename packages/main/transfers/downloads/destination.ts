import { realpath } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, dirname, join, resolve } from 'node:path';
import type { VersionedAddress } from '@corvane/bridge/objects/browsing.ts';
import type { Shell, ShellWindow } from '@corvane/shell';
import { findUserFolders } from '@corvane/shell/dialogs/userFolders.ts';
import { foldPath, mayIgnoreCase } from '../../disk/letterCase.ts';
import type { ActiveDownloads } from './activeDownloads.ts';
import { proposedFileName } from './proposedFileName.ts';

export interface DestinationServices {
  shell: { dialogs: Pick<Shell['dialogs'], 'showSaveDialog'> };
  getMainWindow(): ShellWindow | null;
  downloads: ActiveDownloads;
}

/** Lets the user choose where to save an object or a past version; nothing when that was cancelled, or is to end. */
export async function askDestination(
  { key, versionId }: Pick<VersionedAddress, 'key' | 'versionId'>,
  { shell, getMainWindow, downloads }: DestinationServices,
): Promise<string | undefined> {
  const abort = new AbortController();
  const id = downloads.beginDownload(() => abort.abort());
  try {
    const chosen = await shell.dialogs.showSaveDialog({
      parent: getMainWindow(),
      title: versionId ? 'Save historical version as…' : 'Save S3 Object As…',
      defaultPath: join(await findDownloadsFolder(), proposedFileName(key, versionId)),
      signal: abort.signal,
    });
    return chosen.canceled ? undefined : chosen.path;
  } finally {
    downloads.endDownload(id);
  }
}

/** Where choosers of a place for downloads begin. */
export async function findDownloadsFolder(): Promise<string> {
  return (await findUserFolders()).get('downloads') ?? homedir();
}

/** One text for each file, by whichever path it is named. */
export async function placeOf(filePath: string): Promise<string> {
  const path = resolve(filePath);
  const folder = await realpath(dirname(path)).catch(() => dirname(path));
  const place = join(folder, basename(path));
  return (await mayIgnoreCase(folder)) ? foldPath(place) : place;
}
