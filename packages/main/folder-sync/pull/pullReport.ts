import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import type { PullResult } from '@corvane/bridge/folder-sync/runs.ts';
import { visibleName } from '@corvane/bridge/visibleText.ts';
import { hasCode } from '../../awsErrors.ts';
import { isDiskFull } from '../../diskErrors.ts';
import { inThousands } from '../../inThousands.ts';
import { messageOf } from '../../messageOf.ts';
import type { RunCause } from '../run/folderSyncEngine.ts';
import type { RunningSyncs } from '../run/runningSyncs.ts';
import type { RunRecord } from '../run/runRecord.ts';
import { adviseOn, noCounts } from '../run/runSummary.ts';
import type { SyncNotifications } from '../run/syncNotifications.ts';
import type { ToldProblems } from '../run/toldProblems.ts';
import type { SyncEvents } from '../syncEvents.ts';
import { pullStopped } from './emptyPull.ts';
import type { PullTally } from './pullTally.ts';

export interface PullReportParts {
  events: SyncEvents;
  notifications: SyncNotifications;
  running: RunningSyncs;
  told: ToldProblems;
}

/** How many files with the same problem are named. */
const mostNamed = 3;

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

  constructor(parts: PullReportParts, profile: FolderSyncProfile, record: RunRecord, cause: RunCause) {
    this.#parts = parts;
    this.#profile = profile;
    this.#record = record;
    this.#cause = cause;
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
    let arrived = 0;
    return (bytes) => {
      this.#progress.bytesDone += bytes - arrived;
      arrived = bytes;
    };
  }

  endFile(onProgress: (bytes: number) => void, size: number): void {
    onProgress(size);
    this.#progress.filesDone++;
  }

  /** Is called now and then. */
  tellProgress(): void {
    if (this.#cause === 'automatic' && this.#progress.filesTotal === 0) return;
    this.#parts.running.tellPull({
      profileId: this.#profile.id,
      phase: 'downloading',
      currentFile: this.#currentFile,
      ...this.#progress,
      ...(this.#waiting && { waiting: this.#waiting }),
    });
  }

  async end({ result, failures, removals, newConflicts, hasEndedConflicts }: PullTally): Promise<void> {
    const { id } = this.#profile;
    const { error, downloaded, conflicts, failed } = result;
    const { running, events, notifications, told } = this.#parts;
    const isAsked = this.#cause === 'asked';
    const problems = describeFailures(failures);
    // A scheduled pull fails again and again in the same way.
    const isNewProblem = told.isNew(id, [...(error ? [error] : []), ...problems]);
    const hasNews = downloaded + removals > 0 || newConflicts > 0 || isNewProblem;
    if (isAsked || isNewProblem) for (const problem of problems) events.error(id, problem);
    if (isAsked || hasNews) await this.#finishRecord(result, removals, problems);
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

/** Says which files could not be brought, with each reason once; the same again, in whichever order they have failed. */
function describeFailures(failures: PullTally['failures']): string[] {
  const sorted = failures.toSorted((one, other) => (one.relPath < other.relPath ? -1 : 1));
  const reasons = Map.groupBy(sorted, ({ error }) => reasonOf(error));
  return [...reasons].map(([reason, files]) => {
    const names = files.slice(0, mostNamed).map(({ relPath }) => `“${visibleName(relPath)}”`);
    const others = files.length - names.length;
    return `Not downloaded: ${names.join(', ')}${others > 0 ? ` and ${inThousands(others)} more` : ''}. ${reason}`;
  });
}

function reasonOf(error: unknown): string {
  if (hasCode(error, 'InvalidObjectState')) return 'Archived: restore it in the bucket, then pull again.';
  if (isDiskFull(error) || hasCode(error, 'InsufficientDiskSpace'))
    return 'The disk of this computer is full: free some space, then pull again.';
  if (hasCode(error, 'EPERM', 'EACCES', 'EBUSY'))
    return 'The file or its folder is locked by another program, or may not be changed.';
  const advice = adviseOn(error);
  if (advice) return `${advice.charAt(0).toUpperCase()}${advice.slice(1)}.`;
  // What the system tells ends with paths, and the file had another one each time while it was received.
  return messageOf(error).replace(/, \w+ '.*/s, '') || 'Download failed';
}
