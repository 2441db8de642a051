/*
 * Finds the keys below a folder that a drive does not show, each with its reason. The flat keys
 * are first sorted into a tree, which is then walked level by level with the name rules that
 * listings use. Ordinary system files are left out, but whatever lies in a hidden folder is told.
 */
import { relativeKeyOf } from './itemIds.ts';
import { collator, type HiddenEntry, inKeyOrder, otherLetterCase, takeName } from './itemsFromListing.ts';
import { type DrivePlatform, invalidNameReason, isJunkName } from './names.ts';

interface Folder {
  folders: Map<string, Folder>;
  /** The keys by their names. */
  files: Map<string, string>;
}

const newFolder = (): Folder => ({ folders: new Map(), files: new Map() });

/** The objects below a folder that its listings never show: who deletes it has not seen them. */
export function invisibleKeysInTree(
  { drivePrefix, platform }: { drivePrefix: string; platform: DrivePlatform },
  relativePrefix: string,
  keys: readonly string[],
): HiddenEntry[] {
  const top = newFolder();
  for (const key of keys) {
    const relative = relativeKeyOf(drivePrefix, key);
    if (relative?.startsWith(relativePrefix)) addKey(top, relative.slice(relativePrefix.length), key);
  }
  return findInvisible(top, platform);
}

/**
 * Folders come from the paths alone: "a/x" makes the folder "a" even when no marker "a/" exists.
 */
function addKey(top: Folder, rest: string, key: string): void {
  if (!rest) return;
  const segments = rest.split('/');
  const name = segments.pop();
  let folder = top;
  for (const segment of segments) {
    const next = folder.folders.get(segment) ?? newFolder();
    folder.folders.set(segment, next);
    folder = next;
  }
  // An empty name is that of a folder's marker, which is seen as the folder.
  if (name) folder.files.set(name, key);
}

function findInvisible({ folders, files }: Folder, platform: DrivePlatform): HiddenEntry[] {
  // One map for this level's folders and files. Folders go first, so a file "Report" loses its
  // name to a folder "report".
  const taken = new Map();
  const invisible: HiddenEntry[] = [];
  for (const [name, folder] of [...folders].sort(([one], [other]) => collator.compare(one, other))) {
    const fault = invalidNameReason(name, platform) ?? (isJunkName(name) ? 'system folder' : null);
    const reason = fault ?? (takeName(taken, name, 'folder') && otherLetterCase);
    // Nothing below a hidden folder can be reached, so all its keys get the folder's reason,
    // without a look at their own names.
    if (reason) invisible.push(...keysBelow(folder).map((key) => ({ key, reason })));
    else invisible.push(...findInvisible(folder, platform));
  }
  for (const [name, key] of [...files].sort(([one], [other]) => inKeyOrder(one, other))) {
    if (isJunkName(name)) continue;
    const reason = invalidNameReason(name, platform) ?? takeName(taken, name, 'file');
    if (reason) invisible.push({ key, reason });
  }
  return invisible;
}

function keysBelow({ folders, files }: Folder): string[] {
  return [...[...folders.values()].flatMap(keysBelow), ...files.values()];
}
