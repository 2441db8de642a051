import type { HistoryScan, PastFolderView, PastObject } from '@corvane/bridge/history/timeTravel.ts';
import { FirstItems, firstInOrder } from '../../async/firstInOrder.ts';
import type { SnapshotEntry } from './versionSnapshot.ts';

/** How many folders and objects the window gets: more would slow it down. */
const mostRows = 2000;

/** One level of a bucket at a moment, made of all that was there. */
export class FolderView {
  readonly #prefix: string;
  readonly #delimiter: string;
  readonly #compare = new Intl.Collator().compare;
  readonly #folders = new Set<string>();
  readonly #objects = new FirstItems<{ name: string; entry: SnapshotEntry }>(mostRows, (one, other) =>
    this.#compare(one.name, other.name),
  );
  #objectCount = 0;

  constructor(prefix: string, delimiter: string) {
    this.#prefix = prefix;
    this.#delimiter = delimiter;
  }

  /** A folder was there when anything in it was. */
  add(key: string, entry: SnapshotEntry): void {
    const prefix = this.#prefix;
    // The folder's own marker is no part of what is in it.
    if (!key.startsWith(prefix) || key === prefix) return;
    const cut = key.indexOf(this.#delimiter, prefix.length);
    if (cut >= 0) {
      this.#folders.add(key.slice(prefix.length, cut + this.#delimiter.length));
      return;
    }
    this.#objectCount += 1;
    this.#objects.add({ name: key.slice(prefix.length), entry });
  }

  /** Its first rows, folders before objects. */
  async show(): Promise<Omit<PastFolderView, keyof HistoryScan>> {
    const folders = await firstInOrder(this.#folders, mostRows, this.#compare);
    return {
      folders: folders.map((displayName) => ({ key: this.#prefix + displayName, displayName })),
      folderCount: this.#folders.size,
      objects: this.#objects
        .sorted()
        .slice(0, mostRows - folders.length)
        .map(({ name, entry }) => ({ key: this.#prefix + name, displayName: name, ...describe(entry) })),
      objectCount: this.#objectCount,
    };
  }
}

function describe({ versionId, size, storageClass, lastModified }: SnapshotEntry) {
  const time = lastModified ? new Date(lastModified).toISOString() : undefined;
  return { versionId, size, storageClass, lastModified: time } satisfies Partial<PastObject>;
}
