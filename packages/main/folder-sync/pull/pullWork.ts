/*
 * Carries out for one listed object what the comparison of bucket and drive calls for: receive a
 * file, make a folder, report a conflict or skip it. PullRun hands objects in from its lanes, so
 * calls of pull() may overlap; they share one tally, record, arrivals and set of respelled paths.
 * Paths that end in a slash are handled as folders. Others are judged and acted on, and judged
 * again if either side has changed meanwhile. Errors end in the tally and do not reach the caller.
 */
import { hasCode } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import type { RunRecord } from '../run/runRecord.ts';
import type { Arrivals } from '../steps/arrivals.ts';
import type { LocalPlace } from '../steps/localPlaces.ts';
import type { PullScope } from '../steps/pullScope.ts';
import { LocalChangeError, makeFolders, receiveFile } from '../steps/receiveFile.ts';
import { FOLDER_MARKER_MD5 } from '../store/hashCacheEntry.ts';
import { judgeObject, type PulledObject, type Verdict } from './judgeObject.ts';
import type { PullReport } from './pullReport.ts';
import type { PullTally } from './pullTally.ts';

/** How often a file is looked at again that has changed while it was received. */
const mostLooks = 3;

interface PullWorkOptions {
  signal: AbortSignal;
  record: RunRecord;
  report: PullReport;
  tally: PullTally;
  arrivals: Arrivals;
}

/** Does what a pull has to do about single objects. What fails with one holds up nothing else. */
export class PullWork {
  /** Of objects for which the drive has a file that is spelled otherwise, in lower case. */
  readonly respelled = new Set<string>();
  readonly #scope: PullScope;
  readonly #options: PullWorkOptions;

  constructor(scope: PullScope, options: PullWorkOptions) {
    this.#scope = scope;
    this.#options = options;
  }

  async pull(pulled: PulledObject): Promise<void> {
    const { signal, tally } = this.#options;
    if (signal.aborted) return;
    try {
      await (pulled.relPath.endsWith('/') ? this.#pullFolder(pulled) : this.#pullFile(pulled));
    } catch (error) {
      // An abort is no failure of the object: PullRun checks the signal itself once its lanes are
      // done.
      if (!signal.aborted) tally.addFailure(pulled.relPath, error);
    }
  }

  async #pullFile(pulled: PulledObject): Promise<void> {
    const { arrivals, signal } = this.#options;
    let { object } = pulled;
    for (let looks = 1; ; looks++) {
      const verdict = await judgeObject(this.#scope, { ...pulled, object }, arrivals, signal);
      try {
        // Awaited here, since a promise returned as it is would reject past the catch below.
        return await this.#act(pulled, verdict);
      } catch (error) {
        const isOutdated = error instanceof LocalChangeError || hasCode(error, 'SourceChanged');
        // After looks 1 and 2 the object is judged anew; the error of look 3 goes to pull(), which
        // counts it.
        if (!isOutdated || looks === mostLooks) throw error;
        // What the listing has told does not count any more.
        object = { ...object, eTag: undefined };
      }
    }
  }

  async #act({ relPath, object }: PulledObject, verdict: Verdict): Promise<void> {
    const { record, tally } = this.#options;
    switch (verdict.kind) {
      case 'refused':
        throw refusedPath(verdict);
      case 'conflict':
        // Does not go on to addSkipped, which would clear a conflict known from before the pull.
        tally.addConflicts([verdict.conflict]);
        return;
      case 'download':
        if (object.isArchived) throw codedError('InvalidObjectState', 'The object is archived.');
        await this.#receive(relPath, verdict);
        return;
      case 'respelled':
        // PullRun asks in lower case, too: 'Docs/a.txt' noted here keeps a known 'docs/A.txt' from
        // counting as deleted.
        this.respelled.add(relPath.toLowerCase());
        break;
      case 'in-step':
        record.keep(relPath, verdict.entry);
    }
    tally.addSkipped(relPath);
  }

  async #receive(
    relPath: string,
    { path, wanted, replaced }: Extract<Verdict, { kind: 'download' }>,
  ): Promise<void> {
    const { arrivals, report, tally, signal } = this.#options;
    const onProgress = report.beginFile(relPath, wanted.size);
    const restoresNotes = this.#scope.profile.preserveFileMetadata === true;
    const reception = { relPath, path, wanted, replaced, restoresNotes };
    try {
      await receiveFile(this.#scope, reception, arrivals, { signal, onProgress });
    } finally {
      // Runs after a failure as well, whereas the download is tallied only if receiveFile has
      // succeeded.
      report.endFile(onProgress, wanted.size);
    }
    tally.addDownload(relPath, wanted.size);
  }

  /** An empty folder that was deleted here does not come back where deletions are mirrored. */
  async #pullFolder({ relPath, object, cached }: PulledObject): Promise<void> {
    const { arrivals, record, tally } = this.#options;
    const { places, profile, root } = this.#scope;
    const place = await places.find(relPath);
    if (place.kind === 'refused') throw refusedPath(place);
    if (place.kind === 'file' || (place.kind === 'taken' && !place.isRespelled))
      throw new Error('A file has the name of this folder.');
    const entry = { size: 0, mtimeMs: 0, md5: FOLDER_MARKER_MD5, eTag: object.eTag };
    // With a cached entry the folder was in step before, so a free place means that it was deleted
    // here. Without one it is new and is made in any case.
    if (place.kind === 'free' && !(cached && profile.deleteRemoteOnLocalDelete)) {
      await root.assertSame();
      arrivals.noteFolders(await makeFolders(place.path, relPath));
      record.keep(relPath, entry);
      tally.addDownload(relPath, 0);
      return;
    }
    // A respelled folder, or one deleted here, is skipped without an entry.
    if (place.kind === 'folder') record.keep(relPath, entry);
    tally.addSkipped(relPath);
  }
}

/**
 * The code matters: addFailure notes 'RefusedPath' as a permanent failure, and other errors as
 * transient ones.
 */
function refusedPath({ reason }: Extract<LocalPlace, { kind: 'refused' }>): Error {
  return codedError('RefusedPath', `No file can be written to its place: ${reason}.`);
}
