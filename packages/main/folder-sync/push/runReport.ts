import type { FolderSyncProgress } from '@corvane/bridge/folder-sync/events.ts';
import type { SyncHistoryEntry } from '@corvane/bridge/folder-sync/history.ts';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import type { RunCause } from '../run/runCause.ts';
import type { RunningSyncs } from '../run/runningSyncs.ts';
import type { RunRecord } from '../run/runRecord.ts';
import { describeParked, explainFailure, noCounts, type RunCounts, summarizeRun } from '../run/runSummary.ts';
import type { SyncNotifications } from '../run/syncNotifications.ts';
import type { SyncEvents } from '../syncEvents.ts';
import type { ParkedPlan } from './confirmationGate.ts';
import { noProgress, type RunFiles } from './runFiles.ts';

export type RunStatus = Exclude<SyncHistoryEntry['status'], 'running'>;

export interface ReportParts {
  events: SyncEvents;
  notifications: SyncNotifications;
  running: Pick<RunningSyncs, 'tellProgress'>;
  updateProfile(id: string, changes: Partial<FolderSyncProfile>): unknown;
}

/** What the user sees of a run. One that nobody has asked for tells only what is new. */
export class RunReport {
  readonly #parts: ReportParts;
  /** The profile as it was before the run. */
  readonly #profile: FolderSyncProfile;
  readonly #record: RunRecord;
  readonly #cause: RunCause;
  readonly #begun = performance.now();
  #isShown = false;
  #hasEnded = false;
  #files: RunFiles | undefined;
  #counts: Readonly<RunCounts> = noCounts;
  #waiting: string | undefined;

  constructor(parts: ReportParts, profile: FolderSyncProfile, record: RunRecord, cause: RunCause) {
    this.#parts = parts;
    this.#profile = profile;
    this.#record = record;
    this.#cause = cause;
    if (cause === 'asked') this.#show();
  }

  /** The run has something to do: from here on these tell how far it is. */
  begin(files: RunFiles, counts: Readonly<RunCounts>): void {
    this.#files = files;
    this.#counts = counts;
  }

  /** Whether the run belongs in the profile's history: the user has asked for it, or it has changed something. */
  get hasNews(): boolean {
    const { uploads, renames, deletes } = this.#counts;
    return this.#cause === 'asked' || uploads + renames + deletes > 0;
  }

  /** Says why the run rests, and without a reason that it goes on. */
  wait(reason?: string): void {
    this.#waiting = reason;
    this.tellProgress();
  }

  /** Is called now and then: what nobody has asked for and is done at once never shows as running. */
  tellProgress(): void {
    // A request that nobody waited for may end later.
    if (this.#hasEnded) return;
    if (this.#files || this.#waiting) this.#show();
    if (this.#isShown) this.#sendProgress(this.#files ? 'uploading' : 'scanning');
  }

  /** `skipped` says which files were left out, for the user. */
  async complete(counts: RunCounts, advice: string | undefined, skipped: string[]): Promise<RunStatus> {
    this.#counts = counts;
    const message = summarizeRun(counts, advice);
    const status = counts.failedUploads + counts.failedDeletes > 0 ? 'error' : 'success';
    if (this.#isNews(message)) for (const each of skipped) this.#tellError(each);
    const lastSyncAt = new Date().toISOString();
    const changes = { lastSyncAt, lastSyncStatus: status, lastSyncError: message } as const;
    return await this.#end(status, message, { ...changes, firstRunConfirmed: true });
  }

  /** Tells of a plan that waits for the user. The run may go on for hours: large files are under way. */
  announce({ summary, isRepeated }: ParkedPlan): void {
    this.#parts.events.push('onFolderSyncPendingConfirmation', summary);
    const message = describeParked(summary);
    if (summary.reason === 'catastrophic-delete' && !isRepeated) this.#tellError(message);
    this.#notify(true, message);
  }

  async park({ summary, isRepeated }: ParkedPlan): Promise<RunStatus> {
    const message = describeParked(summary);
    const changes =
      summary.reason === 'catastrophic-delete'
        ? ({ lastSyncStatus: 'error', lastSyncError: message } as const)
        : ({ lastSyncStatus: 'idle', lastSyncError: null } as const);
    return await this.#end('needs-confirmation', message, changes, this.hasNews || !isRepeated);
  }

  async stop(): Promise<RunStatus> {
    const changes = { lastSyncStatus: 'idle', lastSyncError: 'Sync cancelled' } as const;
    return await this.#end('cancelled', null, this.#isShown ? changes : {});
  }

  async fail(error: unknown): Promise<RunStatus> {
    console.error('[folderSyncEngine] syncProfile error:', error);
    const message = explainFailure(error);
    if (this.#isNews(message)) this.#tellError(message);
    return await this.#end('error', message, { lastSyncStatus: 'error', lastSyncError: message });
  }

  #show(): void {
    if (this.#isShown) return;
    this.#isShown = true;
    this.#parts.updateProfile(this.#profile.id, { lastSyncStatus: 'syncing', lastSyncError: null });
    this.#sendProgress('scanning');
  }

  #sendProgress(phase: FolderSyncProgress['phase']): void {
    const { id: profileId } = this.#profile;
    const waiting = phase !== 'done' && this.#waiting;
    const progress = { profileId, phase, ...(this.#files?.progress ?? noProgress) };
    this.#parts.running.tellProgress({ ...progress, ...(waiting && { waiting }) });
  }

  #isNews(message: string | null): boolean {
    return this.hasNews || (message !== null && message !== this.#profile.lastSyncError);
  }

  #tellError(message: string): void {
    this.#parts.events.error(this.#profile.id, message);
  }

  async #end(
    status: RunStatus,
    message: string | null,
    changes: Partial<FolderSyncProfile>,
    isNews = this.#isNews(message),
  ): Promise<RunStatus> {
    this.#hasEnded = true;
    if (isNews) await this.#record.finish({ ...this.#counts, status, errorMessage: message });
    this.#parts.updateProfile(this.#profile.id, changes);
    if (this.#isShown || this.hasNews) this.#sendProgress('done');
    const { uploads, deletes, conflicts } = this.#counts;
    const summary = message ?? `${uploads} uploaded, ${deletes} deleted, ${conflicts} conflict(s).`;
    if (status !== 'cancelled') this.#notify(status !== 'success' || conflicts > 0, summary);
    return status;
  }

  #notify(needsAttention: boolean, summary: string): void {
    const milliseconds = performance.now() - this.#begun;
    const run = { kind: 'push', cause: this.#cause, milliseconds, needsAttention, summary } as const;
    this.#parts.notifications.notifyProfile(this.#profile, run);
  }
}
