import { messageOf } from '../../errors/messageOf.ts';
import type { CrossProfileSyncRepository } from './crossProfileSyncRepository.ts';
import { minutesAfter } from './relationshipRules.ts';

interface SchedulerOptions {
  repository: CrossProfileSyncRepository;
  /** Whether somebody is signed in, and stays so for the moment. */
  mayRun(): boolean;
  /** Starts a run. May refuse, with a reason for the user. */
  start(relationshipId: string): unknown;
  isRunning(relationshipId: string): boolean;
}

/** In milliseconds. */
const interval = 60_000;

/** Starts the runs that are due. What was missed while the program was closed runs once, and not as often as it was missed. */
export class SyncScheduler {
  readonly #options: SchedulerOptions;
  #timer: NodeJS.Timeout | undefined;

  constructor(options: SchedulerOptions) {
    this.#options = options;
  }

  /** Looks at once, and each minute from then on. Can be called again for another look at once. */
  start(): void {
    this.#timer ??= setInterval(() => this.#look(), interval).unref();
    this.#look();
  }

  /** Answers how many runs it has started. */
  tick(now = new Date()): number {
    const { repository, mayRun, isRunning } = this.#options;
    if (!mayRun()) return 0;
    let started = 0;
    for (const { id, enabled, scheduleMinutes, nextRunAt } of repository.listProfiles()) {
      if (!enabled || !scheduleMinutes || !nextRunAt) continue;
      const wait = new Date(nextRunAt).getTime() - now.getTime();
      // A longer one was noted while the computer's clock was wrong.
      if (wait > 0 && wait <= scheduleMinutes * 60_000) continue;
      // First of all: a run that the user ends by closing the program does not begin again with each start.
      repository.updateProfile(id, { nextRunAt: minutesAfter(now, scheduleMinutes) });
      if (!isRunning(id) && this.#run(id)) started++;
    }
    return started;
  }

  #run(id: string): boolean {
    try {
      this.#options.start(id);
      return true;
    } catch (error) {
      this.#options.repository.updateProfile(id, { lastError: messageOf(error) });
      return false;
    }
  }

  #look(): void {
    try {
      this.tick();
    } catch (error) {
      console.error('[syncs] What is due could not be looked up', error);
    }
  }
}
