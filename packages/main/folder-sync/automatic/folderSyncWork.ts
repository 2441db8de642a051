import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { type BackgroundOwner, type RunningWork, uninterrupted } from '../../connections/index.ts';
import { isSurelyOwn } from '../ownProfiles.ts';
import type { StopMode } from '../run/folderSyncEngine.ts';
import type { AutomaticSyncParts, AutomaticSyncs } from './automaticSyncs.ts';
import { mayWorkNow, mayWrite } from './mayWorkNow.ts';

/** In milliseconds. */
const drainInterval = 5 * 60_000;

/** Stands for all runs where sign-ins, logouts and the end of the program reach background work. */
export class FolderSyncWork implements BackgroundOwner {
  readonly name = 'folderSync';
  readonly #parts: AutomaticSyncParts;
  readonly #automatic: AutomaticSyncs;
  /** How many profiles have interrupted uploads that go on now. */
  #recoveries = 0;
  #drains: NodeJS.Timeout | undefined;

  constructor(parts: AutomaticSyncParts, automatic: AutomaticSyncs) {
    this.#parts = parts;
    this.#automatic = automatic;
  }

  readonly stop = () => this.#end('cancel');
  readonly release = () => this.#end('pause');

  async suspend(): Promise<void> {
    await this.#end('pause');
    this.#parts.store.close();
  }

  isActive(): boolean {
    return this.#parts.engine.hasActiveSyncs();
  }

  /** A run that only looks whether anything has changed ends without a question. */
  describeWork(): RunningWork | undefined {
    const isSending = this.#recoveries > 0 || this.#parts.engine.getSyncState().globalProgress !== null;
    return isSending ? { phrase: 'folder syncs', rank: 3 } : undefined;
  }

  /** Takes up the profiles of who has signed in. Their runs and interrupted uploads go on by themselves. */
  resume(): void {
    const { services, store, events } = this.#parts;
    this.#markInterrupted();
    const profiles = store.profiles.getProfiles().filter((profile) => isSurelyOwn(profile, services));
    // The sign-in that has brought them here ends long before.
    uninterrupted(() => {
      for (const profile of profiles) void this.#takeUp(profile);
      void this.#cleanUp();
      this.#drains = setInterval(() => void this.#drain(), drainInterval).unref();
    });
    events.profilesChanged();
  }

  async #end(mode: StopMode): Promise<void> {
    clearInterval(this.#drains);
    await this.#automatic.disarmAll(mode);
  }

  /** Nothing runs now: what seems to was ended with the program. */
  #markInterrupted(): void {
    const { store } = this.#parts;
    const interrupted = { lastSyncStatus: 'error', lastSyncError: 'Interrupted by app restart' } as const;
    for (const { id, lastSyncStatus } of store.profiles.getProfiles()) {
      if (lastSyncStatus === 'syncing') store.profiles.updateProfile(id, interrupted);
    }
    try {
      store.history.markStaleRunningHistoryAsInterrupted();
    } catch (error) {
      console.error('[folderSyncEngine] markStaleRunningHistoryAsInterrupted failed:', error);
    }
  }

  async #takeUp(profile: FolderSyncProfile): Promise<void> {
    const { services, store, engine, interruptedUploads } = this.#parts;
    this.#automatic.arm(profile);
    if (store.pendingUploads.getPendingUploads(profile.id).length > 0 && mayWorkNow(profile, services)) {
      this.#recoveries++;
      try {
        await engine.claim(profile.id, (signal) => interruptedUploads.recover(profile, signal));
      } catch (error) {
        console.error(`[folderSyncEngine] Multipart recovery for "${profile.name}" failed:`, error);
      } finally {
        this.#recoveries--;
      }
    }
    this.#automatic.begin(profile.id);
  }

  /** Throws away what deleted profiles have left at the server. */
  async #cleanUp(): Promise<void> {
    const { services, store, interruptedUploads } = this.#parts;
    const left = new Set(store.pendingUploads.getPendingUploads().map(({ profileId }) => profileId));
    for (const { id } of store.profiles.getProfiles()) left.delete(id);
    for (const profileId of left) {
      if (!mayWrite(services)) return;
      await interruptedUploads
        .abandon(profileId)
        .catch((error) =>
          console.error(
            `[folderSyncEngine] Deleted-profile multipart cleanup failed for ${profileId}:`,
            error,
          ),
        );
    }
    await this.#drain();
  }

  async #drain(): Promise<void> {
    const { services, interruptedUploads } = this.#parts;
    try {
      if (mayWrite(services)) await interruptedUploads.drainPendingAborts();
    } catch (error) {
      console.error('[folderSyncEngine] Abort drain failed:', error);
    }
  }
}
