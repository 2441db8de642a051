/*
 * Does the file system work behind the open and save dialogs: it finds where to begin, lists and
 * completes paths, makes folders and checks a name before saving. `findStart` and `findPlaces`
 * give starting points, and `chooserRequests` builds the answers to a page, bound to one dialog by
 * its arguments. What the user can mend comes back as a refusal or a question and leaves the
 * dialog open; `settle` is reached by choosing, by a save that passed its checks and by
 * cancelling.
 */
import { constants } from 'node:fs';
import { access, lstat, mkdir } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, dirname, join, resolve, sep } from 'node:path';
import { findDrives } from './drives.ts';
import { listFolder, readDetails } from './listFolder.ts';
import type {
  ChooserContent,
  ChooserRequests,
  FileToSave,
  Found,
  Place,
  Refusal,
  TypedPath,
} from './messages.ts';
import { nameProblem, withExtension } from './names.ts';
import { readTypedPath, splitTypedPath } from './typedPath.ts';
import { findUserFolders, isFolder } from './userFolders.ts';

/** What was chosen, and in which folder. */
export interface Choice {
  folder: string;
  paths: string[];
}

/** Answers the requests of a chooser's page; `settle` is called with the user's choice, or with nothing. */
export function chooserRequests(
  select: ChooserContent['select'],
  lastFolder: string | undefined,
  settle: (choice?: Choice) => void,
): ChooserRequests {
  return {
    places: () => findPlaces(lastFolder),
    list: listFolder,
    details: ({ folder, names }) => readDetails(folder, names),
    find: (typed) => find(typed, select === 'save'),
    complete,
    makeFolder,
    choose({ folder, names }) {
      // Without names the folder itself is the choice: for `/a` and no names, paths is [`/a`], and
      // for `/a` with `x` it is [`/a/x`].
      settle({ folder, paths: names.length > 0 ? names.map((name) => join(folder, name)) : [folder] });
    },
    async save(file) {
      const checked = await checkFile(file);
      // Only a path that may be written comes back as a string; an object is for the page to show,
      // and nothing is settled.
      if (typeof checked === 'object') return checked;
      settle({ folder: file.folder, paths: [checked] });
      return 'saved';
    },
    cancel: () => settle(),
  };
}

/** Where a chooser begins: at the proposed path as far as it exists, else in the last folder or the home folder. */
export async function findStart(
  proposed: string | undefined,
  lastFolder: string | undefined,
  saving: boolean,
): Promise<Found> {
  const usual = lastFolder && (await isFolder(lastFolder)) ? lastFolder : homedir();
  if (!proposed) return { folder: usual };
  const path = resolve(usual, proposed);
  // Asks the proposed text and not `path`, because `resolve` drops a separator at the end.
  const isWhole = saving ? proposed.endsWith('/') || proposed.endsWith(sep) : await isFolder(path);
  if (isWhole) return { folder: await nearestFolder(path) };
  return { folder: await nearestFolder(dirname(path)), name: basename(path) };
}

async function nearestFolder(path: string): Promise<string> {
  if (await isFolder(path)) return path;
  const parent = dirname(path);
  // The root is its own parent, which ends the climb; a drive that is gone leads to the home
  // folder.
  return parent === path ? homedir() : nearestFolder(parent);
}

/** The folders from which most ways begin; among them the one used last. */
export async function findPlaces(lastFolder: string | undefined): Promise<Place[]> {
  const [userFolders, drives] = await Promise.all([findUserFolders(), findDrives()]);
  const places: Place[] = [
    { kind: 'home', name: 'Home', folder: homedir() },
    ...[...userFolders].map(([kind, folder]) => ({ kind, name: nameOf(folder), folder })),
    ...drives,
  ];
  // A last folder that is among the places already is not shown twice.
  if (!lastFolder || places.some(({ folder }) => folder === lastFolder)) return places;
  return [{ kind: 'recent', name: nameOf(lastFolder), folder: lastFolder }, ...places];
}

/** A folder's own name; a drive has none but its path. */
function nameOf(folder: string): string {
  return basename(folder) || folder;
}

async function find({ folder, typed }: TypedPath, mayBeNew: boolean): Promise<Found | null> {
  const path = readTypedPath(typed, folder);
  if (await isFolder(path)) return { folder: path };
  const found = { folder: dirname(path), name: basename(path) };
  // For saving, the folder has to exist and the file need not; for opening, the path itself must
  // be there.
  const isThere = mayBeNew ? await isFolder(found.folder) : await exists(path);
  return isThere ? found : null;
}

async function complete({ folder, typed }: TypedPath): Promise<string | null> {
  const { folder: typedFolder, begin } = splitTypedPath(typed);
  if (!begin) return null;
  // With no folder typed, the one that is shown gets searched.
  const listing = await listFolder(readTypedPath(typedFolder || '.', folder));
  if (listing.state !== 'listed') return null;
  const fits = (name: string) => name.toLowerCase().startsWith(begin.toLowerCase());
  const [inner] = listing.folders.filter(fits).sort();
  // A fitting folder wins over any file, and its separator lets the user type on inside it. With
  // Photos and phone.txt, `ph` gives Photos and `phon` gives phone.txt.
  const [name] = inner === undefined ? listing.files.filter(fits).sort() : [inner + sep];
  // The folder part stays as it was typed; the begun name takes the spelling on the disk.
  return name === undefined ? null : typedFolder + name;
}

async function makeFolder({
  folder,
  name,
}: {
  folder: string;
  name: string;
}): Promise<{ folder: string } | Refusal> {
  const refused = nameProblem(name);
  if (refused) return { refused };
  try {
    const path = join(folder, name);
    // Not recursive: a recursive mkdir would pass over an existing folder in silence, and EEXIST
    // would not be told below.
    await mkdir(path);
    return { folder: path };
  } catch (error) {
    const { code, message } = error as NodeJS.ErrnoException;
    if (code === 'EEXIST') return { refused: `There is a “${name}” already.` };
    return { refused: isForbidden(code) ? 'You have no permission to make a folder here.' : message };
  }
}

/** The path to write, or what speaks against it. */
async function checkFile({
  folder,
  name: given,
  extensions,
  replace,
}: FileToSave): Promise<string | { exists: string } | Refusal> {
  const name = withExtension(given, extensions);
  // The name as given is judged first, so that a complaint is about what the user typed rather
  // than about the extended name.
  const refused = nameProblem(given) ?? nameProblem(name);
  if (refused) return { refused };
  const path = join(folder, name);
  if (await isFolder(path)) return { refused: `“${name}” is a folder. Choose another name.` };
  if (!(await isFolder(folder))) return { refused: 'This folder is not there any more.' };
  try {
    await access(folder, constants.W_OK);
  } catch {
    return { refused: 'You have no permission to save in this folder.' };
  }
  // Without consent to replace, the full name goes back for the page to ask about; a second
  // request with `replace` then gets the path.
  return !replace && (await exists(path)) ? { exists: name } : path;
}

async function exists(path: string): Promise<boolean> {
  // `lstat` does not follow links, so one that leads nowhere counts as there. So does a path that
  // cannot be looked at for another reason, such as a missing permission: only the two codes below
  // mean that nothing is there.
  return lstat(path).then(
    () => true,
    ({ code }) => code !== 'ENOENT' && code !== 'ENOTDIR',
  );
}

function isForbidden(code: string | undefined): boolean {
  return code === 'EACCES' || code === 'EPERM' || code === 'EROFS';
}
