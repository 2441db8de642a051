import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import type { FolderSync } from '../folderSync.ts';
import { openFolder } from '../run/openFolder.ts';
import { RunRecord } from '../run/runRecord.ts';
import { noCounts } from '../run/runSummary.ts';
import { Arrivals } from '../steps/arrivals.ts';
import { createPullScope, type PullScope } from '../steps/pullScope.ts';
import { uniqueTempPath } from '../steps/receivedParts.ts';
import { type Reception, receiveFile } from '../steps/receiveFile.ts';
import type { StepControl } from '../steps/step.ts';
import type { HashCacheEntry } from '../store/hashCacheEntry.ts';
import type { FileResult } from '../store/runHistory.ts';
import { refreshConflictSummary } from './conflictSummary.ts';

export type ActionParts = Pick<FolderSync, 'services' | 'store' | 'engine' | 'events'>;

/** In milliseconds: so long an action waits for the network or for a new sign-in. A run would wait for hours. */
const patience = 30_000;

/**
 * Does what the user has decided about single files of a profile, while nothing else is done to it. Answers nothing when it
 * stays busy. What nobody can go on with, such as a lost drive, makes it fail.
 */
export function actOnFolder<Result>(
  parts: ActionParts,
  profile: FolderSyncProfile,
  work: (action: FolderAction) => Promise<Result>,
): Promise<{ result: Result } | undefined> {
  const { engine, events } = parts;
  return engine.claimSoon(profile.id, 'conflict action', async (stopped) => {
    const end = new AbortController();
    const { signal } = end;
    const stop = () => end.abort(new Error('This was stopped.'));
    if (stopped.aborted) stop();
    else stopped.addEventListener('abort', stop);
    let timer: NodeJS.Timeout | undefined;
    const onWaiting = (reason?: string) => {
      clearTimeout(timer);
      const giveUp = () => end.abort(new Error('The storage cannot be reached. Try again later.'));
      if (reason) timer = setTimeout(giveUp, patience);
    };
    const updateProfile = engine.updateProfile.bind(engine);
    try {
      const { scope, root } = await openFolder({ ...parts, updateProfile }, profile, { signal, onWaiting });
      await using pullScope = createPullScope(scope, root, signal);
      await using action = new FolderAction(pullScope, signal);
      return await work(action);
    } finally {
      clearTimeout(timer);
      refreshConflictSummary(parts, profile.id);
      events.profilesChanged();
    }
  });
}

/** One hold of a profile in which files are decided on. What it does to them is noted in the profile's history. */
export class FolderAction implements AsyncDisposable {
  readonly scope: PullScope;
  readonly control: StepControl;
  readonly #arrivals: Arrivals;
  readonly #record: RunRecord;
  readonly #counts = { ...noCounts };

  constructor(scope: PullScope, signal: AbortSignal) {
    const { store, profile } = scope;
    this.scope = scope;
    this.control = { signal, onProgress() {} };
    this.#arrivals = new Arrivals(store.receivingFolders, profile.id);
    this.#record = new RunRecord(store, profile);
  }

  /**
   * Brings an object to its place. From then on the file counts as in step with the revision whose ETag `current` answers; where
   * there is none, the next run sends the file.
   */
  async receive(reception: Reception, current: () => string | undefined): Promise<void> {
    const { relPath, wanted } = reception;
    const entry = await receiveFile(this.scope, reception, this.#arrivals, this.control);
    await this.#arrivals.settle();
    this.#counts.downloads++;
    this.#counts.bytesTransferred += wanted.size;
    this.#note(relPath, 'download', wanted.size);
    const eTag = current();
    await this.settle(relPath, eTag === undefined ? undefined : { ...entry, eTag });
  }

  /** Where a file can be written until it has its name. It is removed later if the program is ended meanwhile. */
  newPart(folder: string): string {
    this.#arrivals.begin(folder);
    return uniqueTempPath(folder);
  }

  /** To be called when a file was deleted from a folder. */
  async noteLocalDeletion(relPath: string): Promise<void> {
    await this.#noteDeletion(relPath, 'remove');
  }

  /** To be called when an object was deleted. */
  async noteRemoteDeletion(relPath: string): Promise<void> {
    await this.#noteDeletion(relPath, 'delete');
  }

  /** Ends the conflict of a file that is in step with its object, or of which nothing is known any more. */
  async settle(relPath: string, entry?: HashCacheEntry): Promise<void> {
    const { store, profile } = this.scope;
    if (entry) this.#record.keep(relPath, entry);
    else this.#record.forget(relPath);
    await this.#record.write();
    store.conflicts.clearConflict(profile.id, relPath);
  }

  async [Symbol.asyncDispose](): Promise<void> {
    this.#arrivals.end();
    const { downloads, deletes } = this.#counts;
    if (downloads + deletes > 0)
      await this.#record.finish({ ...this.#counts, status: 'success', errorMessage: null });
  }

  async #noteDeletion(relPath: string, action: 'remove' | 'delete'): Promise<void> {
    this.#counts.deletes++;
    this.#note(relPath, action, 0);
    await this.settle(relPath);
  }

  #note(relPath: string, action: FileResult['action'], bytes: number): void {
    this.#record.add([{ relPath, action, status: 'done', bytes, errorMessage: null }]);
  }
}
