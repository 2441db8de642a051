import type { PendingSync } from '@corvane/bridge/folder-sync/events.ts';
import type { Outcome } from '@corvane/bridge/folder-sync/outcome.ts';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import type { PullResult, SyncState } from '@corvane/bridge/folder-sync/runs.ts';
import { millisecondsUntilTransferWindow } from '@corvane/bridge/folder-sync/transferWindow.ts';
import { uninterrupted } from '../../connections/index.ts';
import { messageOf } from '../../errors/messageOf.ts';
import type { StopMode } from '../../transfers/index.ts';
import { activeProfile, isReadOnly } from '../../workbench/index.ts';
import { isForeign, isOwn, mayRunByItself } from '../ownProfiles.ts';
import { emptyPull } from '../pull/emptyPull.ts';
import { PullProblems } from '../pull/pullProblems.ts';
import { PullRun } from '../pull/pullRun.ts';
import { ApprovedUploads } from '../push/approvedUploads.ts';
import { ConfirmationGate } from '../push/confirmationGate.ts';
import { FileRests } from '../push/fileRests.ts';
import { createSharedLanes } from '../push/largeUploads.ts';
import { PushRun, type RunEnd } from '../push/pushRun.ts';
import type { RunStatus } from '../push/runReport.ts';
import type { FolderScan } from '../scan/scanFolder.ts';
import type { FolderSyncServices } from '../services.ts';
import type { SyncStore } from '../store/syncStore.ts';
import type { SyncEvents } from '../syncEvents.ts';
import { type Activity, ProfileWork } from './profileWork.ts';
import type { RunCause } from './runCause.ts';
import { RunningSyncs } from './runningSyncs.ts';
import { SyncNotifications } from './syncNotifications.ts';

/** How a run has ended. */
export interface LastRun {
  /** "needs-confirmation" also when nothing but conflicts is left, as only the user can go on with these. */
  status: RunStatus;
  /** In milliseconds since 1970. */
  endedAt: number;
  /** How many runs in a row before this one have ended so, too. */
  repeats: number;
}

/** A run that is to follow. */
interface NextRun {
  cause: RunCause;
  /** Begins the run. There is none while the profile's work goes on. */
  timer?: NodeJS.Timeout;
}

/** In milliseconds: after that a run follows that was asked for during another. */
const soon = 3000;
/** In milliseconds: the longest pause between runs of a folder whose files are written to all the time. */
const longestPause = 5 * 60_000;
/**
 * In milliseconds: so long for each of its files a folder is not looked through again by itself. One in which something is
 * written all the time would keep the processor busy.
 */
const restForFile = 0.1;

/** In milliseconds: so long the user's wish waits for something else to end. */
const longestPatience = 5000;

/** Why a pull cannot begin. */
const pullRefusals: Record<Activity, string> = {
  push: 'A sync is in progress for this profile. Wait for it to finish, then pull.',
  pull: 'A pull is already in progress for this profile.',
  'conflict action':
    'A conflict resolution is in progress for this profile. Try the pull again when it finishes.',
  recovery: 'Upload recovery is in progress for this profile. Try the pull again when it finishes.',
};

/** Begins and ends all runs, at most one at a time for each profile. */
export class FolderSyncEngine {
  readonly #services: FolderSyncServices;
  readonly #store: SyncStore;
  readonly #events: SyncEvents;
  readonly #running: RunningSyncs;
  readonly #notifications: SyncNotifications;
  readonly #pullProblems: PullProblems;
  readonly #gate = new ConfirmationGate();
  readonly #rests = new FileRests();
  readonly #sharedLanes = createSharedLanes();
  readonly approvedUploads = new ApprovedUploads();
  readonly #work = new ProfileWork();
  readonly #next = new Map<string, NextRun>();
  readonly #lastRuns = new Map<string, LastRun>();
  /** How often in a row a profile's files were written to while they were sent. */
  readonly #outdated = new Map<string, number>();
  /** Until when folders rest, by `performance.now()`. */
  readonly #restsUntil = new Map<string, number>();

  constructor(services: FolderSyncServices, store: SyncStore, events: SyncEvents) {
    this.#services = services;
    this.#store = store;
    this.#events = events;
    this.#running = new RunningSyncs(events, (profileId) => isForeign(profileId, services, store));
    this.#pullProblems = new PullProblems(events);
    this.#notifications = new SyncNotifications(services.shell.notify);
  }

  /**
   * Returns when the run has ended, however it did. While the profile is busy the run is owed, and follows once; one that only
   * waits for large files looks through the folder again.
   */
  async syncProfile(profileId: string, cause: RunCause): Promise<void> {
    const profile = this.#store.profiles.getProfile(profileId);
    if (!profile || !this.#mayRun(profile, cause)) return;
    if (this.isBusy(profileId)) {
      this.#owe(profileId, cause);
      void this.#work.stop(profileId, 'pause', (activity) => activity === 'recovery');
      return;
    }
    const pause = cause === 'automatic' ? this.#pauseBefore(profile) : 0;
    if (pause > 0) {
      if (this.#next.get(profileId)?.cause !== 'asked') this.#beginLater(profileId, cause, pause);
      return;
    }
    this.#dropNext(profileId);
    if (cause === 'asked') this.#rests.end();
    const resting = this.#work.restingRun(profileId);
    if (resting) return resting.lookAgain();
    // The window's request that has begun it may end long before.
    await uninterrupted(() => this.#run(profile, cause));
  }

  /**
   * Does other work on a profile, while no push begins; one that is asked for follows, and pauses a recovery. Answers nothing
   * when the profile is busy.
   */
  claim<Result>(
    profileId: string,
    activity: Exclude<Activity, 'push'>,
    work: (signal: AbortSignal) => Promise<Result>,
  ): Promise<Result> | undefined {
    if (this.isBusy(profileId)) return undefined;
    const stop = new AbortController();
    return this.#occupy(profileId, { activity, stop }, () => work(stop.signal));
  }

  /** Claims a profile, but waits a moment for the end of what it is busy with. Others may wait for that, too. */
  async claimSoon<Result>(
    profileId: string,
    activity: Exclude<Activity, 'push'>,
    work: (signal: AbortSignal) => Promise<Result>,
  ): Promise<{ result: Result } | undefined> {
    for (const end = performance.now() + longestPatience; ; ) {
      const claimed = this.claim(profileId, activity, work);
      if (claimed) return { result: await claimed };
      const left = end - performance.now();
      if (left <= 0) return undefined;
      await this.#work.untilFree(profileId, left);
    }
  }

  /**
   * Brings what has changed in the bucket to the profile's folder: of these paths, or all. Answers why it could not, and never
   * fails.
   */
  async pullProfile(profileId: string, cause: RunCause, paths?: readonly string[]): Promise<PullResult> {
    const profile = this.#store.profiles.getProfile(profileId);
    if (!profile || !isOwn(profile, this.#services)) return { ...emptyPull, error: 'Profile not found' };
    const busy = this.busyWith(profileId);
    if (busy) return { ...emptyPull, error: pullRefusals[busy] };
    const parts = { ...this.#commonParts, pullProblems: this.#pullProblems };
    const stop = new AbortController();
    const pull = async () => await new PullRun(parts, profile, { cause, paths, stop }).run();
    try {
      // The window's request that has begun it may end long before.
      return await uninterrupted(() => this.#occupy(profileId, { activity: 'pull', stop }, pull));
    } catch (error) {
      return { ...emptyPull, error: messageOf(error) };
    }
  }

  /** Returns when the profile's run has stopped, or after 5 seconds. A pause keeps what large files have sent. */
  async stopSync(profileId: string, mode: StopMode): Promise<void> {
    this.#dropNext(profileId);
    await this.#work.stop(profileId, mode);
  }

  async stopAllSyncs(mode: StopMode): Promise<void> {
    const profileIds = new Set([...this.#work.profileIds, ...this.#next.keys()]);
    await Promise.all([...profileIds].map((profileId) => this.stopSync(profileId, mode)));
  }

  async cancelFile(profileId: string, relPath: string): Promise<void> {
    await this.#running.filesOf(profileId)?.stop(relPath, 'cancel');
  }

  /** Whether a run that is asked for now has to wait. */
  isBusy(profileId: string): boolean {
    return this.busyWith(profileId) !== undefined;
  }

  busyWith(profileId: string): Activity | undefined {
    return this.#work.busyWith(profileId);
  }

  /**
   * Waits a moment for the end of what a profile is busy with: whoever decides one conflict after the other begins a short run
   * with each.
   */
  async untilFree(profileId: string): Promise<void> {
    await this.#work.untilFree(profileId, longestPatience);
  }

  /** Whether a run goes on or is to follow. */
  isPending(profileId: string): boolean {
    return this.#work.has(profileId) || this.#next.has(profileId);
  }

  /** For whoever begins runs: nothing before a profile's first one in this session. */
  getLastRun(profileId: string): LastRun | undefined {
    return this.#lastRuns.get(profileId);
  }

  hasActiveSyncs(): boolean {
    return this.#work.isActive;
  }

  /** Changes a profile's record and tells the window. */
  updateProfile(id: string, changes: Partial<FolderSyncProfile>): FolderSyncProfile | undefined {
    const profile = this.#store.profiles.updateProfile(id, changes);
    this.#events.profilesChanged();
    return profile;
  }

  /** For a window that opens during a run. */
  getSyncState(): SyncState {
    const isShown = ({ profileId }: { profileId: string }) =>
      !isForeign(profileId, this.#services, this.#store);
    return { ...this.#running.getSyncState(), pullProblems: this.#pullProblems.list().filter(isShown) };
  }

  /** The plans that wait for the user's consent. */
  getPendingConfirmations(): PendingSync[] {
    return this.#gate.summaries;
  }

  /** Begins a fresh run, as the folder may have changed meanwhile. It may delete what the user has seen, and no more. */
  confirmPendingSync(profileId: string): Outcome {
    if (!this.#gate.confirm(profileId)) {
      return { ok: false, error: 'No pending confirmation for this profile' };
    }
    void this.syncProfile(profileId, 'asked');
    return { ok: true };
  }

  cancelPendingSync(profileId: string): Outcome {
    this.#gate.forget(profileId);
    this.#events.push('onFolderSyncPendingConfirmation', { profileId, cleared: true });
    return { ok: true };
  }

  /** Forgets what the engine keeps in memory for a profile that is deleted. */
  forget(profileId: string): void {
    this.#dropNext(profileId);
    this.#gate.forget(profileId);
    this.approvedUploads.delete(profileId);
    this.#lastRuns.delete(profileId);
    this.#pullProblems.forget(profileId);
    this.#outdated.delete(profileId);
    this.#restsUntil.delete(profileId);
  }

  /** What pushes and pulls alike are given. */
  get #commonParts() {
    return {
      services: this.#services,
      store: this.#store,
      events: this.#events,
      notifications: this.#notifications,
      running: this.#running,
      updateProfile: this.updateProfile.bind(this),
    };
  }

  #mayRun(profile: FolderSyncProfile, cause: RunCause): boolean {
    const { workbench } = this.#services;
    if (cause === 'automatic') return mayRunByItself(profile, this.#services) && !isReadOnly(workbench);
    if (!isOwn(profile, this.#services)) return false;
    const { bucketName, s3Prefix } = profile;
    const user = activeProfile(workbench);
    const check = workbench.profiles.check(user, 'folderSync:syncProfile', `s3://${bucketName}/${s3Prefix}`);
    if (!check.allowed) this.#events.error(profile.id, check.error, check.code);
    return check.allowed;
  }

  #pauseBefore(profile: FolderSyncProfile): number {
    const rest = (this.#restsUntil.get(profile.id) ?? 0) - performance.now();
    return Math.max(rest, millisecondsUntilTransferWindow(profile));
  }

  #run(profile: FolderSyncProfile, cause: RunCause): Promise<void> {
    const { id } = profile;
    const parts = {
      ...this.#commonParts,
      gate: this.#gate,
      rests: this.#rests,
      sharedLanes: this.#sharedLanes,
      approvedUploads: this.approvedUploads,
      looksAtBucket: cause === 'asked' || !this.#lastRuns.has(id),
      onScan: ({ fileCount }: Pick<FolderScan, 'fileCount'>) =>
        void this.#restsUntil.set(id, performance.now() + fileCount * restForFile),
      onRest: (end: RunEnd) => {
        this.#note(id, end);
        this.#follow(id);
      },
    };
    const stop = new AbortController();
    const run: PushRun = new PushRun(
      { ...parts, untilAlone: () => this.#work.untilAlone(id, run) },
      profile,
      cause,
      stop,
    );
    return this.#occupy(id, { activity: 'push', stop, run }, async () => this.#note(id, await run.run()));
  }

  #note(id: string, { status, isOutdated, hasConflicts }: RunEnd): void {
    const before = this.#lastRuns.get(id);
    const last = hasConflicts && status === 'success' ? 'needs-confirmation' : status;
    const repeats = before?.status === last ? before.repeats + 1 : 0;
    this.#lastRuns.set(id, { status: last, endedAt: Date.now(), repeats });
    // The run may have ended before it could use what the user has agreed to.
    if (status === 'error' || status === 'cancelled') this.#gate.endConsent(id);
    // The next run would wait as well.
    if (status === 'needs-confirmation' && this.#next.get(id)?.cause === 'automatic') this.#dropNext(id);
    if (isOutdated) {
      this.#outdated.set(id, (this.#outdated.get(id) ?? 0) + 1);
      this.#owe(id, 'automatic');
    } else {
      this.#outdated.delete(id);
    }
  }

  #occupy<Result>(
    profileId: string,
    work: Parameters<ProfileWork['begin']>[1],
    begin: () => Promise<Result>,
  ): Promise<Result> {
    return this.#work.begin(profileId, work, begin, () => this.#follow(profileId));
  }

  /** Notes that a run is to follow. One that is asked for counts more than one that begins by itself. */
  #owe(profileId: string, cause: RunCause): void {
    const next = this.#next.get(profileId);
    if (!next) this.#next.set(profileId, { cause });
    else if (cause === 'asked') next.cause = cause;
  }

  /** Begins the run that is owed, soon: further changes may come meanwhile. */
  #follow(profileId: string): void {
    const next = this.#next.get(profileId);
    if (!next) return;
    const repeats = Math.max(0, (this.#outdated.get(profileId) ?? 0) - 1);
    this.#beginLater(profileId, next.cause, Math.min(soon * 2 ** repeats, longestPause));
  }

  #beginLater(profileId: string, cause: RunCause, pause: number): void {
    this.#dropNext(profileId);
    const next: NextRun = { cause };
    const begin = () => {
      this.#next.delete(profileId);
      void this.syncProfile(profileId, next.cause);
    };
    next.timer = setTimeout(begin, pause).unref();
    this.#next.set(profileId, next);
  }

  #dropNext(profileId: string): void {
    clearTimeout(this.#next.get(profileId)?.timer);
    this.#next.delete(profileId);
  }
}
