import type { Database } from '../../sqlite/database.ts';

/** A multipart upload whose parts are still to be thrown away. Times are in milliseconds. */
export interface PendingAbortRecord {
  profileId: string;
  uploadId: string;
  bucket: string;
  s3Key: string;
  region: string;
  attempts: number;
  nextAttemptAt: number;
  /** Null while the upload is under way, which ends with the program. */
  lastError: string | null;
  createdAt: number;
  /** The server that has the parts: an origin, or "aws". Null in rows of earlier versions. */
  endpoint: string | null;
  /** Whose keys have sent the parts, as profiles name it: only they throw them away. Null in rows of earlier versions. */
  accountIdentifier: string | null;
}

/** Uploads to throw away, the oldest first. They outlive their profiles, until the server says that the parts are gone. */
export class PendingAborts {
  readonly #database: Database;
  readonly #openedAt = Date.now();

  constructor(database: Database) {
    this.#database = database;
  }

  /** Notes an upload to throw away. Once the call returns, the journal may forget that. */
  addPendingAbort(record: PendingAbortRecord): void {
    this.#database.change(
      (sql) => sql.run`
        INSERT OR REPLACE INTO pending_aborts (
          profile_id, upload_id, bucket, s3_key, region, attempts, next_attempt_at, last_error, created_at,
          endpoint, account_identifier
        ) VALUES (
          ${record.profileId}, ${record.uploadId}, ${record.bucket}, ${record.s3Key}, ${record.region},
          ${record.attempts}, ${record.nextAttemptAt}, ${record.lastError}, ${record.createdAt},
          ${record.endpoint}, ${record.accountIdentifier}
        )`,
      { lasting: true },
    );
  }

  removePendingAbort(profileId: string, uploadId: string): void {
    this.#database.use(
      (sql) =>
        sql.run`DELETE FROM pending_aborts WHERE profile_id = ${profileId} AND upload_id = ${uploadId}`,
    );
  }

  recordAbortAttemptFailure(profileId: string, uploadId: string, error: string, nextAttemptAt: number): void {
    this.#database.use(
      (sql) => sql.run`
        UPDATE pending_aborts
        SET attempts = attempts + 1, next_attempt_at = ${nextAttemptAt}, last_error = ${error}
        WHERE profile_id = ${profileId} AND upload_id = ${uploadId}`,
    );
  }

  getDuePendingAborts(now = Date.now()): PendingAbortRecord[] {
    return this.listAllPendingAborts().filter(
      ({ nextAttemptAt, lastError, createdAt }) =>
        nextAttemptAt <= now || (lastError === null && createdAt < this.#openedAt),
    );
  }

  listAllPendingAborts(): PendingAbortRecord[] {
    return this.#database.use(
      (sql) => sql.all<PendingAbortRecord>`
        SELECT profile_id AS profileId, upload_id AS uploadId, bucket, s3_key AS s3Key, region, attempts,
          next_attempt_at AS nextAttemptAt, last_error AS lastError, created_at AS createdAt, endpoint,
          account_identifier AS accountIdentifier
        FROM pending_aborts ORDER BY created_at`,
    );
  }
}
