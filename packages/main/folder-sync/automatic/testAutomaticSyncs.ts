import { EventEmitter } from 'node:events';
import { mkdirSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import type { PullResult } from '@corvane/bridge/folder-sync/runs.ts';
import { TestSession } from '../../testing/testSession.ts';
import { storesIn } from '../../testing/testStores.ts';
import { activeProfile, createWorkbench } from '../../workbench/index.ts';
import { emptyPull } from '../pull/emptyPull.ts';
import type { LastRun } from '../run/folderSyncEngine.ts';
import { openSyncStore } from '../store/syncStore.ts';
import { testProfile } from '../testProfile.ts';
import { AutomaticSyncs } from './automaticSyncs.ts';
import { FolderSyncWork } from './folderSyncWork.ts';
import { FolderWatches } from './watching/folderWatches.ts';
import type { ToWatchThread } from './watching/messages.ts';

/** Watches real folders, though in the test's own thread, where the test has the clock. */
class TestWatchThread extends EventEmitter {
  readonly #watches = new FolderWatches((message) => this.emit('message', message));
  /**
   * Ids stay here even after an unwatch, so terminate may send a second one for the same profile.
   */
  readonly #profileIds = new Set<string>();

  postMessage(message: ToWatchThread): void {
    if (message.type === 'watch') this.#profileIds.add(message.profile.id);
    this.#watches.take(message);
  }

  /**
   * The end of a real thread would end its watches too. Here they live in the test's own thread,
   * so each has to be ended by a message.
   */
  terminate(): void {
    for (const profileId of this.#profileIds) this.#watches.take({ type: 'unwatch', profileId });
  }
}

/** For tests: what begins runs by itself, with an engine that only notes them. */
export class TestAutomaticSyncs implements Disposable {
  /**
   * Fields are initialized from top to bottom: the folder has to exist before the store and the
   * workbench get it, and parts has to be complete before automatic and work are built from it.
   */
  readonly folder = mkdtempSync(join(tmpdir(), 'automatic-'));
  readonly store = openSyncStore({ userDataFolder: this.folder, onError() {} });
  readonly session = new TestSession({ accessKeyId: 'key', secretAccessKey: 'secret' });
  readonly workbench = createWorkbench(storesIn(this.folder), () => 'work');
  /** The threads that were started, in their order. */
  readonly threads: TestWatchThread[] = [];
  /** What has happened, in its order. */
  readonly log: string[] = [];
  /** How the next runs end. */
  status: LastRun['status'] = 'success';
  isSending = false;
  /** Whether a run is under way. */
  isPending = false;
  /** What the program was told last. */
  hasAutoSync = false;
  /** What the next pulls answer, beside that they went well. */
  pull: (id: string, paths?: string[]) => Partial<PullResult> = () => ({});
  readonly #lastRuns = new Map<string, LastRun>();
  readonly #claims = new Map<string, AbortController>();

  /**
   * The functions in here read the fields of this object when they are called, so a test can
   * change status, pull or isPending after the construction and the next call follows it.
   */
  readonly parts = {
    services: {
      ...this.session,
      workbench: this.workbench,
      identity: { ...this.session.identity, accountIdentifiers: () => ['me', 'formerly me'] },
      status: {
        setHasAutoSyncProfiles: (has: boolean) => {
          this.hasAutoSync = has;
        },
        showSyncProgress() {},
        showWaiting() {},
      },
    },
    store: this.store,
    engine: {
      syncProfile: async (id: string, cause: string) => {
        this.log.push(`${cause} run of ${id}`);
        const { status } = this;
        const before = this.#lastRuns.get(id);
        // Counts how often the same status has come again in a row: three successes give 0, 1 and
        // 2, and a different status starts at 0 again.
        const repeats = before?.status === status ? before.repeats + 1 : 0;
        this.#lastRuns.set(id, { status, endedAt: Date.now(), repeats });
      },
      pullProfile: async (id: string, cause: string, paths?: string[]) => {
        this.log.push(`${cause} pull of ${[id, ...(paths ?? [])].join(' ')}`);
        const pathOutcomes = Object.fromEntries((paths ?? []).map((path) => [path, 'succeeded' as const]));
        // What the test's pull function returns is spread last, so it can replace ok or the
        // outcomes of single paths. Without it each requested path counts as succeeded.
        return { ...emptyPull, ok: true, pathOutcomes, ...this.pull(id, paths) };
      },
      claim: async <Result>(
        id: string,
        _activity: string,
        work: (signal: AbortSignal) => Promise<Result>,
      ) => {
        // The profile counts as busy from here until the work has settled, whether it succeeds or
        // fails.
        const stop = new AbortController();
        this.#claims.set(id, stop);
        return await work(stop.signal).finally(() => this.#claims.delete(id));
      },
      // Only noted: a claim on the profile goes on, unlike with stopAllSyncs.
      stopSync: async (id: string, mode: string) => void this.log.push(`${mode} ${id}`),
      stopAllSyncs: async (mode: string) => {
        this.log.push(`${mode} all`);
        // Aborting does not empty the map. Each claim leaves it when its own work has ended, so
        // hasActiveSyncs can still be true right after this.
        for (const stop of this.#claims.values()) stop.abort();
      },
      isPending: () => this.isPending,
      isBusy: (id: string) => this.#claims.has(id),
      hasActiveSyncs: () => this.#claims.size > 0,
      getLastRun: (id: string) => this.#lastRuns.get(id),
      getSyncState: () => ({
        globalProgress: this.isSending ? ({} as never) : null,
        fileQueue: [],
        progress: [],
        pullProblems: [],
      }),
    },
    events: {
      push: (event: string, payload: unknown) => void this.log.push(`${event} ${JSON.stringify(payload)}`),
      profilesChanged() {},
      error: (id: string, message: string) => void this.log.push(`${id}: ${message}`),
    },
    interruptedUploads: {
      recover: async ({ id }: FolderSyncProfile, signal: AbortSignal) => {
        this.log.push(`recovery of ${id}`);
        // Stays under way until the signal is aborted, so a test can see what happens during a
        // recovery.
        await new Promise((resolve) => signal.addEventListener('abort', resolve));
      },
      drainPendingAborts: async () => void this.log.push('drain'),
    },
  };
  /**
   * The factory runs once for each thread that is started, so the length of threads tells how
   * often that was.
   */
  readonly automatic = new AutomaticSyncs(this.parts, () => {
    const thread = new TestWatchThread();
    this.threads.push(thread);
    return thread;
  });
  readonly work = new FolderSyncWork(this.parts, this.automatic, {
    flushPendingRemoteStatus: async () => {},
    setFolderSyncUserEmail() {},
  });

  /** Saves a profile with a folder of its own, that syncs by itself unless told otherwise. */
  add(id: string, fields: Partial<FolderSyncProfile> = {}): FolderSyncProfile {
    // The id names the folder, and mkdirSync throws if it exists, so each id can be added once.
    const localPath = join(this.folder, id);
    mkdirSync(localPath);
    // The given fields come last and can replace the account: 'me' and 'formerly me' are the two
    // identifiers that the identity above answers with.
    const profile = testProfile(localPath, { id, accountIdentifier: 'me', ...fields });
    this.store.profiles.saveProfile(profile);
    return profile;
  }

  /** What has happened since the last look. */
  takeLog(): string[] {
    return this.log.splice(0);
  }

  setReadOnly(isReadOnly: boolean): void {
    this.workbench.profiles.setReadOnly(activeProfile(this.workbench), isReadOnly);
  }

  [Symbol.dispose](): void {
    // Not awaited, as a disposer of this kind is synchronous. The folder goes last, after the
    // store in it is closed.
    void this.work.release();
    this.store.close();
    this.session[Symbol.dispose]();
    rmSync(this.folder, { recursive: true, force: true });
  }
}
