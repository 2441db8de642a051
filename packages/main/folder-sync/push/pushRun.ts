import { isDeepStrictEqual } from 'node:util';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { isIn } from '../../disk/findAround.ts';
import { inThousands } from '../../text/inThousands.ts';
import { MultipartStoppedError } from '../../transfers/index.ts';
import { type PushPlan, planPush } from '../plan/planPush.ts';
import { assertNotSetBack } from '../run/folderMark.ts';
import { markFolder, openFolder } from '../run/openFolder.ts';
import type { RunCause } from '../run/runCause.ts';
import type { RunningSyncs } from '../run/runningSyncs.ts';
import { RunRecord } from '../run/runRecord.ts';
import { describeSkipped, type RunCounts } from '../run/runSummary.ts';
import { FOLDER_SYNC_MAX_FILES_CAP } from '../scan/folderWalk.ts';
import { PathPatterns } from '../scan/pathPatterns.ts';
import { type FolderScan, scanFolder } from '../scan/scanFolder.ts';
import type { SyncedFolder } from '../scan/syncedFolder.ts';
import type { FolderSyncServices } from '../services.ts';
import { discardUploads } from '../steps/discardUpload.ts';
import type { SyncStore } from '../store/syncStore.ts';
import type { ApprovedUploads } from './approvedUploads.ts';
import type { ConfirmationGate, ParkedPlan } from './confirmationGate.ts';
import type { FileRests } from './fileRests.ts';
import type { SharedLanes } from './largeUploads.ts';
import { PlanWork } from './planWork.ts';
import { type ReportParts, RunReport, type RunStatus } from './runReport.ts';

/** In milliseconds: how often a run writes down what it has done, tells how far it is, and looks whether it may go on. */
const interval = 500;

interface RunParts extends ReportParts {
  services: FolderSyncServices;
  store: SyncStore;
  gate: ConfirmationGate;
  running: RunningSyncs;
  rests: FileRests;
  sharedLanes: SharedLanes;
  approvedUploads: ApprovedUploads;
  /** Hears of each look through the folder. */
  onScan(scan: FolderScan): void;
  /** Whether the run makes sure that the bucket still has anything, also when nothing has changed here. */
  looksAtBucket: boolean;
  /** Hears how a run stands that only waits for large files. */
  onRest(end: RunEnd): void;
  /** Returns when nothing else is done to the profile: while the run rests, something may begin. */
  untilAlone(): Promise<void>;
}

export interface RunEnd {
  status: RunStatus;
  /** Files were written to while they were sent: another run is due. */
  isOutdated?: boolean;
  /** Files wait for the user's decision. */
  hasConflicts?: boolean;
}

/** What a look through the folder has come to. */
interface Pass {
  scan: FolderScan;
  plan: PushPlan;
  /** The paths of large files that were left alone, as they were under way. */
  underWay: ReadonlySet<string>;
  /** Nothing of the plan was done: it waits for the user. */
  parked: ParkedPlan | undefined;
}

/**
 * Brings a bucket's prefix in line with a profile's folder. While nothing but large files is under way it can look through the
 * folder once more, so that they hold up nothing else.
 */
export class PushRun {
  readonly #parts: RunParts;
  #profile: FolderSyncProfile;
  readonly #stop: AbortController;
  readonly #record: RunRecord;
  readonly #report: RunReport;
  #folder: SyncedFolder | undefined;
  #work: PlanWork | undefined;
  /** A drive that does not answer is asked once. */
  #isLooking = false;
  /** Ends the rest in which only large files are under way. */
  #endRest: (() => void) | undefined;
  /** Why the run has stopped itself. */
  #failure: unknown;

  constructor(parts: RunParts, profile: FolderSyncProfile, cause: RunCause, stop: AbortController) {
    this.#parts = parts;
    this.#profile = profile;
    this.#stop = stop;
    this.#record = new RunRecord(parts.store, profile);
    this.#report = new RunReport(parts, profile, this.#record, cause);
  }

  /** Answers how the run has ended, and never fails. */
  async run(): Promise<RunEnd> {
    const timer = setInterval(() => void this.#look(), interval);
    try {
      const work = await this.#prepare();
      let pass: Pass;
      do pass = await this.#lookThrough(work);
      while (await this.#rest(work, pass));
      return await this.#complete(work, pass);
    } catch (error) {
      return { status: await this.#endEarly(error) };
    } finally {
      clearInterval(timer);
      this.#parts.running.delete(this.#profile.id);
    }
  }

  /** Whether only large files are under way: `lookAgain` may be called. */
  get isResting(): boolean {
    return this.#endRest !== undefined && !this.#stop.signal.aborted;
  }

  lookAgain(): void {
    this.#endRest?.();
  }

  /** Looks whether the folder can be synced. */
  async #prepare(): Promise<PlanWork> {
    const { events, looksAtBucket } = this.#parts;
    const { signal } = this.#stop;
    const waiting = { signal, onWaiting: (reason?: string) => this.#report.wait(reason) };
    const { scope, root } = await openFolder(this.#parts, this.#profile, waiting, { looksAtBucket });
    this.#folder = root;
    this.#work = new PlanWork(scope, {
      signal,
      rests: this.#parts.rests,
      sharedLanes: this.#parts.sharedLanes,
      approvedUploads: this.#parts.approvedUploads,
      record: this.#record,
      onConflict: (conflict) => events.push('onFolderSyncConflict', conflict),
    });
    return this.#work;
  }

  /** Looks through the folder and does what there is to do, but does not wait for large files. */
  async #lookThrough(work: PlanWork): Promise<Pass> {
    this.#profile = this.#parts.store.profiles.getProfile(this.#profile.id) ?? this.#profile;
    const underWay = await work.startPass();
    // The scan reads from the disk what is known.
    await this.#write();
    const scan = await this.#scan();
    const isOther = ({ relPath }: { relPath: string }) => !underWay.has(relPath);
    const others = { ...scan, changed: scan.changed.filter(isOther), missing: scan.missing.filter(isOther) };
    const announced = this.#findAnnounced(scan);
    const plan = await planPush(others, { profile: this.#profile, announced, signal: this.#stop.signal });
    this.#stop.signal.throwIfAborted();
    // Written down with the next line, so that they are not read again while the plan waits.
    for (const [relPath, entry] of plan.refreshed) this.#record.keep(relPath, entry);
    await this.#forget(plan.forgotten);
    const parked = this.#park(plan);
    if (parked) this.#report.announce(parked);
    else await this.#carryOut(work, plan);
    return { scan, plan, underWay, parked };
  }

  /** Waits for the large files. Answers whether the folder is to be looked through again before. */
  async #rest(work: PlanWork, { parked }: Pass): Promise<boolean> {
    if (work.large.isEmpty) return false;
    let isAsked = false;
    const asked = new Promise<void>((resolve) => {
      this.#endRest = () => {
        isAsked = true;
        resolve();
      };
    });
    // While the run rests, others may read what is known.
    await this.#write();
    this.#parts.onRest(parked ? { status: 'needs-confirmation' } : endOf('success', work.counts));
    await Promise.race([asked, work.large.ended]);
    this.#endRest = undefined;
    await this.#parts.untilAlone();
    this.#stop.signal.throwIfAborted();
    return isAsked;
  }

  async #scan(): Promise<FolderScan> {
    const { signal } = this.#stop;
    const found = await scanFolder(this.#profile, { store: this.#parts.store, signal });
    signal.throwIfAborted();
    this.#parts.onScan(found);
    if (found.truncated) {
      throw new Error(
        `This folder contains more than ${inThousands(FOLDER_SYNC_MAX_FILES_CAP)} files. Pick a subfolder or add exclude patterns (e.g. node_modules/**, build/**) to reduce the scope.`,
      );
    }
    // All that was on a drive would seem deleted.
    await this.#assertSame();
    await assertNotSetBack(this.#parts.store, this.#profile);
    const { hashCaches } = this.#parts.store;
    hashCaches.applyHashCacheChanges(this.#profile.id, [], found.hidden);
    hashCaches.setDrives(this.#profile.id, found.drives);
    this.#noteLinkedFolders(found);
    return found;
  }

  /** Answers the files that may have been sent without a note. Another one may get the name of those that are gone. */
  #findAnnounced({ changed, missing, unmounted }: FolderScan): ReadonlySet<string> {
    const { announcedUploads } = this.#parts.store;
    const announced = announcedUploads.listPaths(this.#profile.id);
    if (announced.size === 0) return announced;
    const found = new Set([...changed, ...missing].map(({ relPath }) => relPath));
    const gone = [...announced].filter((relPath) => !found.has(relPath) && !isIn(unmounted, relPath));
    announcedUploads.end(this.#profile.id, gone);
    return announced;
  }

  /** At once, and not only when the run has ended well: a new file may get the name of one that is gone. */
  async #forget(relPaths: readonly string[]): Promise<void> {
    for (const relPath of relPaths) this.#record.forget(relPath);
    await this.#write();
    if (this.#profile.mirrorsFromNextLook)
      this.#parts.updateProfile(this.#profile.id, { mirrorsFromNextLook: false });
  }

  #noteLinkedFolders({ linkedFolders }: FolderScan): void {
    const { id, linkedFolders: known = { total: 0, first: [] } } = this.#profile;
    if (linkedFolders && !isDeepStrictEqual(linkedFolders, known))
      this.#parts.updateProfile(id, { linkedFolders });
  }

  /** Parks a plan that must wait for the user, and tells the window when one that was waiting has become pointless. */
  #park(plan: PushPlan): ParkedPlan | undefined {
    const { gate, events } = this.#parts;
    const { id: profileId } = this.#profile;
    const hadWaiting = gate.has(profileId);
    const parked = gate.park(this.#profile, plan);
    if (hadWaiting && !parked) events.push('onFolderSyncPendingConfirmation', { profileId, cleared: true });
    return parked;
  }

  async #carryOut(work: PlanWork, plan: PushPlan): Promise<void> {
    const { uploads, renames, markers, deletions } = plan;
    const hasWork = [uploads, renames, markers, deletions].some(({ length }) => length > 0);
    if (!hasWork && this.#profile.lastSyncAt) return;
    this.#report.begin(work.files, work.counts);
    this.#parts.running.add(this.#profile.id, work.files);
    await work.carryOut(plan, () => this.#assertSame());
  }

  async #complete(work: PlanWork, { scan, plan, underWay, parked }: Pass): Promise<RunEnd> {
    if (parked) return { status: await this.#report.park(parked) };
    await work.finish(() => this.#assertSame());
    const { uploads, renames, deletions, locked } = plan;
    await this.#write();
    await this.#assertSame();
    const { collisions, links, unmounted } = scan;
    const pathsOf = (files: readonly { relPath: string }[]) => files.map(({ relPath }) => relPath);
    const sent = [...pathsOf(uploads), ...pathsOf(renames.map(({ to }) => to)), ...pathsOf(locked)];
    const gone = [...pathsOf(deletions), ...pathsOf(renames.map(({ from }) => from))];
    const kept = new Set([...sent, ...underWay, ...unmounted]);
    await discardUploads(this.#parts, this.#profile.id, kept);
    this.#endConflicts(new Set([...kept, ...gone]));
    await markFolder(this.#parts, this.#profile);
    const { counts, advice } = work;
    const skipped = {
      locked: locked.length,
      cancelled: work.files.cancelled,
      hidden: collisions.length,
      links: links.size,
      unmounted: unmounted.size,
    };
    const messages = describeSkipped(scan, locked);
    const status = await this.#report.complete({ ...counts, ...skipped }, advice, messages);
    return endOf(status, counts);
  }

  /**
   * Ends those of files with nothing left to do: they are as they last were in step, are gone and were never sent, or are excluded
   * by now.
   */
  #endConflicts(awaited: ReadonlySet<string>): void {
    const { conflicts } = this.#parts.store;
    const patterns = new PathPatterns(this.#profile);
    for (const { relPath, kind } of conflicts.listConflictsForProfile(this.#profile.id)) {
      const isOver = kind === 'multi-device' ? !isIn(awaited, relPath) : !patterns.isSynced(relPath);
      if (isOver) conflicts.clearConflict(this.#profile.id, relPath);
    }
  }

  async #endEarly(error: unknown): Promise<RunStatus> {
    this.#fail(error);
    await this.#work?.large.ended;
    // What could not be written is found out by the next run.
    await this.#write().catch(() => {});
    return this.#failure === undefined ? await this.#report.stop() : await this.#report.fail(this.#failure);
  }

  async #look(): Promise<void> {
    this.#report.tellProgress();
    if (this.#isLooking) return;
    this.#isLooking = true;
    try {
      await this.#write();
      await this.#assertSame();
    } catch (error) {
      this.#fail(error);
    } finally {
      this.#isLooking = false;
    }
  }

  /** Stops all that is under way, unless that was asked for before. */
  #fail(error: unknown): void {
    if (this.#stop.signal.aborted) return;
    this.#failure = error;
    this.#stop.abort(new MultipartStoppedError('pause'));
  }

  /** Fails once the run was stopped, or the profile or its folder is not the one that it began with. */
  async #assertSame(): Promise<void> {
    await this.#folder?.assertSame();
    if (!this.#record.isCurrent) this.#stop.abort(new MultipartStoppedError('pause'));
    this.#stop.signal.throwIfAborted();
  }

  async #write(): Promise<void> {
    if (this.#work) {
      this.#record.add(this.#work.files.takeResults());
      const { id: profileId, bucketName } = this.#profile;
      const changedKeys = this.#work.files.takeChangedKeys();
      if (changedKeys.length) this.#parts.services.onObjectsChanged?.({ profileId, bucketName, changedKeys });
    }
    if (this.#report.hasNews) this.#record.begin();
    await this.#record.write();
  }
}

function endOf(status: RunStatus, { changed, conflicts }: RunCounts): RunEnd {
  return { status, isOutdated: changed > 0, hasConflicts: conflicts > 0 };
}
