import { extname } from 'node:path';
import type { SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import { inLanes } from '../../async/inLanes.ts';
import { inPortions } from '../../async/inPortions.ts';
import type { PlannedRename, PlannedUpload, PushPlan } from '../plan/planPush.ts';
import type { RunRecord } from '../run/runRecord.ts';
import { adviseOn, noCounts, type RunCounts } from '../run/runSummary.ts';
import { hashEntryOf } from '../scan/hashEntries.ts';
import type { MissingPath } from '../scan/scanFolder.ts';
import { createFolderMarker, createPrefixMarker } from '../steps/folderMarkers.ts';
import { isSameConflict } from '../steps/inConflict.ts';
import { removeRemotely } from '../steps/removeRemotely.ts';
import { renameRemotely } from '../steps/renameRemotely.ts';
import { FileChangedError, type RunScope, type StepControl } from '../steps/step.ts';
import { uploadFile } from '../steps/uploadFile.ts';
import { FOLDER_MARKER_MD5, type HashCacheEntry } from '../store/hashCacheEntry.ts';
import type { ApprovedUploads } from './approvedUploads.ts';
import type { FileRests } from './fileRests.ts';
import { isLarge, LargeUploads, type SharedLanes } from './largeUploads.ts';
import { type NewFile, RunFiles } from './runFiles.ts';

/** How many things are done side by side. A large object is copied in many parts at once. */
const lanes = { small: 12, copies: 3 };

/** The user decides what becomes of the file. */
class ConflictError extends Error {}

interface PlanWorkOptions {
  signal: AbortSignal;
  sharedLanes: SharedLanes;
  approvedUploads: ApprovedUploads;
  rests: FileRests;
  record: RunRecord;
  /** Hears of a conflict that is new. */
  onConflict(conflict: SyncConflict): void;
}

/**
 * Does what a run's passes have planned. Deletions come last, so that what has only moved is at its new place before it goes from
 * the old one. What fails holds up only what could lose something by it.
 */
export class PlanWork {
  readonly counts: RunCounts = { ...noCounts };
  /** What the user can do about the failures. */
  advice: string | undefined;
  readonly files: RunFiles;
  readonly large: LargeUploads;
  readonly #scope: RunScope;
  readonly #options: PlanWorkOptions;
  /** The conflicts that the user was told of. */
  #conflicts: ReadonlyMap<string, SyncConflict> = new Map();
  /** The paths of new files that could not be sent, by their sizes and by the endings of their names. */
  readonly #unsent = new Map<number | string, string>();
  /** Deletions that wait until all large files have arrived. */
  readonly #postponed = new Map<string, MissingPath>();

  constructor(scope: RunScope, options: PlanWorkOptions) {
    this.#scope = scope;
    this.#options = options;
    this.files = new RunFiles(scope, options.signal);
    this.large = new LargeUploads(this.files, options, (upload) => this.#upload(upload));
  }

  /**
   * Call it before the folder is looked through: what is not done by now is planned anew. Answers the paths of large files that
   * are still under way, and are not to be planned.
   */
  async startPass(): Promise<ReadonlySet<string>> {
    const underWay = await this.large.stopOutdated();
    Object.assign(this.counts, { failedUploads: 0, failedDeletes: 0, conflicts: 0, changed: 0 });
    this.advice = undefined;
    this.files.cancelled = 0;
    this.#unsent.clear();
    this.#postponed.clear();
    const { store, profile } = this.#scope;
    const known = store.conflicts.listConflictsForProfile(profile.id);
    this.#conflicts = new Map(known.map((conflict) => [conflict.relPath, conflict]));
    return underWay;
  }

  /** Large files are still under way when it returns. `beforeDeletions` fails when nothing may be deleted any more. */
  async carryOut(plan: PushPlan, beforeDeletions: () => Promise<void>): Promise<void> {
    const { markers, renames, locked } = plan;
    for (const { relPath, newSize } of locked) if (newSize) this.#unsent.set(newSize, relPath);
    const deletions = this.#postpone(plan);
    await inPortions(filesOf({ ...plan, deletions }), (file) => this.files.add(file));
    await this.#options.record.announce([...plan.uploads, ...renames.map(({ to }) => to)]);
    // Later the files below the prefix show where it is.
    if (plan.cacheSize === 0) await createPrefixMarker(this.#scope);
    await inLanes(lanes.small, markers, (relPath) => this.#mark(relPath));
    const uploads: PlannedUpload[] = [...plan.uploads];
    const { few = [], many = [] } = Object.groupBy(renames, ({ to }) => (isLarge(to) ? 'few' : 'many'));
    await inLanes(lanes.small, many, (rename) => this.#rename(rename, uploads));
    await inLanes(lanes.copies, few, (rename) => this.#rename(rename, uploads));
    const small = uploads.filter((upload) => !isLarge(upload));
    const { sharedLanes, signal } = this.#options;
    await inLanes(lanes.small, small, (upload) => sharedLanes.small.do(() => this.#upload(upload), signal));
    for (const upload of uploads.filter(isLarge)) this.large.add(upload);
    await beforeDeletions();
    await inLanes(lanes.small, deletions, (path) => this.#remove(path));
  }

  /** Does what had to wait for the large files. */
  async finish(beforeDeletions: () => Promise<void>): Promise<void> {
    const deletions = [...this.#postponed.values()];
    if (deletions.length === 0) return;
    await beforeDeletions();
    for (const { relPath } of deletions) this.files.add(deletionOf(relPath));
    await inLanes(lanes.small, deletions, (path) => this.#remove(path));
  }

  /** Answers the deletions that need not wait: a large file of the same size or type may be the deleted one, moved and edited. */
  #postpone({ uploads, deletions }: PushPlan): MissingPath[] {
    const large = [...this.large.underWay, ...uploads.filter(isLarge)];
    const sizes = new Set(large.map(({ size }) => size));
    const endings = new Set(large.filter(({ cached }) => !cached).map(({ relPath }) => extname(relPath)));
    return deletions.filter((path) => {
      const mustWait = sizes.has(path.cached.size) || endings.has(extname(path.relPath));
      if (mustWait) this.#postponed.set(path.relPath, path);
      return !mustWait;
    });
  }

  async #mark(relPath: string): Promise<void> {
    const { record } = this.#options;
    const attempt = await this.files.attempt(relPath, async (control) => {
      const { eTag } = await createFolderMarker(this.#scope, relPath, control);
      record.keep(relPath, { size: 0, mtimeMs: 0, md5: FOLDER_MARKER_MD5, eTag });
      this.counts.uploads++;
    });
    if (attempt.status === 'error') this.#countFailure('failedUploads', attempt.error);
  }

  /** A file that cannot be moved there joins the uploads. */
  async #rename({ from, to }: PlannedRename, uploads: PlannedUpload[]): Promise<void> {
    const attempt = await this.files.attempt(to.relPath, async (control) => {
      const { eTag } = await renameRemotely(this.#scope, { from, to }, control);
      this.#settle(to.relPath, hashEntryOf(to, eTag));
      this.#settle(from.relPath);
      this.counts.renames++;
    });
    if (attempt.status !== 'error') return;
    this.counts.failedRenames++;
    uploads.push({ ...to, movedFrom: from });
  }

  async #upload(upload: PlannedUpload): Promise<void> {
    const { relPath, size, cached, movedFrom } = upload;
    const attempt = await this.files.attempt(relPath, (control) => this.#send(upload, control));
    if (attempt.status === 'done') {
      if (movedFrom) this.#postponed.set(movedFrom.relPath, movedFrom);
      return;
    }
    if (attempt.status === 'error' && attempt.error instanceof ConflictError) return;
    if (!cached) this.#unsent.set(size, relPath);
    if (attempt.status === 'cancelled') return;
    if (attempt.error instanceof FileChangedError) {
      this.counts.changed++;
      return;
    }
    if (!cached) this.#unsent.set(extname(relPath), relPath);
    this.#countFailure('failedUploads', attempt.error);
  }

  async #send(upload: PlannedUpload, control: StepControl): Promise<void> {
    const { relPath, size } = upload;
    const { rests, approvedUploads } = this.#options;
    const { id } = this.#scope.profile;
    const approved = approvedUploads.get(id, relPath);
    const sent = await rests.send(upload, () => uploadFile(this.#scope, upload, control, approved));
    approvedUploads.delete(id, relPath);
    if (sent.kind === 'conflict') {
      this.#noteConflict(sent.conflict);
      throw new ConflictError('Conflict: file was modified on another device since your last sync');
    }
    this.#settle(relPath, hashEntryOf(upload, sent.eTag));
    if (!sent.isWritten) return;
    this.counts.uploads++;
    this.counts.bytesTransferred += size;
  }

  async #remove(path: MissingPath): Promise<void> {
    const { relPath, cached } = path;
    const attempt = await this.files.attempt(relPath, async (control) => {
      const unsent = cached.size > 0 && (this.#unsent.get(cached.size) ?? this.#unsent.get(extname(relPath)));
      if (unsent) throw new Error(`Kept, as it may be the same as ${unsent}, which could not be uploaded`);
      const removal = await removeRemotely(this.#scope, path, control);
      if (removal.kind === 'conflict') {
        this.#noteConflict(removal.conflict);
        throw new ConflictError('Remote object changed since the last sync; deletion blocked');
      }
      if (removal.kind !== 'kept') this.#settle(relPath);
      if (removal.kind === 'removed') this.counts.deletes++;
    });
    if (attempt.status === 'error') this.#countFailure('failedDeletes', attempt.error);
  }

  /** Notes that a file is in step with its object, or that both are gone. */
  #settle(relPath: string, entry?: HashCacheEntry): void {
    const { store, profile } = this.#scope;
    if (entry) this.#options.record.keep(relPath, entry);
    else this.#options.record.forget(relPath);
    if (this.#conflicts.has(relPath)) store.conflicts.clearConflict(profile.id, relPath);
  }

  #countFailure(kind: 'failedUploads' | 'failedDeletes', error: unknown): void {
    this.counts[kind]++;
    this.advice ??= adviseOn(error);
  }

  #noteConflict(conflict: SyncConflict): void {
    this.counts.conflicts++;
    if (isSameConflict(conflict, this.#conflicts.get(conflict.relPath))) return;
    this.#scope.store.conflicts.recordConflict(conflict);
    this.#options.onConflict(conflict);
  }
}

function* filesOf({ renames, uploads, markers, deletions }: PushPlan): Iterable<NewFile> {
  for (const { from, to } of renames) {
    yield { filePath: to.relPath, fromPath: from.relPath, size: to.size, action: 'copy' };
  }
  for (const { relPath, size } of uploads) yield { filePath: relPath, size, action: 'upload' };
  for (const relPath of markers) yield { filePath: relPath, size: 0, action: 'upload' };
  for (const { relPath } of deletions) yield deletionOf(relPath);
}

const deletionOf = (filePath: string): NewFile => ({ filePath, size: 0, action: 'delete' });
