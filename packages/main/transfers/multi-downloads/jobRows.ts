import type { MultiDownloadJob } from '@corvane/bridge/transfers/multiDownload.ts';
import type { Shell } from '@corvane/shell';
import type { RecordFile } from '@corvane/shell/storage/recordFile.ts';
import { openMovedRecords } from '../../movedRecords.ts';
import { StoreFile } from '../../storeFile.ts';

/** The jobs are the only way to what they have fetched, so only completed ones ever make room. */
const mostRows = 100;
const active: MultiDownloadJob['status'][] = ['queued', 'running', 'packaging'];

/** Earlier versions named the storage by its whole address, or "aws". */
type FormerJob = MultiDownloadJob & { connectionId?: string };

/** The jobs as they are stored. Reading them fails when their file is damaged; it is never replaced by an empty one. */
export class JobRows {
  readonly #getRecords: () => RecordFile<FormerJob>;
  #isOpen = false;
  /** What the disk had no room for. */
  readonly #unsaved = new Map<string, MultiDownloadJob>();

  constructor(shell: Pick<Shell, 'records' | 'settings'>) {
    const file = new StoreFile<{ jobs?: FormerJob[] }>(shell, 'multi-download-jobs-v1', {});
    this.#getRecords = openMovedRecords(shell, 'multi-download-jobs', {
      getStore: () => file.store,
      key: 'jobs',
    });
  }

  /** The newest first. */
  list(): MultiDownloadJob[] {
    return this.#open()
      .list()
      .map((job) => this.#unsaved.get(job.id) ?? withEndpoint(job))
      .reverse();
  }

  add(job: MultiDownloadJob): void {
    this.#open().save([job]);
  }

  /** A job does not fail because its state cannot be written: often it is the one that has filled the disk. */
  update(job: MultiDownloadJob): void {
    const records = this.#open();
    try {
      records.save([job]);
      this.#unsaved.delete(job.id);
    } catch (error) {
      this.#unsaved.set(job.id, job);
      console.error('[multiDownloads] Could not save the state of a download', error);
    }
    if (job.status !== 'completed' || records.size <= mostRows) return;
    const completed = this.list().filter(({ status }) => status === 'completed');
    const room = Math.max(0, mostRows - (records.size - completed.length));
    this.remove(completed.slice(room));
  }

  remove(jobs: MultiDownloadJob[]): void {
    this.#open().remove(jobs.map(({ id }) => id));
    for (const { id } of jobs) this.#unsaved.delete(id);
  }

  /** What is under way at first has been left by an earlier run of the program. */
  #open(): RecordFile<FormerJob> {
    const records = this.#getRecords();
    if (this.#isOpen) return records;
    this.#isOpen = true;
    const error = 'Corvane closed before this download finished. Resume continues from the verified objects.';
    const updatedAt = new Date().toISOString();
    const left = records.list().filter(({ status }) => active.includes(status));
    for (const job of left) this.update({ ...job, status: 'interrupted', error, updatedAt });
    return records;
  }
}

function withEndpoint({ connectionId, ...job }: FormerJob): MultiDownloadJob {
  if (!connectionId) return job;
  return { ...job, endpoint: URL.parse(connectionId)?.origin ?? connectionId };
}
