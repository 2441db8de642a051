import { isDeepStrictEqual } from 'node:util';
import type { FolderSyncProgress } from '@corvane/bridge/folder-sync/events.ts';
import type { SyncState } from '@corvane/bridge/folder-sync/runs.ts';
import type { RunFiles } from '../push/runFiles.ts';
import type { SyncEvents } from '../syncEvents.ts';

/** How many files of all runs the window is shown. */
const shownFiles = 200;
/** In milliseconds. */
const interval = 1000;

/** Tells the window each second how far all runs together are that have something to do. */
export class RunningSyncs {
  readonly #events: SyncEvents;
  readonly #isHidden: (profileId: string) => boolean;
  readonly #runs = new Map<string, RunFiles>();
  /** What was told last of each run. */
  readonly #progress = new Map<string, FolderSyncProgress>();
  #timer: NodeJS.Timeout | undefined;
  #hasTold = false;
  #last = { bytes: 0, time: 0 };

  /** The window is told nothing of hidden profiles. */
  constructor(events: SyncEvents, isHidden: (profileId: string) => boolean) {
    this.#events = events;
    this.#isHidden = isHidden;
  }

  add(profileId: string, files: RunFiles): void {
    this.#runs.set(profileId, files);
    if (this.#timer) return;
    this.#last = { bytes: 0, time: performance.now() };
    this.#timer = setInterval(() => this.#tell(), interval);
  }

  /** Tells the window at once how far one run is, unless it knows. */
  tellProgress(progress: FolderSyncProgress): void {
    if (isDeepStrictEqual(progress, this.#progress.get(progress.profileId))) return;
    this.#progress.set(progress.profileId, progress);
    this.#events.push('onFolderSyncProgress', progress);
  }

  /** Tells the window how far a pull is. Beside a push that waits for large files, only that one is shown. */
  tellPull(progress: FolderSyncProgress): void {
    if (!this.#runs.has(progress.profileId)) this.tellProgress(progress);
  }

  endPull(profileId: string): void {
    const last = this.#progress.get(profileId);
    if (!last || this.#runs.has(profileId)) return;
    this.tellProgress({ ...last, phase: 'done' });
    this.#progress.delete(profileId);
  }

  filesOf(profileId: string): RunFiles | undefined {
    return this.#runs.get(profileId);
  }

  delete(profileId: string): void {
    this.#progress.delete(profileId);
    if (!this.#runs.delete(profileId) || this.#runs.size > 0) return;
    clearInterval(this.#timer);
    this.#timer = undefined;
    if (!this.#hasTold) return;
    this.#hasTold = false;
    this.#events.push('onFolderSyncGlobalProgress', null);
    this.#events.push('onFolderSyncFileQueue', []);
  }

  getSyncState(bytesPerSecond = 0): Omit<SyncState, 'pullProblems'> {
    const shown = [...this.#runs].filter(([profileId]) => !this.#isHidden(profileId));
    const runs = shown.map(([, files]) => files);
    const progress = [...this.#progress.values()].filter(({ profileId }) => !this.#isHidden(profileId));
    if (runs.length === 0) return { globalProgress: null, fileQueue: [], progress };
    const sum = (field: 'filesTotal' | 'filesDone' | 'bytesTotal' | 'bytesDone') =>
      runs.reduce((total, { progress }) => total + progress[field], 0);
    const totalBytes = sum('bytesTotal');
    const transferredBytes = sum('bytesDone');
    return {
      globalProgress: {
        totalFiles: sum('filesTotal'),
        completedFiles: sum('filesDone'),
        totalBytes,
        transferredBytes,
        activeProfileCount: runs.length,
        bytesPerSecond,
        estimatedSecondsRemaining:
          bytesPerSecond > 0 ? Math.round((totalBytes - transferredBytes) / bytesPerSecond) : 0,
      },
      fileQueue: runs
        .flatMap((files) => files.list(Math.ceil(shownFiles / runs.length)))
        .slice(0, shownFiles),
      progress,
    };
  }

  #tell(): void {
    this.#hasTold = true;
    const bytes = [...this.#runs.values()].reduce((total, { progress }) => total + progress.bytesDone, 0);
    const time = performance.now();
    const seconds = (time - this.#last.time) / 1000;
    // The bytes of a run that has ended are gone.
    const bytesPerSecond = Math.max(0, Math.round((bytes - this.#last.bytes) / seconds));
    this.#last = { bytes, time };
    const { globalProgress, fileQueue } = this.getSyncState(bytesPerSecond);
    this.#events.push('onFolderSyncGlobalProgress', globalProgress);
    this.#events.push('onFolderSyncFileQueue', fileQueue);
  }
}
