import type { RecordFile } from '@corvane/shell/storage/recordFile.ts';

/** What all long jobs have in common as they are stored. Times are ISO texts in UTC. */
export interface StoredJob {
  id: string;
  status: string;
  /** Why it does not go on, or what it waits for. */
  error?: string | undefined;
  updatedAt: string;
}

interface JobRowsOptions<Job extends StoredJob> {
  /** Opens the records at their first use. May fail, and is asked again then. */
  open(): RecordFile<Job>;
  /** What a job becomes that was under way when the program ended. */
  leftBehind: { statuses: readonly string[]; error: string };
  /** 100 unless given. */
  mostRows?: number;
  /** Whether a job leaves nothing behind that only it leads to: those that are completed, unless given. */
  isFinished?(job: Job): boolean;
  /** Removes what is kept beside the row of a finished job. */
  removeFiles?(job: Job): void;
}

/** The jobs as they are stored. Reading them fails when their file is damaged; it is never replaced by an empty one. */
export class JobRows<Job extends StoredJob> {
  readonly #options: JobRowsOptions<Job>;
  #records: RecordFile<Job> | undefined;
  /** What the disk had no room for. */
  readonly #unsaved = new Map<string, Job>();

  constructor(options: JobRowsOptions<Job>) {
    this.#options = options;
  }

  /** The newest first. */
  list(): Job[] {
    return this.#open()
      .list()
      .map((job) => this.#unsaved.get(job.id) ?? job)
      .reverse();
  }

  add(job: Job): void {
    this.#open().save([job]);
  }

  /** A job does not fail because its state cannot be written: often it is the one that has filled the disk. */
  update(job: Job): void {
    const records = this.#open();
    try {
      records.save([job]);
      this.#unsaved.delete(job.id);
      if (this.#isFinished(job)) this.#makeRoom(records);
    } catch (error) {
      this.#unsaved.set(job.id, job);
      console.error(`[Jobs] Could not save the state of ${job.id}`, error);
    }
  }

  remove(jobs: readonly Job[]): void {
    this.#open().remove(jobs.map(({ id }) => id));
    for (const { id } of jobs) this.#unsaved.delete(id);
  }

  /** Forgets the finished jobs but for the newest ones, and answers how many have gone. */
  removeFinished(kept = 0): number {
    const finished = this.list()
      .filter((job) => this.#isFinished(job))
      .slice(kept);
    for (const job of finished) this.#options.removeFiles?.(job);
    this.remove(finished);
    return finished.length;
  }

  /** Unfinished jobs are the only way to what they have begun, so only finished ones ever make room. */
  #makeRoom({ size }: RecordFile<Job>): void {
    const { mostRows = 100 } = this.#options;
    if (size <= mostRows) return;
    const unfinished = this.list().filter((job) => !this.#isFinished(job));
    this.removeFinished(Math.max(0, mostRows - unfinished.length));
  }

  #isFinished(job: Job): boolean {
    return this.#options.isFinished?.(job) ?? job.status === 'completed';
  }

  #open(): RecordFile<Job> {
    if (this.#records) return this.#records;
    const { open, leftBehind } = this.#options;
    this.#records = open();
    const updatedAt = new Date().toISOString();
    for (const job of this.#records.list()) {
      if (leftBehind.statuses.includes(job.status))
        this.update({ ...job, status: 'interrupted', error: leftBehind.error, updatedAt });
    }
    return this.#records;
  }
}
