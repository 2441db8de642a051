import type { Owner } from '@corvane/bridge/connections/owner.ts';
import { localSyncEvents, localSyncRequests, type SyncOutcome } from '@corvane/bridge/two-panes/localSync.ts';
import { type BackgroundOwner, holdClient, isSameOwner, type RunningWork } from '../../connections/index.ts';
import { push } from '../../requests/bridge.ts';
import type { TwoPaneServices } from '../twoPaneServices.ts';
import { LocalSyncRun } from './syncRun.ts';
import type { ReviewedSync } from './takePlan.ts';
import { BucketTarget } from './targets/bucketTarget.ts';
import { FolderTarget } from './targets/folderTarget.ts';
import { removeParts } from './targets/localFiles.ts';

/** What syncs take of the program. */
export type LocalSyncServices = Omit<TwoPaneServices, 'folders' | 'shell'>;

interface RunningSync {
  owner: Owner;
  abort: AbortController;
  ended: PromiseWithResolvers<void>;
}

/** The syncs that run now. It also stands for them where a logout or the end of the program stops background work. */
export class LocalSyncs implements BackgroundOwner {
  readonly name = 'two-pane syncs';
  readonly requests = { execute: localSyncRequests.tier4ExecuteLocalS3Sync };
  readonly #services: LocalSyncServices;
  /** By their plans. */
  readonly #running = new Map<string, RunningSync>();

  constructor(services: LocalSyncServices) {
    this.#services = services;
  }

  /** Returns when the sync has ended, or was stopped. */
  async run(sync: ReviewedSync): Promise<SyncOutcome & { isStopped: boolean }> {
    const { transfers, getMainWindow } = this.#services;
    const abort = new AbortController();
    const { signal } = abort;
    const target = sync.isUpload
      ? new BucketTarget(sync, holdClient(this.#services), transfers.uploads)
      : new FolderTarget(sync, transfers.downloads, transfers.openFetcher(signal));
    const ended = Promise.withResolvers<void>();
    // While another sync runs, they may be what it is receiving.
    const leftParts = this.isActive() ? [] : sync.parts;
    this.#running.set(sync.id, { owner: sync.owner, abort, ended });
    try {
      await removeParts(sync.folder.path, leftParts);
      const run = new LocalSyncRun(sync, {
        target,
        signal,
        onProgress: (progress) =>
          push(getMainWindow()?.page, localSyncEvents.onLocalS3SyncProgress, progress),
      });
      return { ...(await run.run()), isStopped: signal.aborted };
    } finally {
      await target.close();
      this.#running.delete(sync.id);
      ended.resolve();
    }
  }

  /** Ends one sync; false when it does not run. What is under way is broken off, and leaves nothing half changed. */
  end(planId: string): boolean {
    const running = this.#running.get(planId);
    running?.abort.abort();
    return running !== undefined;
  }

  readonly stop = async (): Promise<void> => {
    const all = [...this.#running.values()];
    for (const { abort } of all) abort.abort();
    await Promise.all(all.map(({ ended }) => ended.promise));
  };

  readonly suspend = this.stop;

  isActive(): boolean {
    return this.#running.size > 0;
  }

  /** Nobody else's sign-in goes on with a sync. */
  onIdentityChanged(): void {
    const current = this.#services.identity.currentOwner();
    for (const { owner, abort } of this.#running.values()) if (!isSameOwner(owner, current)) abort.abort();
  }

  describeWork(): RunningWork | undefined {
    if (!this.isActive()) return undefined;
    const outcome = 'A sync of a folder with a bucket ends halfway: compare them again to finish it.';
    return { phrase: 'syncs of a folder with a bucket', rank: 3, outcome, ifLeft: outcome };
  }
}
