import type { Database } from '../../sqlite/database.ts';

/** What a folder's marker file says when the folder is the one that is known. */
export interface KnownMark {
  /** The mark that the folder has; nothing when it never had any. */
  last: string | null;
  /** A mark that is being written, or was when the program ended. */
  next: string | null;
}

/** Stands for a mark in place of one that is known: no folder has it. */
const ofNoFolder = 'none';

/**
 * The last mark of each profile's folder. It is renewed before files are noted as in step, and lies beside these notes: a drive
 * that was set back to an earlier state has an older mark.
 */
export class FolderMarks {
  readonly #database: Database;
  /** The end of what was begun last, by profile. */
  readonly #turns = new Map<string, Promise<unknown>>();

  constructor(database: Database) {
    this.#database = database;
  }

  get(profileId: string): KnownMark {
    const row = this.#database.use(
      (sql) => sql.get<KnownMark>`SELECT last, next FROM folder_marks WHERE profile_id = ${profileId}`,
    );
    return { last: null, next: null, ...row };
  }

  /** To be called before a folder gets its next mark: until `confirm`, it may have either. */
  announce(profileId: string, { last, next }: KnownMark): void {
    this.#database.change(
      (sql) => sql.run`INSERT OR REPLACE INTO folder_marks VALUES (${profileId}, ${last}, ${next})`,
      { lasting: true },
    );
  }

  /** From now on only the next mark counts. */
  confirm(profileId: string): void {
    this.#database.change(
      (sql) => sql.run`UPDATE folder_marks SET last = next, next = NULL WHERE profile_id = ${profileId}`,
    );
  }

  /** The profile's folder counts as another one until it is marked anew, also when the program is ended before. */
  distrust(profileId: string): void {
    this.announce(profileId, { last: ofNoFolder, next: null });
  }

  isDistrusted(profileId: string): boolean {
    return this.get(profileId).last === ofNoFolder;
  }

  forget(profileId: string): void {
    this.#database.use((sql) => sql.run`DELETE FROM folder_marks WHERE profile_id = ${profileId}`);
  }

  /** Lets nothing else come between when a profile's folder and what is known of it change together. */
  inTurn<Result>(profileId: string, work: () => Promise<Result>): Promise<Result> {
    const turn = (this.#turns.get(profileId) ?? Promise.resolve()).then(work);
    this.#turns.set(
      profileId,
      turn.catch(() => {}),
    );
    return turn;
  }
}
