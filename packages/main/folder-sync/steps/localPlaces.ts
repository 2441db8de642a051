import type { Dirent, Stats } from 'node:fs';
import { lstat, readdir, realpath } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { inLanes } from '../../async/inLanes.ts';
import { isInside } from '../../disk/isInside.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import type { LocalPathPresence } from '../scan/localPathPresence.ts';

/**
 * What is at the place of an object in a profile's folder. `path` is where it really lies, also if links lead there. `taken`: the
 * drive holds another file or folder there, such as one whose name differs in case only, or a file where its folder should be.
 * `refused`: nothing may ever be written there.
 */
export type LocalPlace =
  | { kind: 'file'; path: string; stats: Stats; link?: FollowedLink | undefined }
  | { kind: 'folder'; path: string; link?: FollowedLink | undefined }
  | { kind: 'free'; path: string }
  | { kind: 'taken'; isRespelled: boolean; fileAbove?: string }
  | { kind: 'refused'; reason: string };

/** The first link on the way to what was found: that is known by another path, too, and must not go with this one. */
export interface FollowedLink {
  /** Below the profile's folder. */
  relPath: string;
  path: string;
}

type Listing = ReadonlyMap<string, Dirent>;

/** How many folders are remembered. */
const mostListings = 1000;
/** How many are listed side by side. */
const lanes = 8;

/**
 * Finds the places of objects below a profile's folder. Object keys come from outside: none leads out of the folder, neither by
 * its name nor through a link. Each folder is listed once.
 */
export class LocalPlaces {
  readonly #root: string;
  readonly #followsLinks: boolean;
  readonly #presence: Pick<LocalPathPresence, 'assertMounted'>;
  readonly #listings = new Map<string, Promise<Listing>>();
  readonly #contained = new Map<string, Promise<boolean>>();
  #realRoot: Promise<string> | undefined;

  constructor(
    { localPath, symlinkPolicy }: Pick<FolderSyncProfile, 'localPath' | 'symlinkPolicy'>,
    presence: Pick<LocalPathPresence, 'assertMounted'>,
  ) {
    this.#root = localPath;
    this.#followsLinks = symlinkPolicy === 'follow-internal';
    this.#presence = presence;
  }

  /** Takes a composed path, that of a folder with a slash at its end. Fails when it cannot be told. */
  async find(relPath: string): Promise<LocalPlace> {
    const names = relPath.replace(/\/$/, '').split('/');
    const reason = faultOf(names);
    if (reason) return { kind: 'refused', reason };
    let folder = this.#root;
    let link: FollowedLink | undefined;
    for (const [index, name] of names.entries()) {
      const entry = await this.#findEntry(folder, name);
      if (!entry) return await this.#judgeFree(relPath, folder, names.slice(index));
      const path = join(folder, entry.name);
      const reached = names.slice(0, index + 1).join('/');
      if (entry.isSymbolicLink()) {
        const target = this.#followsLinks ? await realpath(path).catch(() => undefined) : undefined;
        if (!target || !isInside(await this.#findRealRoot(), target))
          return { kind: 'refused', reason: 'a link is in its place' };
        folder = target;
        link ??= { relPath: reached, path };
      } else folder = path;
      const isLast = index === names.length - 1;
      if (isLast) return await this.#judge(folder, link);
      if (!entry.isDirectory() && !entry.isSymbolicLink())
        return { kind: 'taken', isRespelled: false, fileAbove: reached };
    }
    return { kind: 'folder', path: folder };
  }

  /** Answers the paths at which something is that is spelled so. For that, each folder is listed. */
  async findPresent(relPaths: readonly string[]): Promise<ReadonlySet<string>> {
    const present = new Set<string>();
    const folders = Map.groupBy(relPaths, (path) =>
      path.slice(0, path.lastIndexOf('/', path.length - 2) + 1),
    );
    await inLanes(lanes, folders, async ([folder, paths]) => {
      const listing = await this.#listBelow(folder);
      for (const path of paths) {
        const name = path.slice(folder.length, path.endsWith('/') ? -1 : undefined);
        if (listing?.has(name)) present.add(path);
      }
    });
    return present;
  }

  /** Whether a path that `find` has answered still lies where it seems to: links may have come since. */
  isContained(path: string): Promise<boolean> {
    const known = this.#contained.get(path) ?? this.#lookWhetherContained(path);
    this.#contained.set(path, known);
    return known;
  }

  /** Whether no link leads to a folder by now: what lies behind one may be received, but not deleted. */
  async isDirect(path: string): Promise<boolean> {
    const root = await this.#findRealRoot();
    const real = await realpath(path).catch(() => undefined);
    return real?.normalize() === path.replace(this.#root, () => root).normalize();
  }

  async #lookWhetherContained(path: string): Promise<boolean> {
    if (!this.#followsLinks) return await this.isDirect(path);
    const root = await this.#findRealRoot();
    const real = await realpath(path).catch(() => undefined);
    return real !== undefined && (real === root || isInside(root, real));
  }

  async #judge(path: string, link: FollowedLink | undefined): Promise<LocalPlace> {
    const stats = await lstat(path).catch((error) => {
      if (hasCode(error, 'ENOENT', 'ENOTDIR')) return undefined;
      throw error;
    });
    if (!stats) return { kind: 'free', path };
    if (stats.isFile()) return { kind: 'file', path, stats, link };
    return stats.isDirectory() ? { kind: 'folder', path, link } : { kind: 'taken', isRespelled: false };
  }

  /** No name is there that is spelled so. The drive may still take it for another one that is. */
  async #judgeFree(relPath: string, folder: string, names: string[]): Promise<LocalPlace> {
    const spellings = spellingsOf(join(folder, names[0]!));
    const found = await Promise.all(spellings.map((path) => lstat(path).catch(() => undefined)));
    if (found.some(Boolean)) {
      // The file may have come since the folder was listed.
      this.#listings.delete(folder);
      const entry = await this.#findEntry(folder, names[0]!);
      return entry ? await this.find(relPath) : { kind: 'taken', isRespelled: true };
    }
    await this.#presence.assertMounted(relPath);
    return { kind: 'free', path: join(folder, ...names) };
  }

  /** Takes a path below the root with a slash at its end, or none for that. Answers nothing where there is no such folder. */
  async #listBelow(relPath: string): Promise<Listing | undefined> {
    let folder = this.#root;
    for (const name of relPath.split('/').slice(0, -1)) {
      const entry = await this.#findEntry(folder, name);
      if (!entry) return undefined;
      folder = join(folder, entry.name);
    }
    return await this.#list(folder);
  }

  async #findEntry(folder: string, name: string): Promise<Dirent | undefined> {
    return (await this.#list(folder)).get(name);
  }

  #list(folder: string): Promise<Listing> {
    const known = this.#listings.get(folder);
    if (known) return known;
    if (this.#listings.size >= mostListings) this.#listings.clear();
    const listing = readListing(folder);
    this.#listings.set(folder, listing);
    listing.catch(() => this.#listings.delete(folder));
    return listing;
  }

  #findRealRoot(): Promise<string> {
    this.#realRoot ??= realpath(this.#root);
    return this.#realRoot;
  }
}

/** A path, and the same with its last name in the other Unicode form: most drives take that for another name. */
export function spellingsOf(path: string): string[] {
  const other = join(dirname(path), basename(path).normalize('NFD'));
  return other === path ? [path] : [path, other];
}

async function readListing(folder: string): Promise<Listing> {
  const entries = await readdir(folder, { withFileTypes: true }).catch((error) => {
    if (hasCode(error, 'ENOENT', 'ENOTDIR')) return [];
    throw error;
  });
  return new Map(entries.map((entry) => [entry.name.normalize(), entry]));
}

const reservedNames = /^(con|prn|aux|nul|com[1-9]|lpt[1-9])(\.|$)/i;

/** Why a path that an object's key names can be that of no file here. */
function faultOf(names: readonly string[], platform = process.platform): string | undefined {
  if (names.some((name) => name === '..' || name === '.' || name === ''))
    return 'its name has empty parts or parts of dots';
  if (names.some((name) => name.includes('\0'))) return 'its name has a character that no file name has';
  if (platform !== 'win32') return undefined;
  const isOdd = (name: string) =>
    // biome-ignore lint/suspicious/noControlCharactersInRegex: Windows forbids them.
    /[<>:"|?*\\\x00-\x1f]/.test(name) || /[. ]$/.test(name) || reservedNames.test(name);
  return names.some(isOdd) ? 'Windows allows no file of its name' : undefined;
}
