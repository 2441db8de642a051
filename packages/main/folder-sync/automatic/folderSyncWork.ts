import { isDeepStrictEqual } from 'node:util';
import type { Owner } from '@corvane/bridge/connections/owner.ts';
import { type FolderSyncProfile, isFirstRunConfirmed } from '@corvane/bridge/folder-sync/profile.ts';
import { millisecondsUntilTransferWindow } from '@corvane/bridge/folder-sync/transferWindow.ts';
import {
  type BackgroundOwner,
  isSameOwner,
  type OwnedWork,
  type RunningWork,
  type SignedInUser,
  uninterrupted,
} from '../../connections/index.ts';
import type { HalfUpload } from '../../s3/copying/copiesUnderWay.ts';
import type { StopMode } from '../../transfers/index.ts';
import { isOwn, mayGoOnByItself, mayRunByItself } from '../ownProfiles.ts';
import type { DeviceRegistry } from '../registry/deviceRegistry.ts';
import type { AutomaticSyncParts, AutomaticSyncs } from './automaticSyncs.ts';

/** In milliseconds. */
const drainInterval = 5 * 60_000;

/** Stands for all runs where sign-ins, logouts and the end of the program reach background work. */
export class FolderSyncWork implements BackgroundOwner {
  readonly name = 'folderSync';
  readonly #parts: AutomaticSyncParts;
  readonly #automatic: AutomaticSyncs;
  readonly #registry: Pick<DeviceRegistry, 'flushPendingRemoteStatus' | 'setFolderSyncUserEmail'>;
  /** How many profiles have interrupted uploads that go on now. */
  #recoveries = 0;
  #drains: NodeJS.Timeout | undefined;
  /** Timers that begin what waits for its profile's hours. */
  #waiting: NodeJS.Timeout[] = [];
  #owner: Owner | undefined;

  constructor(
    parts: AutomaticSyncParts,
    automatic: AutomaticSyncs,
    registry: Pick<DeviceRegistry, 'flushPendingRemoteStatus' | 'setFolderSyncUserEmail'>,
  ) {
    this.#parts = parts;
    this.#automatic = automatic;
    this.#registry = registry;
    this.#owner = parts.services.identity.currentOwner();
  }

  readonly stop = () => this.#end('cancel');

  async release(): Promise<void> {
    await this.#end('pause');
    // The runs that have just stopped are part of it.
    await this.#registry.flushPendingRemoteStatus();
    this.#registry.setFolderSyncUserEmail(null);
  }

  async suspend(): Promise<void> {
    await this.#end('pause');
    this.#parts.store.close();
    await this.#registry.flushPendingRemoteStatus();
  }

  /** Pauses runs at once that have lost their owner: until the new sign-in takes up its work, they would fail. */
  onIdentityChanged(): void {
    const owner = this.#parts.services.identity.currentOwner();
    if (this.#owner && !isSameOwner(this.#owner, owner)) void this.#end('pause');
    this.#owner = owner;
  }

  isActive(): boolean {
    return this.#parts.engine.hasActiveSyncs();
  }

  listHalfUploads(): HalfUpload[] {
    const { pendingUploads, pendingAborts } = this.#parts.store;
    const rows = [...pendingUploads.getPendingUploads(), ...pendingAborts.listAllPendingAborts()];
    return rows.map(({ bucket, s3Key: key, uploadId }) => ({ bucket, key, uploadId }));
  }

  /** A run that only looks whether anything has changed ends without a question. */
  describeWork(): RunningWork | undefined {
    const { globalProgress, progress } = this.#parts.engine.getSyncState();
    const isReceiving = progress.some(({ phase, filesTotal }) => phase === 'downloading' && filesTotal > 0);
    const isBusy = this.#recoveries > 0 || globalProgress !== null || isReceiving;
    return isBusy ? { phrase: 'folder syncs', rank: 3 } : undefined;
  }

  /** Takes up the profiles of who has signed in. Their runs and interrupted uploads go on by themselves. */
  resume({ email }: Pick<SignedInUser, 'email'>): void {
    const { services, store, events } = this.#parts;
    this.#registry.setFolderSyncUserEmail(email);
    this.#markInterrupted();
    // The sign-in that has brought them here ends long before.
    uninterrupted(() => {
      for (const profile of store.profiles.getProfiles()) {
        this.#noteOwner(profile);
        this.#automatic.arm(profile);
        this.#automatic.begin(profile.id);
        if (!profile.autoSync || !mayRunByItself(profile, services)) void this.#recover(profile.id);
      }
      void this.#drain();
      this.#drains = setInterval(() => void this.#drain(), drainInterval).unref();
    });
    events.profilesChanged();
  }

  /** The folders that would be synced by themselves if their owners were signed in. */
  listOwned(): OwnedWork[] {
    const { store, services } = this.#parts;
    return store.profiles
      .getProfiles()
      .filter(
        (profile) =>
          profile.enabled &&
          (profile.autoSync || profile.autoPullEnabled) &&
          isFirstRunConfirmed(profile) &&
          !isOwn(profile, services),
      )
      .map(({ owner = {} }) => ({ owner, kind: 'syncedFolders', count: 1 }));
  }

  #noteOwner(profile: FolderSyncProfile): void {
    const { store, services } = this.#parts;
    const owner = services.identity.currentOwner();
    if (owner && isOwn(profile, services) && !isDeepStrictEqual(profile.owner, owner))
      store.profiles.updateProfile(profile.id, { owner });
  }

  async #end(mode: StopMode): Promise<void> {
    clearInterval(this.#drains);
    for (const timer of this.#waiting.splice(0)) clearTimeout(timer);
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

  /** No run comes soon that would go on with what is left of the last one. */
  async #recover(profileId: string): Promise<void> {
    const { services, store, engine, interruptedUploads } = this.#parts;
    const profile = store.profiles.getProfile(profileId);
    const hasLeft = store.pendingUploads.getPendingUploads(profileId).length > 0;
    if (!hasLeft || !profile || !mayGoOnByItself(profile, services)) return;
    const pause = millisecondsUntilTransferWindow(profile);
    if (pause > 0) {
      this.#waiting.push(setTimeout(() => void this.#recover(profileId), pause).unref());
      return;
    }
    this.#recoveries++;
    await engine.claim(profileId, 'recovery', (signal) => interruptedUploads.recover(profile, signal));
    this.#recoveries--;
  }

  async #drain(): Promise<void> {
    try {
      await this.#parts.interruptedUploads.drainPendingAborts();
    } catch (error) {
      console.error('[folderSyncEngine] Abort drain failed:', error);
    }
  }
}
