/*
 * Gathers what a running pull reports and turns it into progress for the window, a finished run
 * record and a notification. While files arrive, `beginFile` hands out a callback that counts
 * bytes, `endFile` takes that callback back, and `tellProgress` sends the sums as they stand.
 * `end` comes last: it has the tally compared with the problems known before, and that answer
 * decides how much of the pull is recorded and announced.
 */
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import type { PullResult } from '@corvane/bridge/folder-sync/runs.ts';
import type { RunCause } from '../run/runCause.ts';
import type { RunningSyncs } from '../run/runningSyncs.ts';
import type { RunRecord } from '../run/runRecord.ts';
import { noCounts } from '../run/runSummary.ts';
import type { SyncNotifications } from '../run/syncNotifications.ts';
import type { SyncEvents } from '../syncEvents.ts';
import { pullStopped } from './emptyPull.ts';
import { describeFailures, type PullProblems } from './pullProblems.ts';
import type { PullTally } from './pullTally.ts';

export interface PullReportParts {
  events: SyncEvents;
  notifications: SyncNotifications;
  running: RunningSyncs;
  pullProblems: PullProblems;
}

/** What the user sees of a pull. One that nobody has asked for shows only when it brings something, and tells what is new. */
export class PullReport {
  readonly #parts: PullReportParts;
  readonly #profile: FolderSyncProfile;
  readonly #record: RunRecord;
  readonly #cause: RunCause;
  readonly #begun = performance.now();
  readonly #progress = { filesTotal: 0, filesDone: 0, bytesTotal: 0, bytesDone: 0 };
  #currentFile: string | null = null;
  #waiting: string | undefined;
  /**
   * Starts true for a pull with the cause `asked`. For others `tellProgress` switches it on, and
   * nothing switches it off again.
   */
  #isShown: boolean;

  constructor(parts: PullReportParts, profile: FolderSyncProfile, record: RunRecord, cause: RunCause) {
    this.#parts = parts;
    this.#profile = profile;
    this.#record = record;
    this.#cause = cause;
    this.#isShown = cause === 'asked';
  }

  /** Says why the pull rests, and without a reason that it goes on. */
  wait(reason?: string): void {
    this.#waiting = reason;
    this.tellProgress();
  }

  /** Answers what to call with how many bytes of the file have arrived. */
  beginFile(relPath: string, size: number): (bytes: number) => void {
    this.#currentFile = relPath;
    this.#progress.filesTotal++;
    this.#progress.bytesTotal += size;
    // `bytes` is the file's total so far, not a step. Reports of 400 and then 700 add 400 and 300,
    // and a lower total after a fresh start takes the difference off again. Each file has its own
    // `arrived`, so several can be under way at once.
    let arrived = 0;
    return (bytes) => {
      this.#progress.bytesDone += bytes - arrived;
      arrived = bytes;
    };
  }

  endFile(onProgress: (bytes: number) => void, size: number): void {
    // Adds what the last report left out, so that the sum matches the `size` that `beginFile` has
    // put into the total.
    onProgress(size);
    this.#progress.filesDone++;
  }

  /** Is called now and then. */
  tellProgress(): void {
    // Once shown, the pull stays shown. So `wait()` without a reason still sends a message, and
    // the window learns that the rest is over.
    this.#isShown ||= this.#progress.filesTotal > 0 || this.#waiting !== undefined;
    if (!this.#isShown) return;
    this.#parts.running.tellPull({
      profileId: this.#profile.id,
      phase: 'downloading',
      currentFile: this.#currentFile,
      ...this.#progress,
      ...(this.#waiting && { waiting: this.#waiting }),
    });
  }

  async end(tally: PullTally): Promise<void> {
    const { result, failures, removals, newConflicts, hasEndedConflicts } = tally;
    const { id } = this.#profile;
    const { error, downloaded, conflicts, failed } = result;
    const { running, events, notifications, pullProblems } = this.#parts;
    const isAsked = this.#cause === 'asked';
    // A scheduled pull fails again and again in the same way.
    const isNewProblem = pullProblems.note(id, tally);
    // Conflicts that have merely ended are no news: they refresh the profiles below, but bring no
    // record and no notification.
    const hasNews = downloaded + removals > 0 || newConflicts > 0 || isNewProblem;
    if (isAsked || hasNews) await this.#finishRecord(result, removals, describeFailures(failures));
    running.endPull(id);
    if (hasNews || hasEndedConflicts) events.profilesChanged();
    if (error === pullStopped || !(isAsked || hasNews)) return;
    notifications.notifyProfile(this.#profile, {
      kind: 'pull',
      cause: this.#cause,
      milliseconds: performance.now() - this.#begun,
      needsAttention: isNewProblem || newConflicts > 0,
      summary: error ?? `${downloaded} downloaded, ${conflicts} conflict(s), ${failed} failed.`,
      hasChangedFiles: downloaded > 0,
    });
  }

  async #finishRecord(result: PullResult, deletes: number, problems: readonly string[]): Promise<void> {
    const { error, downloaded, conflicts, failed, bytesDownloaded } = result;
    // Counts only if something went wrong. With 3 files downloaded, 1 failed and no `error`, the
    // status is `error` and the message lists the reasons.
    const ended = error === pullStopped ? 'cancelled' : 'error';
    await this.#record.finish({
      ...noCounts,
      status: error || failed > 0 ? ended : 'success',
      deletes,
      downloads: downloaded,
      failedDownloads: failed,
      conflicts,
      bytesTransferred: bytesDownloaded,
      errorMessage: error ?? (problems.join(' ') || null),
    });
  }
}
