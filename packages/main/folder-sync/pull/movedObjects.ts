import { inLanes } from '../../async/inLanes.ts';
import { findObject } from '../../s3/findObject.ts';
import { seemsUnchanged } from '../scan/hashEntries.ts';
import type { PullScope } from '../steps/pullScope.ts';
import { renameNote, renameNoteOf } from '../steps/renameNote.ts';
import { keyOf } from '../steps/step.ts';
import type { HashCacheEntry } from '../store/hashCacheEntry.ts';

/** How many objects are asked side by side. */
const lanes = 8;

/** Finds where objects are now that another computer has renamed. */
export class MovedObjects {
  readonly #scope: PullScope;
  readonly #known: ReadonlyMap<string, HashCacheEntry>;
  #pathsByMd5: Map<string, string[]> | undefined;
  /** By the MD5 of the content: the paths of objects by what these tell of their former names. */
  readonly #moved = new Map<string, Promise<ReadonlyMap<string, string>>>();

  /** `known` is what is known of all files now, with those that have just arrived. */
  constructor(scope: PullScope, known: ReadonlyMap<string, HashCacheEntry>) {
    this.#scope = scope;
    this.#known = known;
  }

  /** Answers the new path of an object that is gone, if its content is there in the folder, too. */
  async find(relPath: string, { md5, eTag }: HashCacheEntry): Promise<string | undefined> {
    const moved = this.#moved.get(md5) ?? this.#look(md5);
    this.#moved.set(md5, moved);
    return (await moved).get(renameNoteOf(keyOf(this.#scope, relPath), eTag));
  }

  async #look(md5: string): Promise<ReadonlyMap<string, string>> {
    this.#pathsByMd5 ??= groupByMd5(this.#known);
    const { client, profile, places } = this.#scope;
    const paths = new Map<string, string>();
    await inLanes(lanes, this.#pathsByMd5.get(md5) ?? [], async (path) => {
      const place = await places.find(path);
      if (place.kind !== 'file' || !seemsUnchanged(place.stats, this.#known.get(path)!)) return;
      const found = await findObject(client, profile.bucketName, keyOf(this.#scope, path));
      const note = found?.Metadata?.[renameNote];
      if (note) paths.set(note, path);
    });
    return paths;
  }
}

function groupByMd5(known: ReadonlyMap<string, HashCacheEntry>): Map<string, string[]> {
  const paths = new Map<string, string[]>();
  for (const [path, { md5 }] of known) {
    const same = paths.get(md5);
    if (same) same.push(path);
    else paths.set(md5, [path]);
  }
  return paths;
}
