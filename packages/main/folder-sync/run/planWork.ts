/*
 * Carries out the plan of a push against the bucket, one kind of work after the other. Files and
 * folder markers run as separate attempts, whose failures are counted by kind. What succeeds goes
 * into the run's record and ends a conflict already known for that path. New files that could not
 * be sent are remembered by size, and hold back deletions that might remove the only copy of the
 * same content.
 */
import type { SyncConflict } from '@corvane/bridge/folder-sync/events.ts';
import { inLanes } from '../../inLanes.ts';
import { inPortions } from '../../inPortions.ts';
import type { PlannedRename, PlannedUpload, PushPlan } from '../plan/planPush.ts';
import { hashEntryOf } from '../scan/hashEntries.ts';
import type { MissingPath } from '../scan/scanFolder.ts';
import { createFolderMarker, createPrefixMarker } from '../steps/folderMarkers.ts';
import { removeRemotely } from '../steps/removeRemotely.ts';
import { renameRemotely } from '../steps/renameRemotely.ts';
import { FileChangedError, type RunScope, type StepControl } from '../steps/step.ts';
import { uploadFile } from '../steps/uploadFile.ts';
import { FOLDER_MARKER_MD5, type HashCacheEntry } from '../store/hashCaches.ts';
import type { FileRests } from './fileRests.ts';
import type { NewFile, RunFiles } from './runFiles.ts';
import type { RunRecord } from './runRecord.ts';
import { adviseOn, noCounts, type RunCounts } from './runSummary.ts';

/** How many small files are sent or deleted side by side, and how many large ones, each of which fills the line. */
const lanes = { small: 12, large: 3 };
/** In bytes. */
const smallFile = 8 * 1024 ** 2;

/** The user decides what becomes of the file. */
class ConflictError extends Error {}

export interface PlanWorkOptions {
  files: RunFiles;
  rests: FileRests;
  record: RunRecord;
  /** Hears of a conflict that is new. */
  onConflict(conflict: SyncConflict): void;
}

/**
 * Does what was planned. Deletions come last, so that what has only moved is at its new place before it goes from the old one.
 * What fails holds up only what could lose something by it.
 */
export class PlanWork {
  /**
   * A copy, because the counters are raised in place. `PushRun` hands this very object to its
   * report before the work begins, so it must not be replaced later.
   */
  readonly counts: RunCounts = { ...noCounts };
  /** What the user can do about the failures. */
  advice: string | undefined;
  readonly #scope: RunScope;
  readonly #plan: PushPlan;
  readonly #options: PlanWorkOptions;
  /** Those that the user was told of. */
  readonly #conflicts: ReadonlyMap<string, SyncConflict>;
  /** The paths of new files that could not be sent, by their sizes. */
  readonly #unsent = new Map<number, string>();

  constructor(scope: RunScope, plan: PushPlan, options: PlanWorkOptions) {
    this.#scope = scope;
    this.#plan = plan;
    this.#options = options;
    const known = scope.store.conflicts.listConflictsForProfile(scope.profile.id);
    // A snapshot from before the work: conflicts recorded during this run do not enter it. It
    // decides which conflicts `#settle` clears and which ones `#noteConflict` need not report
    // again.
    this.#conflicts = new Map(known.map((conflict) => [conflict.relPath, conflict]));
    for (const { relPath, newSize } of plan.locked) if (newSize) this.#unsent.set(newSize, relPath);
  }

  /** `beforeDeletions` fails when nothing may be deleted any more. */
  async run(beforeDeletions: () => Promise<void>): Promise<void> {
    const { markers, renames, uploads, deletions } = this.#plan;
    await inPortions(filesOf(this.#plan), (file) => this.#options.files.add(file));
    await createPrefixMarker(this.#scope);
    await inLanes(lanes.small, markers, (relPath) => this.#mark(relPath));
    const moved: MissingPath[] = [];
    const sizeOfRename = ({ to }: PlannedRename) => to.size;
    await inLanesBySize(renames, sizeOfRename, (rename) => this.#rename(rename, moved));
    const sizeOfUpload = ({ size }: PlannedUpload) => size;
    await inLanesBySize(uploads, sizeOfUpload, (upload) => this.#upload(upload));
    // A failure here leaves out all deletions, also those of old places in `moved`. Renames and
    // uploads are through by now, so `#unsent` and `moved` are complete.
    await beforeDeletions();
    await inLanes(lanes.small, [...deletions, ...moved], (path) => this.#remove(path));
  }

  async #mark(relPath: string): Promise<void> {
    const { files, record } = this.#options;
    const attempt = await files.attempt(relPath, async (control) => {
      const { eTag } = await createFolderMarker(this.#scope, relPath, control);
      // The fixed hash marks the entry as a folder: `forgetOutdated.ts` tells known files from
      // markers by it.
      record.keep(relPath, { size: 0, mtimeMs: 0, md5: FOLDER_MARKER_MD5, eTag });
      this.counts.uploads++;
    });
    if (attempt.status === 'error') this.#countFailure('failedUploads', attempt.error);
  }

  /** A file that cannot be moved there is sent, and its old object joins those to delete. */
  async #rename(rename: PlannedRename, moved: MissingPath[]): Promise<void> {
    const { files } = this.#options;
    const { from, to } = rename;
    await this.#attemptUpload(to, async (control) => {
      try {
        const { eTag } = await renameRemotely(this.#scope, rename, control);
        this.#settle(to.relPath, hashEntryOf(to, eTag));
        this.#settle(from.relPath);
        this.counts.renames++;
      } catch (error) {
        // A stop is no failed rename. Without this line a stopped run would go on to upload the
        // file.
        if (control.signal.aborted) throw error;
        this.counts.failedRenames++;
        files.sendInstead(to.relPath);
        await this.#send(to, control);
        files.add({ filePath: from.relPath, size: 0, action: 'delete' });
        // Reached only when the file was sent to its new place. If `#send` throws, for a conflict
        // too, the old object is not queued for deletion.
        moved.push(from);
      }
    });
  }

  async #upload(upload: PlannedUpload): Promise<void> {
    await this.#attemptUpload(upload, (control) => this.#send(upload, control));
  }

  async #attemptUpload(upload: PlannedUpload, step: (control: StepControl) => Promise<void>): Promise<void> {
    const attempt = await this.#options.files.attempt(upload.relPath, step);
    if (attempt.status === 'done') return;
    if (attempt.status === 'error' && attempt.error instanceof ConflictError) return;
    // Comes before the checks for a cancelled or changed file, since those are missing from the
    // bucket as well. A file with a cached entry is not new, so it is not taken for the new place
    // of a deleted one.
    if (!upload.cached) this.#unsent.set(upload.size, upload.relPath);
    if (attempt.status === 'cancelled') return;
    if (attempt.error instanceof FileChangedError) this.counts.changed++;
    else this.#countFailure('failedUploads', attempt.error);
  }

  async #send(upload: PlannedUpload, control: StepControl): Promise<void> {
    const { relPath, size } = upload;
    const sent = await this.#options.rests.send(upload.absolutePath, () =>
      uploadFile(this.#scope, upload, control),
    );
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
    const { files } = this.#options;
    const { relPath, cached } = path;
    const attempt = await files.attempt(relPath, async (control) => {
      // If a new file of 5,000 bytes could not be sent, a deleted path last known with 5,000 bytes
      // keeps its object, as the file may only have moved. Equal size is enough for this; empty
      // files are exempt.
      const unsent = cached.size > 0 && this.#unsent.get(cached.size);
      if (unsent) throw new Error(`Kept, as it may be the same as ${unsent}, which could not be uploaded`);
      const removal = await removeRemotely(this.#scope, path, control);
      if (removal.kind === 'conflict') {
        this.#noteConflict(removal.conflict);
        throw new ConflictError('Remote object changed since the last sync; deletion blocked');
      }
      // An object that was kept also keeps its entry. Other outcomes forget the path, but only a
      // real removal is counted.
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
    // The first failure for which there is advice decides; until then later ones are asked too.
    this.advice ??= adviseOn(error);
  }

  #noteConflict(conflict: SyncConflict): void {
    // Counted before the comparison, so a conflict that still waits appears in the counts of each
    // run that meets it. It is recorded and reported again only if one of the four facts differs,
    // for instance a new `remoteEtag`.
    this.counts.conflicts++;
    const known = this.#conflicts.get(conflict.relPath);
    const facts = ['kind', 'localMd5', 'remoteMd5', 'remoteEtag'] as const;
    if (known && facts.every((fact) => known[fact] === conflict[fact])) return;
    this.#scope.store.conflicts.recordConflict(conflict);
    this.#options.onConflict(conflict);
  }
}

/** Small files go first. */
async function inLanesBySize<File>(
  files: readonly File[],
  sizeOf: (file: File) => number,
  step: (file: File) => Promise<void>,
): Promise<void> {
  // A file of exactly 8,388,608 bytes is still small. A group without files is absent from the
  // result, hence the empty defaults.
  const { small = [], large = [] } = Object.groupBy(files, (file) =>
    sizeOf(file) <= smallFile ? 'small' : 'large',
  );
  await inLanes(lanes.small, small, step);
  await inLanes(lanes.large, large, step);
}

function* filesOf({ renames, uploads, markers, deletions }: PushPlan): Iterable<NewFile> {
  for (const { from, to } of renames) {
    // The old path is not listed as a deletion, since a rename settles both ends. `#rename` adds
    // it only when it has to send the file instead.
    yield { filePath: to.relPath, fromPath: from.relPath, size: to.size, action: 'copy' };
  }
  for (const { relPath, size } of uploads) yield { filePath: relPath, size, action: 'upload' };
  for (const relPath of markers) yield { filePath: relPath, size: 0, action: 'upload' };
  for (const { relPath } of deletions) yield { filePath: relPath, size: 0, action: 'delete' };
}
