import { setImmediate as nextTurn } from 'node:timers/promises';
import type { Database } from '../../sqlite/database.ts';
import type { Sql } from '../../sqlite/sql.ts';
import type { DriveItem } from '../items/item.ts';
import { parentIdOf } from '../items/itemIds.ts';
import type { ChangeHistory } from './changeHistory.ts';

/** What a listing of a folder has shown. */
export interface FolderListing {
  folderId: string;
  /** Of all its items, by their ids. */
  versions: ReadonlyMap<string, string>;
  /** Those whose changes are to be told. The operating system knows the others from the listing itself. */
  items: ReadonlyMap<string, DriveItem>;
  /** The items that have changed since it began: it may tell of an earlier state of them. */
  touched: ReadonlySet<string>;
  /** It has stopped before the end. */
  isPartial?: boolean;
  /** The operating system has asked for it. */
  isUsed?: boolean;
}

interface FolderRow {
  number: number;
  id: string;
  listed_at: number;
  last_used_at: number;
  size: number;
}

interface WatchLimits {
  folders: number;
  entries: number;
}

const usualLimits: WatchLimits = { folders: 256, entries: 100_000 };
/** In milliseconds. */
const longestUnused = 30 * 24 * 60 * 60 * 1000;

/**
 * The folders that the operating system has listed, as it has seen them: what differs from that later is told to it. Folders can
 * be large, so this is read and written in portions.
 */
export class WatchedFolders {
  readonly #db: Database;
  readonly #history: ChangeHistory;
  readonly #now: () => Date;
  readonly #limits: WatchLimits;
  /** Ends with the listing that is being compared: the next one waits for that. */
  #lastTurn: Promise<unknown> = Promise.resolve();

  constructor(db: Database, history: ChangeHistory, now: () => Date, limits = usualLimits) {
    this.#db = db;
    this.#history = history;
    this.#now = now;
    this.#limits = limits;
  }

  get count(): number {
    return this.#db.use((sql) => sql.get<{ count: number }>`SELECT count(*) AS count FROM folders`!.count);
  }

  /** The folder that was looked at longest ago comes first. */
  listByAge(): string[] {
    return this.#db.use((sql) =>
      sql.all<{ id: string }>`SELECT id FROM folders ORDER BY listed_at, number`.map(({ id }) => id),
    );
  }

  /** When a folder was shown last, in milliseconds; nothing when it is not watched. */
  listedAt(folderId: string): number | undefined {
    return this.#db.use((sql) => findFolder(sql, folderId)?.listed_at);
  }

  /** What was last shown of an item in its folder. */
  versionOf(id: string): string | undefined {
    return this.#db.use((sql) => {
      const folder = findFolder(sql, parentIdOf(id));
      return folder && readVersion(sql, folder.number, id);
    });
  }

  /** Notes what an item is like now, or without a version that it is gone. To be called within a change of the database. */
  note(sql: Sql, id: string, version?: string): void {
    const folder = findFolder(sql, parentIdOf(id));
    if (folder) writeVersion(sql, folder.number, id, version);
  }

  /** Compares a listing with what was shown before, and adds what has changed to the history. Answers how much has. */
  async apply(listing: FolderListing): Promise<number> {
    const turn = this.#lastTurn.then(() => this.#apply(listing));
    this.#lastTurn = turn.catch(() => {});
    return await turn;
  }

  /** Lets go of folders that the operating system has not listed for long. */
  async expire(): Promise<void> {
    const oldest = this.#now().getTime() - longestUnused;
    this.#db.use((sql) => sql.run`DELETE FROM folders WHERE last_used_at < ${oldest}`);
    await this.#cleanUp();
  }

  /** Lets go of a folder that was moved or deleted, and of all below it. To be called within a change of the database. */
  forget(sql: Sql, folderId: string): void {
    drop(sql, folderId);
  }

  async #apply(listing: FolderListing): Promise<number> {
    const { folderId, versions, items, touched, isPartial = false, isUsed = false } = listing;
    const now = this.#now().getTime();
    const before = this.#db.use((sql) => findFolder(sql, folderId));
    if (!before && versions.size > this.#limits.entries) return 0;
    const number = before?.number ?? this.#begin(folderId, now);
    let changes = 0;
    const tell = (sql: Sql, id: string, item?: DriveItem) => {
      changes++;
      this.#history.append(sql, id, item);
    };

    await this.#inPortions(versions, number, (sql, [id, version]) => {
      if (touched.has(id) || readVersion(sql, number, id) === version) return;
      writeVersion(sql, number, id, version);
      const item = before && items.get(id);
      if (item) tell(sql, id, item);
    });
    if (before && !isPartial) {
      await this.#inPortions(this.#eachEntry(number), number, (sql, id) => {
        if (versions.has(id) || touched.has(id)) return;
        writeVersion(sql, number, id);
        tell(sql, id);
        if (id.endsWith('/')) drop(sql, id);
      });
    }
    this.#db.change((sql) => {
      const { size } = sql.get<{ size: number }>`
        SELECT count(*) AS size FROM entries WHERE folder = ${number}`!;
      sql.run`UPDATE folders SET listed_at = ${now}, size = ${size} WHERE number = ${number}`;
      if (isUsed) sql.run`UPDATE folders SET last_used_at = ${now} WHERE number = ${number}`;
      this.#trim(sql);
    });
    await this.#cleanUp();
    return changes;
  }

  #begin(folderId: string, now: number): number {
    return this.#db.change((sql) => {
      sql.run`INSERT INTO folders (id, listed_at, last_used_at, size) VALUES (${folderId}, ${now}, ${now}, 0)`;
      return findFolder(sql, folderId)!.number;
    });
  }

  /** Stops when the folder is not watched any more. */
  async #inPortions<Entry>(
    entries: Iterable<Entry>,
    number: number,
    work: (sql: Sql, entry: Entry) => void,
  ): Promise<void> {
    for (const portion of portionsOf(entries)) {
      const isWatched = this.#db.change((sql) => {
        if (!sql.get`SELECT 1 FROM folders WHERE number = ${number}`) return false;
        for (const entry of portion) work(sql, entry);
        return true;
      });
      if (!isWatched) return;
      await nextTurn();
    }
  }

  *#eachEntry(number: number): Iterable<string> {
    let last = '';
    for (;;) {
      const rows = this.#db.use(
        (sql) => sql.all<{ id: string }>`
          SELECT id FROM entries WHERE folder = ${number} AND id > ${last} ORDER BY id LIMIT ${portion}`,
      );
      for (const { id } of rows) yield id;
      if (rows.length < portion) return;
      last = rows.at(-1)!.id;
    }
  }

  /** A folder that alone is too large goes by itself, and otherwise those that were not used for longest. */
  #trim(sql: Sql): void {
    const { folders: mostFolders, entries: mostEntries } = this.#limits;
    sql.run`DELETE FROM folders WHERE size > ${mostEntries}`;
    const rows = sql.all<FolderRow>`SELECT * FROM folders ORDER BY last_used_at DESC, number DESC`;
    let entries = 0;
    for (const [index, { number, size }] of rows.entries()) {
      entries += size;
      if (index < mostFolders && entries <= mostEntries) continue;
      sql.run`DELETE FROM folders WHERE number = ${number}`;
    }
  }

  /** Deletes what is left of folders that are not watched any more. */
  async #cleanUp(): Promise<void> {
    const left = this.#db.use((sql) => sql.all<{ folder: number }>`SELECT folder FROM dropped_folders`);
    for (const { folder } of left) {
      for (const ids of portionsOf(this.#eachEntry(folder))) {
        this.#db.change((sql) => {
          for (const id of ids) writeVersion(sql, folder, id);
        });
        await nextTurn();
      }
      this.#db.use((sql) => sql.run`DELETE FROM dropped_folders WHERE folder = ${folder}`);
    }
  }
}

/** So many entries take about a millisecond. */
const portion = 250;

function* portionsOf<Entry>(entries: Iterable<Entry>): Iterable<Entry[]> {
  let next: Entry[] = [];
  for (const entry of entries) {
    next.push(entry);
    if (next.length < portion) continue;
    yield next;
    next = [];
  }
  if (next.length > 0) yield next;
}

function findFolder(sql: Sql, folderId: string): FolderRow | undefined {
  return sql.get<FolderRow>`SELECT * FROM folders WHERE id = ${folderId}`;
}

function readVersion(sql: Sql, folder: number, id: string): string | undefined {
  return sql.get<{ version: string }>`SELECT version FROM entries WHERE folder = ${folder} AND id = ${id}`
    ?.version;
}

function writeVersion(sql: Sql, folder: number, id: string, version?: string): void {
  if (version === undefined) sql.run`DELETE FROM entries WHERE folder = ${folder} AND id = ${id}`;
  else sql.run`INSERT OR REPLACE INTO entries (folder, id, version) VALUES (${folder}, ${id}, ${version})`;
}

function drop(sql: Sql, folderId: string): void {
  // "0" comes right after "/".
  const end = folderId.replace(/\/$/, '0');
  sql.run`DELETE FROM folders WHERE id = ${folderId} OR (id > ${folderId} AND id < ${end})`;
}
