/*
 * Keeps sync relationships and their runs in two separate collections of records. Both are opened
 * with a pointer to one older store that held them side by side, under the keys 'profiles' and
 * 'runs'. Relationships are read and written through the methods here, while runs are handed out
 * as `JobRows` for the job handling to use directly.
 */
import { activeJobStates, isActiveJobState } from '@corvane/bridge/cross-profile/jobState.ts';
import type {
  CrossProfileSyncRelationship,
  CrossProfileSyncRun,
} from '@corvane/bridge/cross-profile/syncRelationship.ts';
import type { Shell } from '@corvane/shell';
import { type FormerPlace, openMovedRecords } from '../../disk/movedRecords.ts';
import { StoreFile } from '../../disk/storeFile.ts';
import { JobRows } from '../../jobs/index.ts';

interface FormerValues extends Record<string, unknown> {
  profiles: CrossProfileSyncRelationship[];
  runs: CrossProfileSyncRun[];
}

/** The relationships that the user has saved, and the history of their runs. */
export class CrossProfileSyncRepository {
  readonly runs: JobRows<CrossProfileSyncRun>;
  /**
   * A function, not the records themselves: each method calls it when it needs them.
   */
  readonly #openProfiles: ReturnType<typeof openMovedRecords<CrossProfileSyncRelationship, FormerValues>>;

  constructor(shell: Pick<Shell, 'settings' | 'records'>) {
    const former = new StoreFile<FormerValues>(shell, 'cross-profile-sync-v1', {});
    // `former.store` is read only when `getStore` is called, not while the repository is being
    // built.
    const formerly = (key: 'profiles' | 'runs'): FormerPlace<FormerValues> => ({
      getStore: () => former.store,
      key,
    });
    this.#openProfiles = openMovedRecords(shell, 'cross-profile-syncs', formerly('profiles'));
    this.runs = new JobRows({
      open: openMovedRecords(shell, 'cross-profile-sync-runs', formerly('runs')),
      leftBehind: {
        statuses: activeJobStates,
        error:
          'The app closed before this sync run finished. Run the relationship again to reconcile safely.',
      },
      mostRows: 250,
      // The complement of the `activeJobStates` used above, so a run counts either as left behind
      // or as finished, never as both.
      isFinished: ({ status }) => !isActiveJobState(status),
    });
  }

  /** By name. */
  listProfiles(): CrossProfileSyncRelationship[] {
    // Compares by the rules of the default locale, so that upper case does not simply sort before
    // lower case.
    const { compare } = new Intl.Collator();
    return this.#openProfiles()
      .list()
      .sort((one, other) => compare(one.name, other.name));
  }

  getProfile(id: string): CrossProfileSyncRelationship | undefined {
    return this.#openProfiles().get(id);
  }

  saveProfile(profile: CrossProfileSyncRelationship): void {
    this.#openProfiles().save([profile]);
  }

  /** Changes these fields alone, and nothing of a relationship that is gone: the user may have edited it meanwhile. */
  updateProfile(id: string, changes: Partial<CrossProfileSyncRelationship>): void {
    const profile = this.getProfile(id);
    // A field given as undefined overwrites too: a run without an error thereby clears the
    // `lastError` of the one before. Reading and saving happen without an await between them, so
    // no edit can slip in and be lost.
    if (profile) this.saveProfile({ ...profile, ...changes, updatedAt: new Date().toISOString() });
  }

  /** Answers whether there was one. Its runs stay in the history. */
  deleteProfile(id: string): boolean {
    // Looked up before the removal, since afterwards there would be nothing left to tell.
    const isThere = this.getProfile(id) !== undefined;
    if (isThere) this.#openProfiles().remove([id]);
    return isThere;
  }
}
