/*
 * Keeps the record of a cleanup: a step becomes an outcome in `resources`, and its end is also
 * written as text to `successes` or `errors`. `attempt` enters the outcome as pending before it
 * runs the step and then changes that same object, so `resources` keeps the order in which steps
 * began. `result` reads the lists when the steps are over and makes the answer from them.
 */
import type { CleanupResult } from '@corvane/bridge/lambda/cleanup.ts';
import type { ResourceOutcome } from '@corvane/bridge/lambda/deployResult.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { isAbsent } from '../deploy/ifThere.ts';

type Resource = Pick<ResourceOutcome, 'type' | 'identifier' | 'action'>;

/** The steps of a cleanup, and how each has ended. */
export class CleanupSteps {
  readonly errors: string[] = [];
  readonly successes: string[] = [];
  readonly resources: ResourceOutcome[] = [];
  removedTriggers: Pick<CleanupResult, 'removedTriggerIds' | 'removedOrphanTriggerIds'> = {
    removedTriggerIds: [],
    removedOrphanTriggerIds: [],
  };

  /** Takes one step. What is gone already counts as removed where that is said. Answers whether the next one may follow. */
  async attempt(
    resource: Resource,
    step: () => Promise<unknown>,
    { mayBeAbsent = false } = {},
  ): Promise<boolean> {
    const outcome = this.add(resource, 'pending');
    let isAbsentAlready = false;
    try {
      await step();
    } catch (error) {
      // Absence is forgiven only where the caller allows it. Otherwise a missing resource fails
      // like anything else, and `false` tells the caller to stop.
      isAbsentAlready = mayBeAbsent && isAbsent(error);
      if (!isAbsentAlready) {
        this.#fail(outcome, messageOf(error));
        return false;
      }
    }
    outcome.rollback = 'completed';
    this.successes.push(isAbsentAlready ? `${resource.action} (already absent)` : resource.action);
    return true;
  }

  /** Tells of what could not be removed for a reason that lies elsewhere. */
  retain(resource: Resource, reason: string, cleanup?: string): void {
    this.#fail(this.add(resource, 'failed', cleanup), reason);
  }

  add(
    resource: Resource,
    rollback: ResourceOutcome['rollback'],
    cleanup = `Retry ${resource.action} after reviewing ${resource.identifier} in AWS.`,
  ): ResourceOutcome {
    // The spread leaves the caller's object alone, while the returned outcome is the very one in
    // the list: later changes to it show in `result`.
    const outcome: ResourceOutcome = { ...resource, rollback, cleanup };
    this.resources.push(outcome);
    return outcome;
  }

  #fail(outcome: ResourceOutcome, reason: string): void {
    outcome.rollback = 'failed';
    outcome.error = reason;
    this.errors.push(`${outcome.action} (${outcome.identifier}): ${reason}`);
  }

  result(): CleanupResult {
    // Success rests on `errors` alone, so one retained resource is enough to make the cleanup
    // incomplete.
    const success = this.errors.length === 0;
    return {
      success,
      errors: this.errors,
      successes: this.successes,
      resources: this.resources,
      manualCleanup: this.resources.filter(({ rollback }) => rollback !== 'completed'),
      rollbackStatus: success ? 'completed' : 'incomplete',
      ...this.removedTriggers,
    };
  }
}
