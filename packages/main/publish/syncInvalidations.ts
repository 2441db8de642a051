import { type PublishEnvironment, publishEvents } from '@corvane/bridge/publish/sites.ts';
import { createInvalidation } from '../delivery/index.ts';
import { messageOf } from '../errors/messageOf.ts';
import type { SyncedChange } from '../folder-sync/index.ts';
import { push } from '../requests/bridge.ts';
import type { PublishServices } from './publishServices.ts';
import { gatherPaths, visitorPaths } from './visitorPaths.ts';

/** In milliseconds. A build writes many files one after another, and each path may cost. */
const usualPause = 60_000;

/**
 * Lets CloudFront drop its copies of what folder syncs have changed in a published site. What waits for that is on disk, and is done
 * after the next sign-in if the program ends before.
 */
export class SyncInvalidations {
  readonly name = 'invalidations after syncs';
  readonly #services: PublishServices;
  readonly #pause: number;
  /** By their environments. */
  readonly #timers = new Map<string, NodeJS.Timeout>();

  constructor(services: PublishServices, pause = usualPause) {
    this.#services = services;
    this.#pause = pause;
  }

  /** To be called when a sync has changed objects of a bucket, whose run never fails by this. */
  readonly onObjectsChanged = (change: SyncedChange): void => {
    try {
      this.#note(change);
    } catch (error) {
      console.error('[publish] What a sync has changed could not be noted:', error);
    }
  };

  #note({ profileId, bucketName, changedKeys }: SyncedChange): void {
    for (const environment of this.#environments) {
      const { bucket, prefix, startPage } = environment;
      if (bucket !== bucketName) continue;
      const files = changedKeys.filter((key) => key.startsWith(prefix) && !key.endsWith('/'));
      const paths = files.flatMap((key) => visitorPaths(key.slice(prefix.length), startPage));
      if (!paths.length) continue;
      this.#services.records.noteUploads(recordOf(environment), [], paths);
      this.#begin(environment, profileId);
    }
  }

  /** Goes on with what the last sign-in has left. */
  resume(): void {
    for (const environment of this.#environments)
      if (this.#services.records.stalePaths(recordOf(environment)).length) this.#begin(environment, '');
  }

  stop(): void {
    for (const timer of this.#timers.values()) clearTimeout(timer);
    this.#timers.clear();
  }

  readonly suspend = this.stop;

  get #environments(): PublishEnvironment[] {
    const { environments, identity } = this.#services;
    return environments.list(identity.accountIdentifiers()).filter(({ followsSyncs }) => followsSyncs);
  }

  #begin(environment: PublishEnvironment, profileId: string): void {
    const { id } = environment;
    if (this.#timers.has(id)) return;
    const timer = setTimeout(() => {
      this.#timers.delete(id);
      void this.#invalidate(environment, profileId);
    }, this.#pause);
    this.#timers.set(id, timer.unref());
  }

  async #invalidate(environment: PublishEnvironment, profileId: string): Promise<void> {
    const { ask, records, getMainWindow } = this.#services;
    const { id, bucket, distributionId } = environment;
    // Somebody else may have signed in meanwhile.
    if (!this.#environments.some((each) => each.id === id)) return;
    const paths = records.stalePaths(recordOf(environment));
    const told = { profileId, bucket, distributionId, paths };
    const tell = (outcome: { success: true; invalidation: unknown } | { success: false; error: string }) =>
      push(getMainWindow()?.page, publishEvents.onZavuSyncInvalidation, { ...told, ...outcome });
    try {
      const invalidation = await ask((cloudFront) =>
        createInvalidation(cloudFront, { distributionId, paths: gatherPaths(environment, paths) }),
      );
      records.forgetStale(recordOf(environment), paths);
      tell({ success: true, invalidation });
    } catch (error) {
      tell({ success: false, error: messageOf(error) });
    }
  }
}

/** Apart from what a deploy has left, which only the next deploy may complete. */
const recordOf = ({ id }: PublishEnvironment) => `${id} syncs`;
