import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { lastingClient } from '../../connections/index.ts';
import { inThousands } from '../../inThousands.ts';
import { messageOf } from '../../messageOf.ts';
import { MultipartStoppedError } from '../../transfers/index.ts';
import { type PushPlan, planPush } from '../plan/planPush.ts';
import { canonicalizeS3Prefix } from '../scan/canonicalizeS3Prefix.ts';
import { FOLDER_SYNC_MAX_FILES_CAP } from '../scan/folderWalk.ts';
import { LocalPathPresence } from '../scan/localPathPresence.ts';
import { type FolderScan, scanFolder } from '../scan/scanFolder.ts';
import { ensureSyncRootMarker } from '../scan/syncRoot.ts';
import type { FolderSyncServices } from '../services.ts';
import { discardUploads } from '../steps/discardUpload.ts';
import { createBucketQuestions, type RunScope } from '../steps/step.ts';
import type { SyncStore } from '../store/syncStore.ts';
import type { ConfirmationGate, ParkedPlan } from './confirmationGate.ts';
import type { RunCause } from './folderSyncEngine.ts';
import { PlanWork } from './planWork.ts';
import { RunFiles } from './runFiles.ts';
import type { RunningSyncs } from './runningSyncs.ts';
import { RunRecord } from './runRecord.ts';
import { type ReportParts, RunReport, type RunStatus } from './runReport.ts';
import { describeSkipped, noCounts } from './runSummary.ts';
import { SyncedFolder } from './syncedFolder.ts';

/** In milliseconds: how often a run writes down what it has done, tells how far it is, and looks whether it may go on. */
const interval = 500;

export interface RunParts extends ReportParts {
  services: FolderSyncServices;
  store: SyncStore;
  gate: ConfirmationGate;
  running: RunningSyncs;
}

export interface RunEnd {
  status: RunStatus;
  /** Files were written to while they were sent: another run is due. */
  isOutdated?: boolean;
  /** Files wait for the user's decision. */
  hasConflicts?: boolean;
}

/** Brings a bucket's prefix in line with a profile's folder, once. */
export class PushRun {
  readonly #parts: RunParts;
  readonly #profile: FolderSyncProfile;
  readonly #stop: AbortController;
  readonly #record: RunRecord;
  readonly #report: RunReport;
  #folder: SyncedFolder | undefined;
  #files: RunFiles | undefined;
  #work: PlanWork | undefined;
  /** A drive that does not answer is asked once. */
  #isLooking = false;
  /** Why the run has stopped itself. */
  #failure: unknown;

  constructor(parts: RunParts, profile: FolderSyncProfile, cause: RunCause, stop: AbortController) {
    this.#parts = parts;
    this.#profile = profile;
    this.#stop = stop;
    this.#record = new RunRecord(parts.store, profile);
    this.#report = new RunReport(parts, profile, this.#record, cause);
  }

  /** Answers how it has ended, and never fails. */
  async run(): Promise<RunEnd> {
    const timer = setInterval(() => void this.#look(), interval);
    try {
      const scope = await this.#prepare();
      const scan = await this.#scan();
      const plan = await planPush(scan, { profile: this.#profile, signal: this.#stop.signal });
      this.#stop.signal.throwIfAborted();
      const parked = this.#park(plan);
      if (parked) return { status: await this.#report.park(parked) };
      await this.#carryOut(scope, plan);
      return await this.#complete(scan, plan);
    } catch (error) {
      return { status: await this.#endEarly(error) };
    } finally {
      clearInterval(timer);
      this.#parts.running.delete(this.#profile.id);
    }
  }

  /** Looks whether the folder can be synced, and holds on to who is signed in. */
  async #prepare(): Promise<RunScope> {
    const { store, services } = this.#parts;
    const profile = this.#profile;
    // First of all: somebody else may sign in while the folder is looked at.
    const owner = services.identity.currentOwner();
    if (!owner) throw new Error('No credentials available');
    const client = lastingClient(services, {
      signal: this.#stop.signal,
      onWaiting: (reason) => this.#report.wait(reason),
    });
    const hasHistory = store.hashCaches.countHashEntries(profile.id) > 0;
    this.#folder = await SyncedFolder.find(profile.localPath, hasHistory);
    const prefix = canonicalizeS3Prefix(profile.s3Prefix);
    if (prefix === null) {
      throw new Error('s3Prefix contains invalid path segments (.., absolute path, or malformed)');
    }
    const deviceId = await services.getMachineId().catch((error) => {
      console.warn('[folderSyncEngine] Could not resolve machine ID:', messageOf(error));
      return 'unknown';
    });
    return {
      services,
      store,
      profile,
      prefix,
      deviceId,
      owner,
      client,
      bucket: createBucketQuestions(),
      folder: new LocalPathPresence(profile.localPath),
    };
  }

  async #scan(): Promise<FolderScan> {
    const { signal } = this.#stop;
    const found = await scanFolder(this.#profile, { store: this.#parts.store, signal });
    signal.throwIfAborted();
    if (found.truncated) {
      throw new Error(
        `This folder contains more than ${inThousands(FOLDER_SYNC_MAX_FILES_CAP)} files. Pick a subfolder or add exclude patterns (e.g. node_modules/**, build/**) to reduce the scope.`,
      );
    }
    // All that was on a drive would seem deleted.
    await this.#assertSame();
    return found;
  }

  /** Also tells the window when a plan has become pointless that was waiting. */
  #park(plan: PushPlan): ParkedPlan | undefined {
    const { gate, events } = this.#parts;
    const { id: profileId } = this.#profile;
    const hadWaiting = gate.has(profileId);
    const parked = gate.park(this.#profile, plan);
    if (hadWaiting && !parked) events.push('onFolderSyncPendingConfirmation', { profileId, cleared: true });
    return parked;
  }

  async #carryOut(scope: RunScope, plan: PushPlan): Promise<void> {
    for (const [relPath, entry] of plan.refreshed) this.#record.keep(relPath, entry);
    const { uploads, renames, markers, deletions } = plan;
    const hasWork = [uploads, renames, markers, deletions].some(({ length }) => length > 0);
    if (!hasWork && this.#profile.lastSyncAt) return;
    this.#files = new RunFiles(scope, this.#stop.signal);
    this.#work = new PlanWork(scope, plan, {
      files: this.#files,
      record: this.#record,
      onConflict: (conflict) => this.#parts.events.push('onFolderSyncConflict', conflict),
    });
    this.#report.begin(this.#files, this.#work.counts);
    this.#parts.running.add(this.#profile.id, this.#files);
    await this.#work.run(() => this.#assertSame());
  }

  async #complete({ collisions }: FolderScan, plan: PushPlan): Promise<RunEnd> {
    const { uploads, renames, forgotten, locked } = plan;
    for (const relPath of forgotten) this.#record.forget(relPath);
    await this.#write();
    await this.#assertSame();
    const planned = [...uploads, ...renames.map(({ to }) => to), ...locked].map(({ relPath }) => relPath);
    await discardUploads(this.#parts, this.#profile.id, new Set(planned));
    this.#endConflicts(plan);
    await ensureSyncRootMarker(this.#profile.localPath);
    const { counts = noCounts, advice } = this.#work ?? {};
    const all = { ...counts, locked: locked.length, hidden: collisions.length };
    const status = await this.#report.complete(all, advice, describeSkipped(collisions, locked));
    return { status, isOutdated: counts.changed > 0, hasConflicts: counts.conflicts > 0 };
  }

  /** Ends those of files with nothing left to do: they are as they last were in step, or are gone and were never sent. */
  #endConflicts({ uploads, renames, deletions, locked }: PushPlan): void {
    const { conflicts } = this.#parts.store;
    const moved = renames.flatMap(({ from, to }) => [from, to]);
    const planned = new Set([...uploads, ...moved, ...deletions, ...locked].map(({ relPath }) => relPath));
    for (const { relPath, kind } of conflicts.listConflictsForProfile(this.#profile.id))
      if (kind === 'multi-device' && !planned.has(relPath))
        conflicts.clearConflict(this.#profile.id, relPath);
  }

  async #endEarly(error: unknown): Promise<RunStatus> {
    const isStopped = this.#stop.signal.aborted && this.#failure === undefined;
    try {
      await this.#write();
    } catch (reason) {
      this.#failure ??= reason;
    }
    return isStopped ? await this.#report.stop() : await this.#report.fail(this.#failure ?? error);
  }

  async #look(): Promise<void> {
    this.#report.tellProgress();
    if (this.#isLooking) return;
    this.#isLooking = true;
    try {
      await this.#write();
      await this.#assertSame();
    } catch (error) {
      if (this.#stop.signal.aborted) return;
      this.#failure = error;
      this.#stop.abort(new MultipartStoppedError('pause'));
    } finally {
      this.#isLooking = false;
    }
  }

  /** Fails once the run was stopped, or the profile or its folder is not the one that it began with. */
  async #assertSame(): Promise<void> {
    await this.#folder?.assertSame();
    if (!this.#record.isCurrent) this.#stop.abort(new MultipartStoppedError('pause'));
    this.#stop.signal.throwIfAborted();
  }

  async #write(): Promise<void> {
    if (this.#files) this.#record.add(this.#files.takeResults());
    if (this.#report.hasNews) this.#record.begin();
    await this.#record.write();
  }
}
