import type { BackgroundOwner, RunningWork } from '../connections/index.ts';
import type { JobRows, StoredJob } from './jobRows.ts';
import type { LiveJob } from './liveJob.ts';

/** One run of a job, from its start or resume until it has stopped. */
export interface JobRun<Job extends StoredJob> {
  readonly live: LiveJob<Job>;
  /** Settles when nothing of it runs any more. Never fails: what went wrong is in the job. */
  readonly ended: Promise<void>;
}

/** Long jobs of one kind. Each outlasts a pause and the end of the program, and never goes on by itself. */
export class Jobs<Job extends StoredJob> {
  protected readonly rows: JobRows<Job>;
  protected readonly running = new Map<string, JobRun<Job>>();
  readonly #notFound: string;

  constructor(rows: JobRows<Job>, notFound: string) {
    this.rows = rows;
    this.#notFound = notFound;
  }

  /** The newest first. */
  listJobs(): Job[] {
    return this.rows.list().map((job) => this.running.get(job.id)?.live.job ?? job);
  }

  hasActiveJobs(): boolean {
    return this.running.size > 0;
  }

  /** Settles when the job does not run, or no longer. */
  async waitFor(id: string): Promise<void> {
    await this.running.get(id)?.ended;
  }

  /** Pauses a job. Settles when nothing of it runs any more. */
  async halt(id: string): Promise<Job> {
    this.running.get(id)?.live.stop('pause');
    await this.waitFor(id);
    return this.require(id);
  }

  /** Forgets the finished jobs, and answers how many there were. */
  clearFinished(): number {
    return this.rows.removeFinished();
  }

  /** For the end of the program or session: all stop, and can be resumed. */
  async shutdown(): Promise<void> {
    const runs = [...this.running.values()];
    for (const { live } of runs) live.stop('shutdown');
    await Promise.all(runs.map(({ ended }) => ended));
  }

  /** Lets sign-outs and the end of the program stop them. `work` is what the question before the end says of what runs. */
  asOwner(name: string, work: RunningWork): BackgroundOwner {
    return {
      name,
      stop: () => this.shutdown(),
      isActive: () => this.hasActiveJobs(),
      suspend: () => this.shutdown(),
      describeWork: () => (this.hasActiveJobs() ? work : undefined),
    };
  }

  protected require(id: string): Job {
    const job = this.listJobs().find((row) => row.id === id);
    if (!job) throw new Error(this.#notFound);
    return job;
  }

  /** Keeps a run that has begun until it ends. */
  protected keep(run: JobRun<Job>): Job {
    const { id } = run.live.job;
    this.running.set(id, run);
    void run.ended.then(() => this.running.delete(id));
    return run.live.job;
  }
}
