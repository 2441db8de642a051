import type { Database } from '../../sqlite/database.ts';
import type { Sql } from '../../sqlite/sql.ts';
import { DriveError } from '../engine/driveError.ts';
import type { DriveItem } from '../items/item.ts';
import { newGeneration } from './driveDatabase.ts';

export type Change = { type: 'update'; item: DriveItem } | { type: 'delete'; id: string };

export interface Changes {
  /** To ask from the next time. */
  anchor: string;
  changes: Change[];
  /** Whether there are further ones. */
  more: boolean;
}

const longestHistory = 5000;
const page = 500;

const expired = () =>
  new DriveError('ANCHOR_EXPIRED', 'The change history was reset; the folder will be listed again.');

/**
 * The numbered changes of a drive. Its component of the operating system keeps the anchor of the last one that it knows, and
 * asks for those after it.
 */
export class ChangeHistory {
  readonly #db: Database;
  /** Hear of each item that changes. */
  readonly #listeners = new Set<(id: string) => void>();

  constructor(db: Database) {
    this.#db = db;
  }

  /**
   * Goes on where the last run has ended. After a crash the last changes may be missing here that have been told already: then a
   * new history begins, and this answers so.
   */
  open(): boolean {
    return this.#db.change(
      (sql) => {
        const { is_open } = sql.get<{ is_open: number }>`SELECT is_open FROM histories`!;
        if (is_open) {
          sql.run`UPDATE histories SET generation = ${newGeneration()}`;
          sql.run`DELETE FROM journal`;
        }
        sql.run`UPDATE histories SET is_open = 1`;
        return is_open === 1;
      },
      { lasting: true },
    );
  }

  /** All that was told is kept now. */
  close(): void {
    this.#db.change((sql) => sql.run`UPDATE histories SET is_open = 0`, { lasting: true });
  }

  get anchor(): string {
    return this.#db.use((sql) => `${readGeneration(sql)}:${lastSeq(sql)}`);
  }

  /** To be called within a change of the database. */
  append(sql: Sql, id: string, item?: DriveItem): void {
    const seq = lastSeq(sql) + 1;
    sql.run`INSERT INTO journal (seq, id, item) VALUES (${seq}, ${id}, ${item ? JSON.stringify(item) : null})`;
    sql.run`DELETE FROM journal WHERE seq <= ${seq - longestHistory}`;
    for (const listener of this.#listeners) listener(id);
  }

  /** Tells of each item that changes from now on, until the returned function is called. */
  watch(listener: (id: string) => void): () => void {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  }

  /** The changes after an anchor, one for each item, or that nobody knows them any more. */
  since(anchor: string): Changes {
    return this.#db.use((sql) => {
      const generation = readGeneration(sql);
      const [of, number = ''] = anchor.split(':');
      const after = /^\d+$/.test(number) ? Number(number) : Number.NaN;
      const last = lastSeq(sql);
      const { first } = sql.get<{ first: number | null }>`SELECT min(seq) AS first FROM journal`!;
      const isKnown = after === last || (after < last && after >= (first ?? last + 1) - 1);
      if (of !== generation || !isKnown) throw expired();
      const rows = sql.all<{ seq: number; id: string; item: string | null }>`
        SELECT * FROM journal WHERE seq > ${after} ORDER BY seq LIMIT ${page + 1}`;
      const more = rows.length > page;
      const covered = rows.slice(0, page);
      // A later change takes the place of the first one, and with a folder goes what was told of its items.
      const changes = new Map<string, string | null>();
      for (const { id, item } of covered) {
        changes.set(id, item);
        if (item !== null || !id.endsWith('/')) continue;
        const isIn = (other: string) => other !== id && other.slice(2).startsWith(id.slice(2));
        for (const other of changes.keys()) if (isIn(other)) changes.delete(other);
      }
      return {
        anchor: `${generation}:${covered.at(-1)?.seq ?? after}`,
        changes: Array.from(changes, ([id, item]) =>
          item === null ? { type: 'delete', id } : { type: 'update', item: JSON.parse(item) },
        ),
        more,
      };
    });
  }
}

function readGeneration(sql: Sql): string {
  return sql.get<{ generation: string }>`SELECT generation FROM histories`!.generation;
}

function lastSeq(sql: Sql): number {
  return sql.get<{ seq: number | null }>`SELECT max(seq) AS seq FROM journal`?.seq ?? 0;
}
