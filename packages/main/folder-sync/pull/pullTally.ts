import type { SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import type { PullOutcome, PullResult } from '@corvane/bridge/folder-sync/runs.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import type { RunRecord } from '../run/runRecord.ts';
import { isSameConflict } from '../steps/inConflict.ts';
import type { SyncStore } from '../store/syncStore.ts';
import { emptyPull } from './emptyPull.ts';
import type { Selection } from './selection.ts';

/** How many of the first actions are answered. */
const sampleSize = 100;

type Action = PullResult['sample'][number]['action'];

/** What a pull has come to, object by object. */
export class PullTally {
  readonly result: PullResult = { ...emptyPull, sample: [] };
  /** The paths of files that could not be brought, with the reasons. */
  readonly failures: { relPath: string; error: unknown }[] = [];
  /** How many files have gone from the folder. */
  removals = 0;
  /** How many conflicts the user has not seen yet. */
  newConflicts = 0;
  /** Conflicts are over that the user was shown. */
  hasEndedConflicts = false;
  readonly #conflicts: SyncStore['conflicts'];
  readonly #known: ReadonlyMap<string, SyncConflict>;
  readonly #profileId: string;
  readonly #record: RunRecord;
  readonly selection: Selection;

  constructor(
    { conflicts }: Pick<SyncStore, 'conflicts'>,
    { profileId, record, selection }: { profileId: string; record: RunRecord; selection: Selection },
  ) {
    this.#conflicts = conflicts;
    this.#profileId = profileId;
    this.#record = record;
    this.selection = selection;
    const known = conflicts.listConflictsForProfile(profileId);
    this.#known = new Map(known.map((conflict) => [conflict.relPath, conflict]));
  }

  /** The conflict of a path that already awaited the user when the pull began. */
  knownConflict(relPath: string): SyncConflict | undefined {
    return this.#known.get(relPath);
  }

  sample(relPath: string, action: Action): void {
    if (this.result.sample.length < sampleSize) this.result.sample.push({ relPath, action });
  }

  /** Nothing was to be done: file and object are alike, or the next push sees to it. */
  addSkipped(relPath: string): void {
    this.result.skipped++;
    this.sample(relPath, 'skipped');
    this.endConflict(relPath);
  }

  addDownload(relPath: string, bytes: number): void {
    this.result.downloaded++;
    this.result.bytesDownloaded += bytes;
    this.sample(relPath, 'downloaded');
    this.#record.begin();
    this.#record.add([{ relPath, action: 'download', status: 'done', bytes, errorMessage: null }]);
    this.endConflict(relPath);
  }

  /** A file has gone from its old place, as it has another one now. */
  addRemoval(relPath: string): void {
    this.removals++;
    this.#record.begin();
    this.#record.add([{ relPath, action: 'remove', status: 'done', bytes: 0, errorMessage: null }]);
  }

  addFailure(relPath: string, error: unknown): void {
    console.warn(`[folderSyncEngine] Pull: download failed for ${relPath}: ${messageOf(error)}`);
    const outcome: PullOutcome = hasCode(error, 'RefusedPath') ? 'permanent-failure' : 'transient-failure';
    this.selection.note(relPath, outcome);
    this.result.failed++;
    this.failures.push({ relPath, error });
    this.sample(relPath, 'failed');
  }

  addConflicts(conflicts: readonly SyncConflict[]): void {
    this.result.conflicts += conflicts.length;
    for (const { relPath } of conflicts) this.sample(relPath, 'conflict');
    const changed = conflicts.flatMap((conflict) => {
      const known = this.#known.get(conflict.relPath);
      if (!known || !isSameConflict(conflict, known)) {
        this.newConflicts++;
        return conflict;
      }
      const { remoteMd5 } = conflict;
      return remoteMd5 === known.remoteMd5 ? [] : { ...known, remoteMd5 };
    });
    this.#conflicts.recordConflicts(changed);
  }

  endConflict(relPath: string): void {
    if (!this.#known.has(relPath)) return;
    this.#conflicts.clearConflict(this.#profileId, relPath);
    this.hasEndedConflicts = true;
  }
}
