import { type Dirent, readdirSync, realpathSync, type Stats, statSync } from 'node:fs';
import { resolve, sep } from 'node:path';
import type { LinkedFolders } from '@corvane/bridge/folder-sync/profile.ts';
import { isIn } from '../../disk/findAround.ts';
import type { HashCacheEntry } from '../store/hashCacheEntry.ts';
import { LocalWalkError } from './localWalkError.ts';
import { readMountPoints } from './mountPoints.ts';
import { PathPatterns } from './pathPatterns.ts';
import type { ScannedProfile } from './scanFolder.ts';
import { realPathOf, statusOf, unlessGone, unlinkedStatusOf } from './unlessGone.ts';

/** How many files one run takes, which bounds its memory. */
export const FOLDER_SYNC_MAX_FILES_CAP = 5_000_000;

/** How many linked folders are named. */
const mostNamed = 3;

export interface FoundFile {
  path: string;
  size: number;
  mtimeMs: number;
  ctimeMs: number;
  /** What is known of the file. */
  cached?: HashCacheEntry;
}

interface Folder {
  /** Below the root, as the file system has it, with a slash at its end. */
  name: string;
  /** Where the folder really lies, with a separator at its end. */
  realPath: string;
  /** Whether the folder is noted when it is empty. */
  isNoted: boolean;
  /** The device of the folder around it, unless the walk starts here. */
  outerDevice?: number;
}

/**
 * Looks at every file below a profile's folder, without a break: it is for a thread of its own. Fails with a `LocalWalkError`
 * when anything cannot be read.
 */
export function walkFolder(
  profile: ScannedProfile,
  knownDrives: readonly string[],
  limit = FOLDER_SYNC_MAX_FILES_CAP,
): FolderWalk {
  const walk = new FolderWalk(profile, knownDrives, limit);
  walk.run(profile.symlinkPolicy === 'follow-internal');
  return walk;
}

/** What is in a folder. All paths are below it, composed (NFC) and with slashes. */
export class FolderWalk {
  readonly files = new Map<string, FoundFile>();
  /** The paths of empty folders, with slashes at their ends. */
  readonly emptyFolders = new Set<string>();
  /** What could not be looked into: it was gone a moment later, or is not mounted. */
  readonly unread = new Set<string>();
  /** Links that were not followed. */
  readonly links = new Set<string>();
  /** The links' paths as the file system has them. */
  readonly #linkNames: string[] = [];
  /** Folders where other drives are mounted, or were when they were last seen. */
  readonly drives = new Set<string>();
  /** New drives: what is known below them is about the files that they hide. */
  readonly newDrives = new Set<string>();
  /** Folders where a drive was mounted that are nothing but folders now. */
  readonly unmounted = new Set<string>();
  /** Files that were left out because another one has the same name in another Unicode form. */
  readonly collisions: string[] = [];
  /** Files and folders whose names are no text, so that no path leads to them. */
  readonly misnamed: string[] = [];
  /** There are more files than the limit. */
  truncated = false;
  readonly #root: string;
  readonly #realRoot: string;
  readonly #patterns: PathPatterns;
  readonly #knownDrives: ReadonlySet<string>;
  readonly #mountPoints = readMountPoints();
  readonly #limit: number;
  /** The real paths of folders. */
  readonly #visited = new Set<string>();

  constructor(profile: ScannedProfile, knownDrives: readonly string[], limit: number) {
    this.#root = withSeparator(profile.localPath);
    this.#patterns = new PathPatterns(profile);
    this.#knownDrives = new Set(knownDrives);
    this.#limit = limit;
    this.#realRoot = withSeparator(this.#read('', (path) => realpathSync.native(path)));
  }

  run(followsLinks: boolean): void {
    const links = this.#walk({ name: '', realPath: this.#realRoot, isNoted: true });
    // At last, so that what can also be reached without them keeps its own name.
    if (followsLinks) this.#follow(links);
    else for (const name of links) this.#skip(name);
    for (const path of this.#knownDrives) if (isIn(this.unread, path)) this.drives.add(path);
  }

  /** Finds the links that lead to folders. A drive that does not answer holds this up. */
  findLinkedFolders(): LinkedFolders {
    const paths = this.#linkNames
      .filter((name) => isFolder(this.#root + name))
      .map((name) => name.normalize())
      .filter((path) => !this.#patterns.matchesExclude(`${path}/__folder__`))
      .sort((one, other) => depthOf(one) - depthOf(other) || (one < other ? -1 : 1));
    return { total: paths.length, first: paths.slice(0, mostNamed) };
  }

  #skip(link: string): void {
    this.links.add(link.normalize());
    this.#linkNames.push(link);
  }

  /** Answers the links on the way. */
  #walk(start: Folder): string[] {
    const folders = [start];
    const links: string[] = [];
    while (folders.length > 0) {
      const folder = folders.pop()!;
      if (this.#visited.has(folder.realPath)) continue;
      this.#visited.add(folder.realPath);
      let isEmpty = folder.isNoted;
      const found = this.#open(folder);
      if (!found) continue;
      for (const entry of found.entries) {
        const name = folder.name + entry.name;
        const path = name.normalize();
        if (this.#patterns.matchesExclude(path)) continue;
        if (this.files.size >= this.#limit) {
          this.truncated = true;
          return [];
        }
        if (entry.isSymbolicLink()) links.push(name);
        else if (entry.isDirectory()) {
          // Where all that a folder could hold is excluded, it is not missed.
          const isWanted = !this.#patterns.matchesExclude(`${path}/__folder__`);
          if (isWanted) isEmpty = false;
          const realPath = folder.realPath + entry.name + sep;
          folders.push({
            name: `${name}/`,
            realPath,
            isNoted: folder.isNoted && isWanted,
            outerDevice: found.device,
          });
        } else if (entry.isFile() && this.#patterns.matchesInclude(path)) {
          isEmpty = false;
          const stats = this.#read(name, unlinkedStatusOf);
          if (stats?.isFile()) this.#add(name, stats);
          else this.#miss(name);
        }
      }
      if (isEmpty && folder.name) this.emptyFolders.add(folder.name.normalize());
    }
    return links;
  }

  /** Answers nothing when the folder has gone, or is the place of a drive that is not mounted. */
  #open({ name, realPath, outerDevice }: Folder): { entries: Dirent[]; device: number } | undefined {
    const look = (path: string) => {
      const entries = readdirSync(path, { withFileTypes: true });
      // The device is asked for only now, as the drive may have gone before it was listed.
      return { entries, device: statSync(path).dev };
    };
    const found = this.#read(name, name ? unlessGone(look) : look);
    const path = name.slice(0, -1).normalize();
    if (!found) {
      this.#miss(path);
      return undefined;
    }
    const isInner = outerDevice !== undefined;
    if (isInner && (found.device !== outerDevice || this.#mountPoints.has(resolve(realPath)))) {
      this.drives.add(path);
      if (!this.#knownDrives.has(path)) this.newDrives.add(path);
    } else if (this.#knownDrives.has(path)) {
      this.unmounted.add(path);
      this.unread.add(path);
      return undefined;
    }
    return found;
  }

  #follow(links: string[]): void {
    for (const name of links.sort()) {
      const target = this.#read(name, realPathOf);
      const realPath = target && withSeparator(target);
      if (!realPath?.startsWith(this.#realRoot)) {
        this.#skip(name);
        if (target)
          console.warn(
            `[folderSyncEngine] Skipping symlink that escapes sync root: ${this.#root}${name} -> ${target}`,
          );
        continue;
      }
      const stats = this.#read(name, statusOf);
      if (stats?.isDirectory()) this.#follow(this.#walk({ name: `${name}/`, realPath, isNoted: false }));
      else if (stats?.isFile() && this.#patterns.matchesInclude(name.normalize())) this.#add(name, stats);
    }
  }

  #add(name: string, { size, mtimeMs, ctimeMs }: Stats): void {
    const path = name.normalize();
    const file = { path: this.#root + name, size, mtimeMs, ctimeMs };
    const other = this.files.get(path);
    if (other) this.collisions.push(path);
    // The newer file counts, and always the same one.
    const isFirst =
      !other || mtimeMs > other.mtimeMs || (mtimeMs === other.mtimeMs && file.path < other.path);
    if (isFirst) this.files.set(path, file);
  }

  #miss(name: string): void {
    const path = name.normalize();
    this.unread.add(path);
    // The sign stands for bytes that are no text.
    if (path.includes('\uFFFD')) this.misnamed.push(path);
  }

  #read<Result>(name: string, read: (path: string) => Result): Result {
    const path = this.#root + name;
    try {
      return read(path);
    } catch (error) {
      throw new LocalWalkError(resolve(path), error);
    }
  }
}

/** Whether a path is that of a folder; false for what cannot be reached. */
function isFolder(path: string): boolean {
  try {
    return statSync(path, { throwIfNoEntry: false })?.isDirectory() ?? false;
  } catch {
    return false;
  }
}

const depthOf = (path: string) => path.split('/').length;

function withSeparator(path: string): string {
  return path.endsWith(sep) ? path : path + sep;
}
