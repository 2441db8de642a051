import type { DatabaseSync } from 'node:sqlite';
import type { PrivateSearchResult } from '@corvane/bridge/local-index/privateSearch.ts';
import { Database } from '../../sqlite/database.ts';
import type { Sql } from '../../sqlite/sql.ts';
import { withoutNulls } from '../../sqlite/withoutNulls.ts';
import { hashWord, nameOfKey } from './keyedHash.ts';
import { tokenizePrivateSearch } from './words.ts';

/**
 * A row for each indexed object, and one for each of its words. Looking a word up goes through the objects: an index by words
 * would make the file twice as large and its writing many times as slow.
 */
const tables = `
  CREATE TABLE IF NOT EXISTS private_docs (
    id INTEGER PRIMARY KEY,
    scope TEXT NOT NULL,
    bucket TEXT NOT NULL,
    key TEXT NOT NULL,
    etag TEXT,
    size INTEGER NOT NULL,
    indexed_at INTEGER NOT NULL,
    search_key TEXT NOT NULL,
    UNIQUE (scope, bucket, key)
  );
  CREATE TABLE IF NOT EXISTS private_terms (
    doc_id INTEGER NOT NULL REFERENCES private_docs (id) ON DELETE CASCADE,
    token_hash BLOB NOT NULL,
    PRIMARY KEY (doc_id, token_hash)
  ) WITHOUT ROWID;`;

function makeTables(connection: DatabaseSync): void {
  // What is cleared gives its space back.
  connection.exec('PRAGMA auto_vacuum = FULL; PRAGMA journal_mode = WAL; PRAGMA foreign_keys = ON;');
  connection.exec(tables);
}

/** The objects that are meant: those of an account, in one bucket or in all. */
interface IndexScope {
  /** The account's name in local records. */
  scope: string;
  bucket?: string | undefined;
}

export interface IndexedText {
  scope: string;
  bucket: string;
  key: string;
  eTag: string | undefined;
  size: number;
  text: string;
  searchKey: Uint8Array;
}

interface Folder {
  scope: string;
  bucket: string;
  prefix: string;
  /** The keys that stay. */
  keys: readonly string[];
}

interface Question extends IndexScope {
  query: string;
  limit: number;
  searchKey: Uint8Array;
}

/** Knows which words stand in which objects, and keeps neither words nor texts. */
export class WordIndex {
  readonly #database: Database;

  constructor(path: string) {
    this.#database = new Database({ path, makeTables });
  }

  /** Takes the place of what was known of the object. */
  add({ scope, bucket, key, eTag, size, text, searchKey }: IndexedText): void {
    const hashes = tokenizePrivateSearch(text).map((word) => hashWord(word, searchKey));
    // In the order of the table, whose end they become.
    hashes.sort(Buffer.compare);
    this.#database.change((sql) => {
      sql.run`DELETE FROM private_docs WHERE scope = ${scope} AND bucket = ${bucket} AND key = ${key}`;
      const { lastInsertRowid: id } = sql.run`
        INSERT INTO private_docs (scope, bucket, key, etag, size, indexed_at, search_key)
        VALUES (${scope}, ${bucket}, ${key}, ${eTag ?? null}, ${size}, ${Date.now()}, ${nameOfKey(searchKey)})`;
      for (const hash of hashes) sql.run`INSERT INTO private_terms VALUES (${id}, ${hash})`;
    });
  }

  /** Forgets the objects of a folder that are not among the keys. */
  prune({ scope, bucket, prefix, keys }: Folder): void {
    const staying = new Set(keys);
    this.#database.change((sql) => {
      const rows = sql.all<{ id: number; key: string }>`
        SELECT id, key FROM private_docs WHERE scope = ${scope} AND bucket = ${bucket}`;
      for (const { id, key } of rows)
        if (key.startsWith(prefix) && !staying.has(key)) sql.run`DELETE FROM private_docs WHERE id = ${id}`;
    });
  }

  /** The objects that have all words of the query, the last indexed first. */
  search({ scope, bucket, query, limit, searchKey }: Question) {
    const words = tokenizePrivateSearch(query);
    const hashes = JSON.stringify(words.map((word) => hashWord(word, searchKey).toString('hex')));
    const keyName = nameOfKey(searchKey);
    return this.#database.use((sql) => {
      const rows = sql.all<Omit<PrivateSearchResult, 'matchedTerms'>>`
        WITH wanted AS MATERIALIZED (SELECT unhex(value) AS token_hash FROM json_each(${hashes}))
        SELECT bucket, key, size, etag, indexed_at AS indexedAt FROM private_docs
        WHERE scope = ${scope} AND bucket = ifnull(${bucket ?? null}, bucket) AND search_key = ${keyName}
          AND NOT EXISTS (
            SELECT 1 FROM wanted WHERE NOT EXISTS (
              SELECT 1 FROM private_terms
              WHERE doc_id = private_docs.id AND private_terms.token_hash = wanted.token_hash))
        ORDER BY indexed_at DESC, id DESC LIMIT ${limit}`;
      return {
        results: rows.map((row) => ({ ...withoutNulls(row), matchedTerms: words.length })),
        terms: words.length,
        unsearchable: countOthers(sql, { scope, bucket }, keyName),
      };
    });
  }

  getStats({ scope, bucket }: IndexScope) {
    const stats = this.#database.use(
      (sql) =>
        sql.get<{ objectCount: number; sourceBytes: number; lastIndexedAt?: number }>`
        SELECT count(*) AS objectCount, ifnull(sum(size), 0) AS sourceBytes, max(indexed_at) AS lastIndexedAt
        FROM private_docs WHERE scope = ${scope} AND bucket = ifnull(${bucket ?? null}, bucket)`!,
    );
    return withoutNulls({ ...stats! });
  }

  /** Answers how many objects were forgotten. */
  clear({ scope, bucket }: IndexScope): number {
    return this.#database.change((sql) =>
      Number(
        sql.run`
          DELETE FROM private_docs WHERE scope = ${scope} AND bucket = ifnull(${bucket ?? null}, bucket)`
          .changes,
      ),
    );
  }
}

/** How many objects were indexed with another search key: nothing can be found in them. */
function countOthers(sql: Sql, { scope, bucket }: IndexScope, keyName: string): number {
  return sql.get<{ count: number }>`
    SELECT count(*) AS count FROM private_docs
    WHERE scope = ${scope} AND bucket = ifnull(${bucket ?? null}, bucket) AND search_key <> ${keyName}`!
    .count;
}
