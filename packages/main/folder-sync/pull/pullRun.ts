import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import type { PullResult } from '@corvane/bridge/folder-sync/runs.ts';
import { inLanes } from '../../async/inLanes.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { isSameETag } from '../../s3/eTags.ts';
import { markFolder, openFolder } from '../run/openFolder.ts';
import type { RunCause } from '../run/runCause.ts';
import { RunRecord } from '../run/runRecord.ts';
import { PathPatterns } from '../scan/pathPatterns.ts';
import type { FolderSyncServices } from '../services.ts';
import { Arrivals } from '../steps/arrivals.ts';
import { createPullScope, type PullScope } from '../steps/pullScope.ts';
import { keyOf } from '../steps/step.ts';
import type { HashCacheEntry } from '../store/hashCacheEntry.ts';
import type { SyncStore } from '../store/syncStore.ts';
import { pullStopped } from './emptyPull.ts';
import type { PulledObject } from './judgeObject.ts';
import { listSelected, type RemoteObject } from './listSelected.ts';
import { noteRemoteDeletions } from './noteRemoteDeletions.ts';
import { PullReport, type PullReportParts } from './pullReport.ts';
import { PullTally } from './pullTally.ts';
import { PullWork } from './pullWork.ts';
import { Selection } from './selection.ts';

interface PullParts extends PullReportParts {
  services: FolderSyncServices;
  store: SyncStore;
  updateProfile(id: string, changes: Partial<FolderSyncProfile>): unknown;
}

/** How many objects are dealt with side by side. Large ones come over several connections each. */
const lanes = { small: 24, large: 3 };
/** In bytes. Larger files come last, so that they hold up nothing else. */
const smallFile = 8 * 1024 ** 2;
/** In milliseconds: how often a pull writes down what it has done, and tells how far it is. */
const interval = 500;

/** Brings a profile's folder in line with its prefix in the bucket, as far as nothing is lost by it. */
export class PullRun {
  readonly #parts: PullParts;
  readonly #profile: FolderSyncProfile;
  readonly #stop: AbortController;
  readonly #selection: Selection;
  readonly #record: RunRecord;
  readonly #tally: PullTally;
  readonly #report: PullReport;
  readonly #patterns: PathPatterns;
  readonly #arrivals: Arrivals;
  /** The paths of all objects, also of those that are left alone. */
  readonly #listed = new Set<string>();
  readonly #large: PulledObject[] = [];
  /** The paths of all objects in lower case. */
  readonly #names = new Set<string>();
  /** Objects that may be meant for the place of another one, which comes first. */
  readonly #doubles: RemoteObject[] = [];
  /** The ETags of all objects with which files were in step last. */
  #known: ReadonlyMap<string, string> = new Map();
  /** Settles when all that is known so far is written. */
  #written: Promise<void> = Promise.resolve();
  /** Why the pull has stopped itself. */
  #failure: unknown;

  constructor(
    parts: PullParts,
    profile: FolderSyncProfile,
    { cause, paths, stop }: { cause: RunCause; paths: readonly string[] | undefined; stop: AbortController },
  ) {
    const { store } = parts;
    this.#parts = parts;
    this.#profile = profile;
    this.#stop = stop;
    this.#selection = new Selection(paths);
    this.#record = new RunRecord(store, profile);
    const tallied = { profileId: profile.id, record: this.#record, selection: this.#selection };
    this.#tally = new PullTally(store, tallied);
    this.#report = new PullReport(parts, profile, this.#record, cause);
    this.#patterns = new PathPatterns(profile);
    this.#arrivals = new Arrivals(store.receivingFolders, profile.id);
  }

  /** Answers how the pull has ended, and never fails. */
  async run(): Promise<PullResult> {
    const { result } = this.#tally;
    const timer = setInterval(() => void this.#look(), interval);
    try {
      await this.#pull();
      result.ok = true;
      const { outcomes } = this.#selection;
      if (outcomes) result.pathOutcomes = outcomes;
    } catch (error) {
      const reason = this.#failure ?? error;
      result.error =
        this.#failure === undefined && this.#stop.signal.aborted ? pullStopped : messageOf(reason);
      // What cannot be written is found out by the next run.
      await this.#write().catch(() => {});
    } finally {
      clearInterval(timer);
    }
    await this.#report.end(this.#tally);
    return result;
  }

  async #pull(): Promise<void> {
    const { id } = this.#profile;
    const { signal } = this.#stop;
    const waiting = { signal, onWaiting: (reason?: string) => this.#report.wait(reason) };
    const { scope: runScope, root } = await openFolder(this.#parts, this.#profile, waiting);
    await using scope = createPullScope(runScope, root, signal);
    const pages = listSelected(scope, this.#selection, signal);
    this.#known = this.#parts.store.hashCaches.getETags(id);
    const work = new PullWork(scope, {
      ...{ signal, record: this.#record, report: this.#report, tally: this.#tally },
      arrivals: this.#arrivals,
    });
    await this.#pullListed(scope, pages, work);
    await inLanes(scope.limit > 0 ? 1 : lanes.large, this.#large, (pulled) => work.pull(pulled));
    signal.throwIfAborted();
    // Of a listing that is not whole, objects would seem deleted.
    await root.assertSame();
    const gone = [...this.#known.keys()].filter((relPath) => this.#isGone(relPath, scope, work));
    await this.#write();
    await noteRemoteDeletions(scope, gone, { record: this.#record, tally: this.#tally, signal });
    await this.#write();
    this.#arrivals.end();
    if (this.#selection.isWhole) await markFolder(this.#parts, this.#profile);
  }

  async #pullListed(scope: PullScope, pages: AsyncIterable<RemoteObject[]>, work: PullWork): Promise<void> {
    const { signal } = this.#stop;
    try {
      for await (const page of pages) {
        const others = await this.#skipSynced(scope, page);
        const taken = others.flatMap((object) => this.#take(scope, object) ?? []);
        await this.#pullAll(scope, work, taken);
      }
    } catch (error) {
      signal.throwIfAborted();
      throw codedError('ListFailed', `ListObjectsV2 failed: ${messageOf(error)}`);
    }
    const doubles = this.#doubles.flatMap((object) => this.#takeDouble(scope, object) ?? []);
    await this.#pullAll(scope, work, doubles);
  }

  /** Answers the objects that are not those of the last sync, or have no file. Mostly there are none, and many thousand others. */
  async #skipSynced(scope: PullScope, page: readonly RemoteObject[]): Promise<readonly RemoteObject[]> {
    const { length } = keyOf(scope, '');
    const synced = new Set<string>();
    for (const object of page) {
      const relPath = object.key.slice(length);
      const eTag = this.#known.get(relPath);
      if (eTag && isSameETag(eTag, object.eTag) && this.#selection.has(relPath)) synced.add(relPath);
    }
    const present = await scope.places.findPresent([...synced]);
    for (const relPath of present) {
      this.#listed.add(relPath);
      this.#tally.addSkipped(relPath);
    }
    this.#tally.result.totalRemote += present.size;
    return present.size === page.length ? [] : page.filter(({ key }) => !present.has(key.slice(length)));
  }

  async #pullAll(scope: PullScope, work: PullWork, taken: readonly PulledObject[]): Promise<void> {
    const small: PulledObject[] = [];
    for (const pulled of taken) {
      if (pulled.object.size > smallFile) this.#large.push(pulled);
      else small.push(pulled);
    }
    await inLanes(scope.limit > 0 ? 1 : lanes.small, small, (pulled) => work.pull(pulled));
    this.#stop.signal.throwIfAborted();
  }

  /** Answers nothing for what does not concern the profile, or not yet. */
  #take(scope: PullScope, object: RemoteObject): PulledObject | undefined {
    const { result } = this.#tally;
    result.totalRemote++;
    const path = object.key.slice(keyOf(scope, '').length);
    if (path === '') {
      this.#tally.sample(object.key, 'skipped-folder-marker');
      return undefined;
    }
    const relPath = path.normalize();
    if (!this.#selection.has(relPath)) return undefined;
    if (!this.#patterns.isSynced(relPath)) {
      this.#listed.add(relPath);
      this.#tally.sample(path, 'skipped');
      return undefined;
    }
    const name = relPath.toLowerCase();
    // Of two Unicode forms the usual one counts: it is the one that this program writes.
    if (object.key !== keyOf(scope, relPath) || this.#names.has(name)) {
      this.#doubles.push(object);
      return undefined;
    }
    this.#names.add(name);
    this.#listed.add(relPath);
    return this.#describe(object, relPath);
  }

  #takeDouble(scope: PullScope, object: RemoteObject): PulledObject | undefined {
    const relPath = object.key.slice(keyOf(scope, '').length).normalize();
    if (object.key === keyOf(scope, relPath)) {
      this.#listed.add(relPath);
      return this.#describe(object, relPath);
    }
    if (this.#listed.has(relPath)) {
      const error = codedError('RefusedPath', 'Another object has the same name in another Unicode form.');
      this.#tally.addFailure(relPath, error);
      return undefined;
    }
    this.#listed.add(relPath);
    scope.oddKeys.set(relPath, object.key);
    this.#parts.store.hashCaches.setOddKey(this.#profile.id, relPath, object.key);
    return this.#describe(object, relPath);
  }

  #describe(object: RemoteObject, relPath: string): PulledObject {
    const conflict = this.#tally.knownConflict(relPath);
    const cached = this.#findKnown(relPath);
    return { object, relPath, cached, conflict };
  }

  #findKnown(relPath: string): HashCacheEntry | undefined {
    if (!this.#known.has(relPath)) return undefined;
    return this.#parts.store.hashCaches.getHashEntry(this.#profile.id, relPath);
  }

  /** Whether the object of a path that was in step is not in the bucket any more, and that matters. */
  #isGone(relPath: string, { oddKeys }: PullScope, { respelled }: PullWork): boolean {
    if (this.#profile.remoteDeletePolicy === 'preserve' || this.#listed.has(relPath)) return false;
    // The file may live on under another spelling of its name, which the drive cannot tell from this one.
    if (respelled.has(relPath.toLowerCase())) return false;
    // The names of the file's folders may be spelled otherwise, too: only a whole listing tells.
    if (!this.#selection.isWhole && oddKeys.has(relPath)) return false;
    return this.#selection.has(relPath) && this.#patterns.isSynced(relPath);
  }

  async #look(): Promise<void> {
    this.#report.tellProgress();
    try {
      await this.#write();
    } catch (error) {
      if (this.#stop.signal.aborted) return;
      this.#failure = error;
      this.#stop.abort(error);
    }
  }

  /** Writes down what has arrived for good, one time after the other. */
  #write(): Promise<void> {
    const writing = this.#written.then(async () => {
      for (const [relPath, entry] of await this.#arrivals.settle()) this.#record.keep(relPath, entry);
      await this.#record.write();
    });
    this.#written = writing.catch(() => {});
    return writing;
  }
}
