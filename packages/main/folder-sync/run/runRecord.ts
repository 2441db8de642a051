import { setImmediate as nextTurn } from 'node:timers/promises';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { messageOf } from '../../errors/messageOf.ts';
import type { PlannedUpload } from '../plan/planPush.ts';
import type { HashCacheEntry } from '../store/hashCacheEntry.ts';
import type { FileResult, RunResult } from '../store/runHistory.ts';
import type { SyncStore } from '../store/syncStore.ts';
import { syncPlacesOf, syncScopeOf } from '../syncScope.ts';
import { renewMark } from './folderMark.ts';

/** How many rows are written at a time: more would hold up the program. */
const portion = 1000;

/** What a run has done, until it is written down: all at once, now and then. */
export class RunRecord {
  readonly #store: SyncStore;
  readonly #profile: FolderSyncProfile;
  #entries = new Map<string, HashCacheEntry | undefined>();
  readonly #results: FileResult[] = [];
  readonly #startedAt = Date.now();
  #runId: number | undefined;

  constructor(store: SyncStore, profile: FolderSyncProfile) {
    this.#store = store;
    this.#profile = profile;
  }

  /** Whether the profile still is about the files that the run began with. */
  get isCurrent(): boolean {
    const profile = this.#store.profiles.getProfile(this.#profile.id);
    return profile !== undefined && syncScopeOf(profile) === syncScopeOf(this.#profile);
  }

  /** Notes what files hold that are about to be sent. Returns when that lasts. */
  async announce(uploads: readonly PlannedUpload[]): Promise<void> {
    for (let start = 0; start < uploads.length; start += portion) {
      this.#store.announcedUploads.announce(this.#profile.id, uploads.slice(start, start + portion));
      await nextTurn();
    }
  }

  /** Notes that a file is in step with its object. */
  keep(relPath: string, entry: HashCacheEntry): void {
    this.#entries.set(relPath, entry);
  }

  /** Notes that nothing is known of a path any more. */
  forget(relPath: string): void {
    this.#entries.set(relPath, undefined);
  }

  add(results: readonly FileResult[]): void {
    for (const result of results) this.#results.push(result);
  }

  /** Gives the run a place in the profile's history. What becomes of its files is kept until then. */
  begin(): void {
    this.#runId ??= this.#store.history.recordSyncStart(this.#profile.id, this.#startedAt);
  }

  async write(): Promise<void> {
    await this.#store.folderMarks.inTurn(this.#profile.id, async () => {
      do {
        const entries = this.#entries;
        this.#entries = new Map();
        // Only what was noted before is written with the mark: later files may be newer than that.
        if (this.#isOfSamePlaces && entries.values().some(Boolean))
          await renewMark(this.#store, this.#profile);
        while (this.#isOfSamePlaces && this.#writePortion(entries)) await nextTurn();
      } while (this.#entries.size > 0);
    });
  }

  /** Ends the run's place in the history. */
  async finish(result: RunResult): Promise<void> {
    if (!this.#store.profiles.getProfile(this.#profile.id)) return;
    try {
      this.begin();
      await this.write();
      this.#store.history.recordSyncFinish(this.#runId!, result);
    } catch (error) {
      console.error('[folderSyncEngine] recordSyncFinish failed:', messageOf(error));
    }
  }

  /** What has become of files stays true when the profile leaves some of them out from now on. */
  get #isOfSamePlaces(): boolean {
    const profile = this.#store.profiles.getProfile(this.#profile.id);
    return profile !== undefined && syncPlacesOf(profile) === syncPlacesOf(this.#profile);
  }

  /** Answers whether there was anything to write. */
  #writePortion(all: Map<string, HashCacheEntry | undefined>): boolean {
    const { hashCaches, history } = this.#store;
    const { id } = this.#profile;
    const entries = [...all.entries().take(portion)];
    for (const [relPath] of entries) all.delete(relPath);
    hashCaches.applyHashCacheChanges(
      id,
      entries.flatMap(([relPath, entry]) => (entry ? [[relPath, entry] as const] : [])),
      entries.flatMap(([relPath, entry]) => (entry ? [] : relPath)),
    );
    const results = this.#runId === undefined ? [] : this.#results.splice(0, portion);
    if (this.#runId !== undefined && results.length > 0) {
      history.recordSyncFileResults(this.#runId, id, results);
    }
    return entries.length + results.length > 0;
  }
}
