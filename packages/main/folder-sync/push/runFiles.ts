import type { FolderSyncProgress, QueuedFile } from '@corvane/bridge/folder-sync/events.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { MultipartStoppedError, type StopMode } from '../../transfers/index.ts';
import { keyOf, type RunScope, type StepControl } from '../steps/step.ts';
import type { FileResult } from '../store/runHistory.ts';

export type NewFile = Pick<QueuedFile, 'filePath' | 'size' | 'action' | 'fromPath'>;

/** What a file's step has come to. */
export type Attempt = { status: 'done' } | { status: 'cancelled' } | { status: 'error'; error: unknown };

interface ActiveFile {
  file: QueuedFile;
  stop: AbortController;
  ended: Promise<unknown>;
}

/** How far a run is that has nothing to do yet. */
export const noProgress: Omit<FolderSyncProgress, 'profileId' | 'phase' | 'waiting'> = {
  filesTotal: 0,
  filesDone: 0,
  currentFile: null,
  bytesTotal: 0,
  bytesDone: 0,
};

/** How many files the window is shown at most. */
const shownFiles = 200;

/** The files that a run has to do with: how far each is, and all of them together. */
export class RunFiles {
  readonly #scope: Pick<RunScope, 'profile'>;
  readonly #signal: AbortSignal;
  readonly #waiting = new Map<string, QueuedFile>();
  readonly #active = new Map<string, ActiveFile>();
  /** The files that were begun last. */
  #begun: QueuedFile[] = [];
  #results: FileResult[] = [];
  #changedKeys: string[] = [];
  readonly progress = { ...noProgress };
  /** How many files were left out, as they were stopped. */
  cancelled = 0;

  constructor(scope: Pick<RunScope, 'profile'>, signal: AbortSignal) {
    this.#scope = scope;
    this.#signal = signal;
    signal.addEventListener('abort', () => {
      for (const { stop } of this.#active.values()) stop.abort(signal.reason);
    });
  }

  add(file: NewFile): void {
    const { profile } = this.#scope;
    const s3Key = keyOf(this.#scope, file.filePath);
    this.#waiting.set(file.filePath, { ...file, profileId: profile.id, s3Key, status: 'queued' });
    this.progress.filesTotal++;
    if (file.action === 'upload') this.progress.bytesTotal += file.size;
  }

  /** Does a file's step, unless the file or the run was stopped before. One that could not be copied waits to be sent then. */
  async attempt(relPath: string, step: (control: StepControl) => Promise<void>): Promise<Attempt> {
    const file = this.#waiting.get(relPath);
    if (!file || this.#signal.aborted) return { status: 'cancelled' };
    this.#waiting.delete(relPath);
    this.#show(file);
    file.status = 'active';
    const stop = new AbortController();
    let arrived = 0;
    const onProgress = (bytes: number) => {
      if (file.action !== 'upload') return;
      this.progress.bytesDone += bytes - arrived;
      arrived = bytes;
    };
    const ended = this.#settle(step({ signal: stop.signal, onProgress }), stop.signal);
    this.#active.set(relPath, { file, stop, ended });
    const attempt = await ended;
    this.#active.delete(relPath);
    onProgress(file.size);
    if (attempt.status === 'error' && file.action === 'copy') this.#sendInstead(file);
    else this.#end(file, attempt);
    return attempt;
  }

  /** A file that waits is left out; one that is being sent is stopped. What the server does by itself goes on. */
  async stop(relPath: string, mode: StopMode): Promise<void> {
    const waiting = this.#waiting.get(relPath);
    if (waiting) {
      this.#waiting.delete(relPath);
      this.#show(waiting);
      this.#end(waiting, { status: 'cancelled' });
      return;
    }
    const active = this.#active.get(relPath);
    if (active?.file.action !== 'upload') return;
    active.stop.abort(new MultipartStoppedError(mode));
    await active.ended;
  }

  /** The files that were begun last, then those that come next. */
  list(limit = shownFiles): QueuedFile[] {
    const begun = this.#begun.slice(-limit);
    return [...begun, ...this.#waiting.values().take(limit - begun.length)];
  }

  /** What has become of files since this was asked last. */
  takeResults(): FileResult[] {
    const results = this.#results;
    this.#results = [];
    return results;
  }

  /** The keys whose objects were written or deleted since this was asked last. */
  takeChangedKeys(): string[] {
    const keys = this.#changedKeys;
    this.#changedKeys = [];
    return keys;
  }

  async #settle(step: Promise<void>, signal: AbortSignal): Promise<Attempt> {
    try {
      await step;
      return { status: 'done' };
    } catch (error) {
      return signal.aborted ? { status: 'cancelled' } : { status: 'error', error };
    }
  }

  #sendInstead(file: QueuedFile): void {
    this.#begun = this.#begun.filter((each) => each !== file);
    this.progress.filesTotal--;
    this.add({ filePath: file.filePath, size: file.size, action: 'upload' });
  }

  #show(file: QueuedFile): void {
    this.#begun.push(file);
    if (this.#begun.length >= 2 * shownFiles) this.#begun = this.#begun.slice(-shownFiles);
    this.progress.currentFile = file.filePath;
  }

  #end(file: QueuedFile, attempt: Attempt): void {
    file.status = attempt.status;
    if (attempt.status === 'cancelled') this.cancelled++;
    if (attempt.status === 'error') file.error = messageOf(attempt.error) || 'Operation failed';
    this.progress.filesDone++;
    const { filePath: relPath, action, size: bytes, error: errorMessage = null, fromPath, s3Key } = file;
    if (attempt.status === 'done')
      this.#changedKeys.push(s3Key, ...(fromPath === undefined ? [] : [keyOf(this.#scope, fromPath)]));
    this.#results.push({ relPath, action, status: attempt.status, bytes, errorMessage });
  }
}
