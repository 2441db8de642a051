import { lstat, opendir, realpath, stat } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { extractAwsErrorCode, hasCode } from '../../errors/awsErrors.ts';
import { readMountPoints } from './mountPoints.ts';
import { syncRootIdentityError } from './syncRoot.ts';

/** Has a code of its own: the cause's, of a network drive, could be taken for the bucket's. */
export class LocalFileInDoubtError extends Error {
  readonly code = 'LocalFileInDoubt';
  readonly reason: string;

  constructor(reason: string) {
    super(`Could not check local file (${reason}); remote delete skipped`);
    this.reason = reason;
  }
}

/** Composed names, with each name as the file system has it. */
type Listing = Map<string, string>;

/**
 * Tells whether paths are in a folder at the moment. Checks share what was read just before: a small folder is read almost each
 * time, a huge one once for thousands of paths.
 */
export class LocalPathPresence {
  readonly #root: string;
  readonly #getDrives: () => string[];
  readonly #patience: number;
  readonly #listings = new Map<string, { names: Promise<Listing>; until: number }>();

  /**
   * `getDrives` tells where other drives were mounted below it when they were last seen. With a `patience` of 10, what took a
   * second to read is good for ten.
   */
  constructor(root: string, getDrives: () => string[], patience = 10) {
    this.#root = root;
    this.#getDrives = getDrives;
    this.#patience = patience;
  }

  /**
   * Takes a path below the folder, that of a folder with a slash at its end. Its case counts, also on drives that take "Foo" for
   * "foo". Fails in any doubt, such as after the drive was pulled out: what cannot be read must not count as deleted.
   */
  async isPresent(relPath: string): Promise<boolean> {
    return (await this.find(relPath)) !== undefined;
  }

  /** Answers the path as the file system has it; otherwise does as `isPresent`. */
  async find(relPath: string): Promise<string | undefined> {
    const path = await this.#find(relPath);
    if (!path) await this.assertMounted(relPath);
    return path;
  }

  async #find(relPath: string): Promise<string | undefined> {
    let path = this.#root;
    for (const name of relPath.split('/').filter(Boolean)) {
      const found = (await this.#list(path)).get(name.normalize());
      if (found === undefined) return undefined;
      path = join(path, found);
    }
    const entry = await lstat(path).catch(refuse);
    const isOther = relPath.endsWith('/') ? entry.isFile() : entry.isDirectory();
    return isOther ? undefined : path;
  }

  /** Fails for a path in a folder whose drive is not mounted: what is there now is not what was synced. */
  async assertMounted(relPath: string): Promise<void> {
    for (const drive of this.#getDrives()) {
      if (!relPath.startsWith(`${drive}/`)) continue;
      const path = join(this.#root, drive);
      const device = await findDevice(path);
      const isFolder = device !== undefined && device === (await findDevice(dirname(path)));
      if (isFolder && !readMountPoints().has(await realpath(path)))
        throw new LocalFileInDoubtError('NOT_MOUNTED');
    }
  }

  #list(folder: string): Promise<Listing> {
    const began = performance.now();
    const known = this.#listings.get(folder);
    if (known && began < known.until) return known.names;
    if (this.#listings.size >= 1000) this.#listings.clear();
    const names = folder === this.#root ? this.#readRoot() : this.#read(folder);
    const listing = { names, until: Number.POSITIVE_INFINITY };
    this.#listings.set(folder, listing);
    const end = () => {
      const now = performance.now();
      listing.until = now + (now - began) * this.#patience;
    };
    names.then(end, end);
    return names;
  }

  async #read(folder: string): Promise<Listing> {
    try {
      return await readListing(folder);
    } catch (error) {
      if (!hasCode(error, 'ENOENT', 'ENOTDIR')) refuse(error);
      // Perhaps the folder's whole drive has gone.
      await this.#readRoot();
      return new Map();
    }
  }

  async #readRoot(): Promise<Listing> {
    const listing = await readListing(this.#root).catch((error) => refuse(error, rootFaults));
    // A drive that is not mounted leaves an empty folder in its place.
    if (await syncRootIdentityError(this.#root, true)) throw new LocalFileInDoubtError('ROOT_EMPTY');
    return listing;
  }
}

const rootFaults: Record<string, string> = { ENOENT: 'ROOT_MISSING', ENOTDIR: 'ROOT_NOT_DIRECTORY' };

async function readListing(folder: string): Promise<Listing> {
  const listing: Listing = new Map();
  // In portions: 100,000 names at once would hold everything up.
  for await (const { name } of await opendir(folder, { bufferSize: 1000 }))
    listing.set(name.normalize(), name);
  return listing;
}

async function findDevice(folder: string): Promise<number | undefined> {
  try {
    return (await stat(folder)).dev;
  } catch (error) {
    return hasCode(error, 'ENOENT', 'ENOTDIR') ? undefined : refuse(error);
  }
}

function refuse(error: unknown, names: Record<string, string> = {}): never {
  const code = extractAwsErrorCode(error);
  throw new LocalFileInDoubtError(names[code] ?? code);
}
