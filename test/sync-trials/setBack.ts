import { cpSync, existsSync, readdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { SYNC_ROOT_MARKER } from '../../packages/main/disk/ownFiles.ts';
import { findFolderMark } from '../../packages/main/folder-sync/scan/syncRoot.ts';
import { Computer, type ComputerOptions } from './computer.ts';
import type { Lots } from './lots.ts';

/** A computer whose program is started again and again. */
export type Place = ComputerOptions & { home: string };

/**
 * Sets a computer back to an earlier copy while its program does not run: the drive of its folder, the program's own data, or both.
 * Now and then, and at first, only makes that copy. Does nothing where there are no accidents.
 */
export async function setBack(place: Place, lots: Lots): Promise<void> {
  if (!place.accidents) return;
  const pathOf = (name: string) => join(place.home, name);
  const copy = { data: pathOf('earlier data'), folder: pathOf('earlier folder') };
  // An empty folder without a marker is not synced before the user has confirmed that.
  const hasCopy = existsSync(join(copy.folder, SYNC_ROOT_MARKER));
  const what = hasCopy ? lots.pick(['nothing', 'data', 'folder', 'both']) : 'nothing';
  {
    using computer = new Computer(place);
    if (what === 'nothing') computer.user.backUp(copy.folder);
    else await computer.setBack(what === 'data' ? undefined : copy.folder);
  }
  if (what === 'nothing') replace(copy.data, pathOf('data'));
  if (what === 'nothing' || what === 'folder') return;
  replace(pathOf('data'), copy.data);
  // Nobody knows any more what was being received.
  for (const path of readdirSync(pathOf('folder'), { recursive: true, encoding: 'utf8' }))
    if (path.includes('.tmp')) rmSync(join(pathOf('folder'), path));
  place.log?.(`${place.name}: the program's data are set back`);
}

function replace(folder: string, by: string): void {
  rmSync(folder, { recursive: true, force: true });
  cpSync(by, folder, { recursive: true });
}

/** Lets a computer be used, and makes another one of a copy of it: programs cannot tell them apart. */
export async function clone(from: Place, to: Place): Promise<void> {
  {
    using computer = new Computer(from);
    await computer.work(5);
  }
  for (const name of ['data', 'folder'])
    cpSync(join(from.home, name), join(to.home, name), { recursive: true });
  to.machineId = from.name;
  using computer = new Computer(to);
  const { folder: localPath, store } = computer.sync;
  const folderMark = await findFolderMark(localPath);
  store.profiles.updateProfile('photos', { localPath, ...(folderMark && { folderMark }) });
  await computer.setBack();
}
