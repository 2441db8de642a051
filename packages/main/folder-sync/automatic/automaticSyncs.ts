import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { isWithinTransferWindow } from '@corvane/bridge/folder-sync/transferWindow.ts';
import { onWakeUp } from '../../async/onWakeUp.ts';
import type { StopMode } from '../../transfers/index.ts';
import { isReadOnly } from '../../workbench/index.ts';
import { mayRunByItself } from '../ownProfiles.ts';
import type { InterruptedUploads } from '../push/interruptedUploads.ts';
import type { FolderSyncEngine, LastRun } from '../run/folderSyncEngine.ts';
import type { FolderSyncServices } from '../services.ts';
import type { SyncStore } from '../store/syncStore.ts';
import type { SyncEvents } from '../syncEvents.ts';
import type { AutomaticPullParts } from './pulls/automaticPullParts.ts';
import { AutomaticPulls } from './pulls/automaticPulls.ts';
import { WatchedFolders, type WatchThread } from './watching/watchedFolders.ts';

/** All in milliseconds. */
const lookInterval = 60_000;
/** After so long a folder is looked through although nothing was seen to change. */
const pollInterval = 5 * 60_000;
const longestPause = 30 * 60_000;

export interface AutomaticSyncParts {
  services: AutomaticPullParts['services'] & Pick<FolderSyncServices, 'status'>;
  store: SyncStore;
  engine: Pick<
    FolderSyncEngine,
    | 'syncProfile'
    | 'pullProfile'
    | 'claim'
    | 'stopSync'
    | 'stopAllSyncs'
    | 'isBusy'
    | 'isPending'
    | 'hasActiveSyncs'
    | 'getLastRun'
    | 'getSyncState'
  >;
  events: SyncEvents;
  interruptedUploads: Pick<InterruptedUploads, 'recover' | 'drainPendingAborts'>;
}

/** Begins runs that nobody asks for: after a change in a folder or a bucket, a sign-in or a sleep, and now and then to make sure. */
export class AutomaticSyncs {
  readonly #parts: AutomaticSyncParts;
  readonly #folders: WatchedFolders;
  readonly #pulls: AutomaticPulls;
  #endLooks = () => {};

  constructor(parts: AutomaticSyncParts, startThread?: () => WatchThread) {
    this.#parts = parts;
    const listener = {
      onChanging: () => parts.events.profilesChanged(),
      onChange: (profileId: string) => this.#push(profileId),
      onPollingMode: (profileId: string, reason?: string) => this.#tellPollingMode(profileId, reason),
    };
    this.#folders = new WatchedFolders(listener, startThread);
    this.#pulls = new AutomaticPulls({
      ...parts,
      loadQueueRequests: () => import('./pulls/queueRequests.ts'),
    });
  }

  /**
   * Brings what runs by itself for a profile in line with its record: it is watched if it is enabled, syncs by itself and its
   * first run was confirmed. Pulls do not depend on whether it syncs by itself.
   */
  arm(profile: FolderSyncProfile): void {
    this.#pulls.arm(profile);
    const isFirst = this.#folders.profileIds.length === 0;
    if (profile.autoSync && mayRunByItself(profile, this.#parts.services)) {
      this.#folders.watch(profile);
      if (isFirst) this.#startLooks();
    } else {
      this.#unwatch(profile.id);
    }
    this.#tellStatus();
  }

  /** Begins at once what a profile that is armed does by itself. */
  begin(profileId: string): void {
    this.#push(profileId);
    this.#pulls.begin(profileId);
  }

  /** Ends all that runs by itself for a profile, and its run. */
  async disarm(profileId: string, mode: StopMode): Promise<void> {
    this.#pulls.disarm(profileId);
    this.#unwatch(profileId);
    await this.#parts.engine.stopSync(profileId, mode);
  }

  /** Ends all that runs. */
  async disarmAll(mode: StopMode): Promise<void> {
    this.#pulls.disarmAll();
    for (const profileId of this.#folders.profileIds) this.#unwatch(profileId);
    await this.#parts.engine.stopAllSyncs(mode);
  }

  /** The profiles whose folders are looked through again and again, as they cannot be watched. */
  getPollingModeProfileIds(): string[] {
    return this.#folders.polledProfileIds;
  }

  /** The profiles whose folders may hold changes that no run has looked for yet. */
  getUncheckedProfileIds(): string[] {
    return this.#folders.profileIds.filter(
      (profileId) => this.#folders.isChanging(profileId) || this.#parts.engine.isPending(profileId),
    );
  }

  #push(profileId: string): void {
    if (this.#folders.has(profileId)) void this.#parts.engine.syncProfile(profileId, 'automatic');
  }

  #unwatch(profileId: string): void {
    this.#folders.unwatch(profileId);
    if (this.#folders.profileIds.length === 0) this.#endLooks();
    this.#tellStatus();
  }

  /** A profile that has changed may stop and begin again in the same turn. */
  #tellStatus(): void {
    const { status } = this.#parts.services;
    queueMicrotask(() => status?.setHasAutoSyncProfiles(this.#folders.profileIds.length > 0));
  }

  #startLooks(): void {
    const timer = setInterval(() => this.#look((profileId) => this.#isDue(profileId)), lookInterval).unref();
    const ignoreWakeUps = onWakeUp(() => void this.#beginAnew());
    this.#endLooks = () => {
      clearInterval(timer);
      ignoreWakeUps();
    };
  }

  /** After a sleep. The requests of runs that were under way wait for answers that come no more. */
  async #beginAnew(): Promise<void> {
    const { engine } = this.#parts;
    const running = this.#folders.profileIds.filter((profileId) => engine.isPending(profileId));
    await Promise.all(running.map((profileId) => engine.stopSync(profileId, 'pause')));
    this.#look(() => true);
  }

  /** Has folders looked through that are due, and watched as if for the first time. */
  #look(isDue: (profileId: string) => boolean): void {
    const { store, services } = this.#parts;
    if (isReadOnly(services.workbench)) return;
    for (const profileId of this.#folders.profileIds) {
      const profile = store.profiles.getProfile(profileId);
      if (!profile || !isWithinTransferWindow(profile) || !isDue(profileId)) continue;
      this.#folders.renew(profileId);
      this.#push(profileId);
    }
  }

  #isDue(profileId: string): boolean {
    const { engine } = this.#parts;
    const last = engine.getLastRun(profileId);
    if (engine.isBusy(profileId)) return false;
    if (!last) return true;
    // The clock may have been set back.
    const passed = Math.abs(Date.now() - last.endedAt);
    return passed >= pauseAfter(last);
  }

  #tellPollingMode(profileId: string, reason: string | undefined): void {
    const { events } = this.#parts;
    events.push('onFolderSyncPollingMode', { profileIds: this.getPollingModeProfileIds() });
    if (reason) {
      const seconds = pollInterval / 1000;
      events.error(profileId, `${reason} — switched to polling mode (every ${seconds}s).`);
    }
  }
}

/** In milliseconds. What has failed may soon succeed; what waits for the user need not be looked at so soon. */
function pauseAfter({ status, repeats }: LastRun): number {
  if (status === 'success') return pollInterval;
  const first = status === 'error' ? lookInterval : pollInterval;
  return Math.min(first * 2 ** repeats, longestPause);
}
