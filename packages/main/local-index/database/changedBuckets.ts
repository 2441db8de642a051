import type { Database } from '../../sqlite/database.ts';

/** A minute, in milliseconds: a change counts until then, so that not each of thousands has to be written down. */
const reach = 60_000;

/** When this program has changed buckets: what an older report tells of their folders is out of date. */
export class ChangedBuckets {
  readonly #database: Database;
  readonly #known = new Map<string, number>();

  constructor(database: Database) {
    this.#database = database;
  }

  note(bucket: string, time: number): void {
    if ((this.#known.get(bucket) ?? 0) > time) return;
    const until = time + reach;
    this.#known.set(bucket, until);
    this.#database.change(
      (sql) => sql.run`INSERT OR REPLACE INTO changed_buckets VALUES (${bucket}, ${until})`,
      {
        lasting: true,
      },
    );
  }

  /** Whether a bucket was changed after a moment, in milliseconds since 1970. */
  isChangedSince(bucket: string, time: number): boolean {
    const row = this.#database.use(
      (sql) => sql.get<{ until: number }>`
        SELECT changed_until AS until FROM changed_buckets WHERE bucket = ${bucket}`,
    );
    return row !== undefined && row.until > time;
  }
}
