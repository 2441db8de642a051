import { setImmediate as nextTurn } from 'node:timers/promises';
import type { BulkOutcome, FailedObject } from '@corvane/bridge/bucket-settings/bulk.ts';
import type { CodedFailure } from '@corvane/bridge/failure.ts';
import { inLanes } from '../async/inLanes.ts';
import { failureOf } from './answer.ts';

interface ChangeEachOptions {
  lanes: number;
  /** For failures that say nothing. */
  otherwise: string;
  /** Hears how many targets are dealt with. */
  onProgress?: (done: number) => void;
}

/**
 * Does something to each of many objects, `lanes` at a time, and names those that failed, with what else their targets
 * say. The others go on.
 */
export async function changeEach<Target extends { key: string }>(
  targets: readonly Target[],
  { lanes, otherwise, onProgress }: ChangeEachOptions,
  change: (target: Target) => Promise<unknown>,
): Promise<BulkOutcome<Target & FailedObject>> {
  const failed: (Target & FailedObject)[] = [];
  let done = 0;
  await inLanes(lanes, targets, async (target) => {
    try {
      await change(target);
    } catch (failure) {
      const { error, code } = failureOf(failure, otherwise);
      failed.push({ ...target, error, code });
      // After a sign-out all the rest fails without waiting for anything, and nothing else would get its turn.
      if (failed.length % 100 === 0) await nextTurn();
    }
    onProgress?.(++done);
  });
  return { success: failed.length === 0, successCount: targets.length - failed.length, failed };
}

/**
 * Answers a request for a run over many objects: with what became of them, or with why it could not begin. `otherwise` is for
 * failures that say nothing.
 */
export function answerRun<Asked extends unknown[], Outcome>(
  run: (...asked: Asked) => Promise<Outcome>,
  otherwise = 'The run could not begin',
) {
  return async (...asked: Asked): Promise<Outcome | CodedFailure> => {
    try {
      return await run(...asked);
    } catch (error) {
      return failureOf(error, otherwise);
    }
  };
}
