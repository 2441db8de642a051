import { randomBytes } from 'node:crypto';
import type { Database } from '../../sqlite/database.ts';
import type { Sql } from '../../sqlite/sql.ts';
import { DriveError } from '../engine/driveError.ts';
import type { DriveItem } from '../items/item.ts';
import { DRIVE_ROOT_ID } from '../items/itemIds.ts';
import { newGeneration } from './driveDatabase.ts';

interface StableLimits {
  entries: number;
  tombstones: number;
}

const usualLimits: StableLimits = { entries: 500_000, tombstones: 50_000 };

interface Pair {
  path: string;
  stable: string;
}

/**
 * Identifiers that items keep when they are renamed or moved, so that Finder keeps their downloaded content. Each is written
 * down before anybody hears of it.
 */
export class StableIds {
  readonly #db: Database;
  readonly #limits: StableLimits;
  #count: number | undefined;

  constructor(db: Database, limits = usualLimits) {
    this.#db = db;
    this.#limits = limits;
  }

  /** Another one tells that all identifiers were forgotten. */
  get generation(): string {
    return this.#db.use((sql) => sql.get<{ generation: string }>`SELECT generation FROM maps`!.generation);
  }

  /** The path identifier of an item that the operating system names. */
  toPath(stable: string): string {
    if (stable === DRIVE_ROOT_ID) return stable;
    const row = this.#db.use((sql) => sql.get<Pair>`SELECT * FROM ids WHERE stable = ${stable}`);
    if (row) return row.path;
    throw new DriveError('NOT_FOUND', 'This item is no longer on S3 or was changed elsewhere.');
  }

  /** The items as the operating system is to know them. */
  items(items: readonly DriveItem[]): DriveItem[] {
    return this.#db.change((sql) =>
      items.map((item) => ({
        ...item,
        id: this.#toStable(sql, item.id),
        parentId: this.#toStable(sql, item.parentId),
      })),
    );
  }

  item(item: DriveItem): DriveItem {
    return this.items([item])[0]!;
  }

  /** An item has another path now, and with a folder all that is in it. */
  moved(from: string, to: string): void {
    this.#db.change((sql) => {
      const pairs = findBelow(sql, from);
      for (const { path } of pairs) sql.run`DELETE FROM ids WHERE path = ${path}`;
      for (const { path, stable } of pairs) {
        const rest = path.slice(from.length);
        const target = path === from ? to : path.slice(0, 2) + to.slice(2) + rest;
        set(sql, { path: target, stable });
      }
      this.#count = undefined;
    });
  }

  /** Buries an item, and with a folder all that is in it. Answers its identifier, also when it was buried before. */
  deleted(path: string): string | undefined {
    return this.#db.change((sql) => {
      const pairs = findBelow(sql, path);
      for (const pair of pairs) {
        sql.run`DELETE FROM ids WHERE path = ${pair.path}`;
        sql.run`DELETE FROM tombstones WHERE path = ${pair.path}`;
        sql.run`INSERT INTO tombstones (path, stable) VALUES (${pair.path}, ${pair.stable})`;
      }
      if (pairs.length > 0) {
        this.#count = undefined;
        sql.run`DELETE FROM tombstones WHERE number <=
          (SELECT max(number) FROM tombstones) - ${this.#limits.tombstones}`;
      }
      return sql.get<Pair>`SELECT * FROM tombstones WHERE path = ${path}`?.stable;
    });
  }

  #toStable(sql: Sql, path: string): string {
    if (path === DRIVE_ROOT_ID) return path;
    const known = sql.get<Pair>`SELECT * FROM ids WHERE path = ${path}`;
    if (known) return known.stable;
    this.#count ??= sql.get<{ count: number }>`SELECT count(*) AS count FROM ids`!.count;
    if (this.#count >= this.#limits.entries) this.#reset(sql);
    const stable = `i:${randomBytes(9).toString('base64url')}`;
    set(sql, { path, stable });
    this.#count++;
    return stable;
  }

  /** Forgets all identifiers: the operating system lists the drive again then. */
  #reset(sql: Sql): void {
    sql.run`DELETE FROM ids`;
    sql.run`DELETE FROM tombstones`;
    sql.run`UPDATE maps SET generation = ${newGeneration()}`;
    this.#count = 0;
  }
}

/** The path names a new item from then on: what was buried there is another one. */
function set(sql: Sql, { path, stable }: Pair): void {
  sql.run`INSERT OR REPLACE INTO ids (path, stable) VALUES (${path}, ${stable})`;
  sql.run`DELETE FROM tombstones WHERE path = ${path}`;
}

/** An item with its identifier, if it has one, and with a folder those in it. */
function findBelow(sql: Sql, id: string): Pair[] {
  const own = sql.all<Pair>`SELECT * FROM ids WHERE path = ${id}`;
  if (!id.startsWith('d:')) return own;
  const prefixes = ['d:', 'f:'].map((kind) => kind + id.slice(2));
  return [
    ...own,
    ...prefixes.flatMap((prefix) => {
      // "0" comes right after "/".
      const end = prefix.replace(/\/$/, '0');
      return sql.all<Pair>`SELECT * FROM ids WHERE path > ${prefix} AND path < ${end}`;
    }),
  ];
}
