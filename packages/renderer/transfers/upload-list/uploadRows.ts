import { endOfUpload } from '@corvane/bridge/transfers/uploadEnd.ts';
import type {
  CanceledFiles,
  FilesAhead,
  UploadOutcome,
  UploadProgress,
  UploadResult,
  UploadSessionOutcome,
} from '@corvane/bridge/transfers/uploads.ts';
import { createStore, type StoreApi } from 'zustand';
import {
  isActive,
  isFinished,
  newUploadRow,
  restarted,
  stopped,
  type TargetNews,
  type UploadRow,
  type UploadStatus,
  withProgress,
  withResult,
} from './uploadRow.ts';

/** What the list shows at a moment. Rows are named by their ids. */
export interface UploadsView {
  /** The uploads of the latest request and those that still run, in the order in which they came. */
  current: readonly number[];
  /** The uploads that had ended before the latest request. */
  earlier: readonly number[];
  /** How many of the current ones stand how. */
  counts: Readonly<Record<UploadStatus, number>>;
  /** How many of the earlier ones stand how. */
  earlierCounts: Readonly<Record<UploadStatus, number>>;
  /** How many files are still to do, also those that have no row yet. */
  active: number;
  /** Over the current ones, without those that rest or had nothing to do; from 0 to 100. */
  percent: number;
  /** An upload was asked for, and its files are still being looked for. */
  isPreparing: boolean;
}

/** In milliseconds: faster, nobody could read it. */
const viewEvery = 200;

interface Entry {
  row: UploadRow;
  /** The upload request that was the latest when the row last changed. */
  request: number;
}

const noneFinished = { completed: 0, skipped: 0, error: 0, canceled: 0 };
const noCounts: Record<UploadStatus, number> = { pending: 0, uploading: 0, paused: 0, ...noneFinished };

/**
 * The window's uploads, as the main process tells of them. There may be a hundred thousand: each piece of news costs the
 * same whatever their number, and `view` changes five times a second at most.
 */
export class UploadRows {
  readonly view: StoreApi<UploadsView>;
  #entries = new Map<number, Entry>();
  /** Two buckets may each have an object of the same key, and two servers a bucket of the same name. */
  #idsOfKey = new Map<string, number[]>();
  #newest = 0;
  #request = 0;
  #isPreparing = false;
  /** How many files have no row yet, by upload request: only those whose turn is near have one. */
  #waiting = new Map<string, number>();
  /** The rows that are sent again by a request which has not told of them yet. */
  #resent = new Set<number>();
  #counts = { ...noCounts };
  #earlierCounts = { ...noCounts };
  /** Of the rows that run, together. */
  #percents = 0;
  /** The rows that have come since the last view. */
  #added: number[] = [];
  /** Whether rows have gone or moved since then. */
  #isListOutdated = false;
  #isViewAwaited = false;
  #shownAt = 0;

  constructor() {
    this.view = createStore<UploadsView>()(() => this.#draw([], []));
  }

  /** Undefined once it has left the list, which the view may not show yet. */
  row(id: number): UploadRow | undefined {
    return this.#entries.get(id)?.row;
  }

  /** An upload of which nothing else is known yet is the one of that key. */
  find(s3Key: string, { bucketName, owner }: TargetNews): number | undefined {
    const isSame = <Name>(known: Name, name: Name) => !known || !name || known === name;
    return this.#idsOfKey.get(s3Key)?.find((id) => {
      const known = this.row(id);
      return isSame(known?.bucketName, bucketName) && isSame(known?.owner?.endpoint, owner?.endpoint);
    });
  }

  /** Whether something has changed since the view was last drawn. */
  get isViewAwaited(): boolean {
    return this.#isViewAwaited;
  }

  /** An upload request begins: what has ended belongs to the earlier ones from now on. */
  begin(): void {
    this.#request++;
    for (const status of Object.keys(noneFinished) as (keyof typeof noneFinished)[])
      this.#earlierCounts[status] += this.#counts[status];
    Object.assign(this.#counts, noneFinished);
    this.#isListOutdated = true;
    this.#isPreparing = true;
    this.#showSoon();
  }

  progress(progress: UploadProgress, now = Date.now()): void {
    const { s3Key, ahead } = progress;
    this.#countAhead(ahead);
    const id = this.find(s3Key, progress) ?? this.#add(s3Key);
    this.#change(id, (row) => withProgress(row, progress, now));
    this.#setPreparing(false);
  }

  /** A file has been sent, has failed, was cancelled, or has paused. */
  end(outcome: UploadOutcome): void {
    this.#countAhead(outcome.ahead);
    this.#settle(outcome, outcome);
    this.#setPreparing(false);
  }

  #countAhead(ahead: FilesAhead | undefined): void {
    if (ahead) this.#waiting.set(ahead.requestId, ahead.fileCount);
  }

  /** Files were cancelled before their turn. Most have no row yet, and get one by which they can be sent again. */
  cancelWaiting({ files, requestId, ...target }: CanceledFiles): void {
    this.#waiting.delete(requestId);
    for (const file of files) {
      const id = this.find(file.s3Key, target) ?? this.#add(file.s3Key);
      this.#change(id, (row) => withResult(row, { ...file, success: false, manuallyCanceled: true }, target));
    }
  }

  /** A whole request has ended. Most of its files have told so already, and may have been cleared since. */
  endRequest({ results, requestId = '', ...target }: UploadSessionOutcome): void {
    this.#waiting.delete(requestId);
    for (const result of results) {
      const id = this.find(result.s3Key, target);
      const shown = id === undefined ? 'completed' : this.row(id)?.status;
      if (shown !== endOfUpload(result)) this.#settle(result, target);
    }
    // The user has decided against it when asked whether to replace what is there.
    if (this.#waiting.size === 0) for (const id of this.#resent) this.stop(id, 'canceled');
    this.#isPreparing = false;
    this.#showSoon();
  }

  restart(id: number): void {
    this.#change(id, restarted);
  }

  /** These begin again by one new request, which tells of each when its turn is near. */
  restartTogether(ids: readonly number[]): void {
    for (const id of ids) {
      this.restart(id);
      this.#resent.add(id);
    }
  }

  /** The uploads that were cancelled, and can be sent again. */
  listCanceled(): number[] {
    return [...this.#entries].flatMap(([id, { row }]) =>
      row.status === 'canceled' && row.filePath && row.bucketName && row.owner ? id : [],
    );
  }

  /** Shows that an upload has stopped, unless it has ended by itself meanwhile or left the list. Answers whether it did. */
  stop(id: number, status: UploadStatus, errorMessage?: string): boolean {
    const row = this.row(id);
    if (!row || (isFinished(row) && row.status !== status)) return false;
    this.#change(id, (row) => stopped(row, status, errorMessage));
    return true;
  }

  /** Shows all that was still to do as cancelled, also what was paused. */
  stopAll(errorMessage: string): void {
    for (const [id, { row }] of this.#entries) if (!isFinished(row)) this.stop(id, 'canceled', errorMessage);
    this.#waiting.clear();
    this.#setPreparing(false);
  }

  clearFinished(): void {
    const kept = [...this.#entries].filter(([, { row }]) => !isFinished(row));
    this.#entries = new Map(kept);
    this.#idsOfKey = new Map();
    for (const [id, { row }] of kept) this.#index(row.s3Key, id);
    Object.assign(this.#counts, noneFinished);
    this.#earlierCounts = { ...noCounts };
    this.#isListOutdated = true;
    this.#showSoon();
  }

  /** How many files are still to do at this moment: a hidden window has no new view. */
  get active(): number {
    const { uploading, pending } = this.#counts;
    const waiting = [...this.#waiting.values()].reduce((sum, count) => sum + count, 0);
    // What is sent again has a row already, and is among those that wait as soon as its request tells of any.
    return uploading + pending + Math.max(0, waiting - this.#resent.size);
  }

  /** How the current ones stand at this moment. */
  get counts(): Readonly<Record<UploadStatus, number>> {
    return this.#counts;
  }

  get isEmpty(): boolean {
    return this.#entries.size === 0;
  }

  #settle(result: UploadResult, target: TargetNews): void {
    const id = this.find(result.s3Key, target);
    // Of an earlier run, whose parts are only thrown away now.
    if (id === undefined && endOfUpload(result) === 'canceled') return;
    this.#change(id ?? this.#add(result.s3Key), (row) => withResult(row, result, target));
  }

  #index(s3Key: string, id: number): void {
    this.#idsOfKey.set(s3Key, [...(this.#idsOfKey.get(s3Key) ?? []), id]);
  }

  #change(id: number, edit: (row: UploadRow) => UploadRow): void {
    const before = this.#entries.get(id);
    if (!before) return;
    this.#resent.delete(id);
    const entry = { row: edit(before.row), request: this.#request };
    if (this.#isEarlier(before)) this.#isListOutdated = true;
    this.#count(before, -1);
    this.#count(entry, 1);
    this.#entries.set(id, entry);
    this.#showSoon();
  }

  #add(s3Key: string): number {
    const id = ++this.#newest;
    this.#index(s3Key, id);
    const entry = { row: newUploadRow(s3Key), request: this.#request };
    this.#entries.set(id, entry);
    this.#count(entry, 1);
    this.#added.push(id);
    return id;
  }

  #isEarlier({ row, request }: Entry): boolean {
    return request < this.#request && isFinished(row);
  }

  #count(entry: Entry, by: 1 | -1): void {
    const counts = this.#isEarlier(entry) ? this.#earlierCounts : this.#counts;
    counts[entry.row.status] += by;
    if (isActive(entry.row)) this.#percents += by * entry.row.progressPercent;
  }

  #setPreparing(isPreparing: boolean): void {
    if (isPreparing === this.#isPreparing) return;
    this.#isPreparing = isPreparing;
    this.#showSoon();
  }

  #showSoon(): void {
    if (this.#isViewAwaited) return;
    this.#isViewAwaited = true;
    // Nothing is drawn while the window is hidden.
    const show = () => requestAnimationFrame(() => this.#show());
    setTimeout(show, Math.max(0, this.#shownAt + viewEvery - performance.now()));
  }

  #show(): void {
    this.#isViewAwaited = false;
    this.#shownAt = performance.now();
    let { current, earlier } = this.view.getState();
    if (this.#isListOutdated) {
      [current, earlier] = this.#sortOut();
      this.#added = [];
      this.#isListOutdated = false;
    } else if (this.#added.length > 0) {
      current = current.concat(this.#added);
      this.#added = [];
    }
    this.view.setState(this.#draw(current, earlier), true);
  }

  #sortOut(): [current: number[], earlier: number[]] {
    const ids = [...this.#entries.keys()];
    const isEarlier = (id: number) => this.#isEarlier(this.#entries.get(id)!);
    return [ids.filter((id) => !isEarlier(id)), ids.filter(isEarlier)];
  }

  #draw(current: readonly number[], earlier: readonly number[]): UploadsView {
    const { completed, canceled, error } = this.#counts;
    const { active } = this;
    const counted = completed + canceled + error + active;
    return {
      current,
      earlier,
      counts: { ...this.#counts },
      earlierCounts: { ...this.#earlierCounts },
      active,
      percent: counted > 0 ? (completed * 100 + this.#percents) / counted : 0,
      isPreparing: this.#isPreparing,
    };
  }
}
