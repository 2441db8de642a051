import { lstat, opendir } from 'node:fs/promises';
import { join } from 'node:path';
import { extractAwsErrorCode, hasCode } from '../../awsErrors.ts';
import { codedError } from '../../codedError.ts';
import { syncRootIdentityError } from './syncRoot.ts';

/** Composed names, with each name as the file system has it. */
type Listing = Map<string, string>;

/**
 * Tells whether paths are in a folder at the moment. Checks that are made within a moment share what they have read: each
 * folder is read once for thousands of paths.
 */
export class LocalPathPresence {
  readonly #root: string;
  readonly #moment: number;
  #listings = new Map<string, Promise<Listing>>();
  #began = Number.NEGATIVE_INFINITY;

  /** `moment` is in milliseconds. */
  constructor(root: string, moment = 1000) {
    this.#root = root;
    this.#moment = moment;
  }

  /**
   * Takes a path below the folder, that of a folder with a slash at its end. Its case counts, also on drives that take "Foo" for
   * "foo". Fails in any doubt, such as after the drive was pulled out: what cannot be read must not count as deleted.
   */
  async isPresent(relPath: string): Promise<boolean> {
    return (await this.find(relPath)) !== undefined;
  }

  /** The same, but answers the path as the file system has it. */
  async find(relPath: string): Promise<string | undefined> {
    if (performance.now() - this.#began > this.#moment) {
      this.#began = performance.now();
      this.#listings = new Map();
    }
    const listings = this.#listings;
    let path = this.#root;
    for (const name of relPath.split('/').filter(Boolean)) {
      const found = (await this.#list(path, listings)).get(name.normalize());
      if (found === undefined) return undefined;
      path = join(path, found);
    }
    const entry = await lstat(path).catch(refuse);
    const isOther = relPath.endsWith('/') ? entry.isFile() : entry.isDirectory();
    return isOther ? undefined : path;
  }

  #list(folder: string, listings: Map<string, Promise<Listing>>): Promise<Listing> {
    const listing = listings.get(folder) ?? (folder === this.#root ? this.#readRoot() : this.#read(folder));
    listings.set(folder, listing);
    return listing;
  }

  async #read(folder: string): Promise<Listing> {
    try {
      return await readListing(folder);
    } catch (error) {
      if (!hasCode(error, 'ENOENT', 'ENOTDIR')) refuse(error);
      // Perhaps its whole drive is.
      await this.#readRoot();
      return new Map();
    }
  }

  async #readRoot(): Promise<Listing> {
    const listing = await readListing(this.#root).catch((error) => refuse(error, rootFaults));
    // A drive that is not mounted leaves an empty folder in its place.
    if (await syncRootIdentityError(this.#root, true)) throw inDoubt('ROOT_EMPTY');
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

function refuse(error: unknown, names: Record<string, string> = {}): never {
  const code = extractAwsErrorCode(error);
  throw inDoubt(names[code] ?? code);
}

/** Its own code is not that of the cause: of a network drive, that could be taken for the bucket's. */
function inDoubt(reason: string): Error {
  return codedError('LocalFileInDoubt', `Could not check local file (${reason}); remote delete skipped`);
}
