import type { LastingClient } from '../../connections/index.ts';
import { oncePerBucket } from '../../s3/access-rights/accessRights.ts';
import { isSuspended } from '../../s3/versioning.ts';
import { RefusedConditions } from '../../s3/writeOnCondition.ts';
import type { TransferRun } from '../transferRun.ts';
import { RelayThreads } from './relay-threads/relayThreads.ts';

/** Parts of large objects that are under way at once, whatever objects they are of. */
export const mostPartsAtOnce = 8;

/** What a run finds out only once, and what its objects have to share. */
class SharedByRun {
  /** What the destination does not know, by the names that the user reads. */
  readonly lacking = new Set<string>();
  readonly refusedConditions = new RefusedConditions();
  readonly isSourceSuspended = oncePerBucket(isSuspended);
  readonly isDestinationSuspended = oncePerBucket(isSuspended);
  readonly partTurns = new Turns(mostPartsAtOnce);
  readonly relayThreads: RelayThreads;
  /** How many objects were left alone because their destinations had changed since the user agreed. */
  changedSinceReview = 0;
  sourceHasTags = true;

  constructor(run: TransferRun) {
    this.relayThreads = new RelayThreads(run);
  }
}

/** Lets only so many do something at once; the others wait for their turn. */
class Turns {
  #free: number;
  readonly #waiting: (() => void)[] = [];

  constructor(free: number) {
    this.#free = free;
  }

  async take<Result>(work: () => Promise<Result>): Promise<Result> {
    if (this.#free > 0) this.#free--;
    else await new Promise<void>((resolve) => this.#waiting.push(resolve));
    try {
      return await work();
    } finally {
      const next = this.#waiting.shift();
      if (next) next();
      else this.#free++;
    }
  }
}

/** Each run has a client of its own. */
const runs = new WeakMap<LastingClient, SharedByRun>();

export function sharedBy(run: TransferRun): SharedByRun {
  const { client } = run.destination;
  const shared = runs.get(client) ?? new SharedByRun(run);
  runs.set(client, shared);
  return shared;
}
