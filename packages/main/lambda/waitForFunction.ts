import { setTimeout as pause } from 'node:timers/promises';
import type { Lambda } from '@aws-sdk/client-lambda';
import { ifThere } from './deploy/ifThere.ts';

interface Waiting {
  seconds: number;
  /** Whether it has to be able to run, too, which a new function is not at once. */
  untilActive?: boolean;
  signal?: AbortSignal | undefined;
}

/**
 * Waits until Lambda has taken on the last change of a function, and fails with Lambda's reason where it cannot. The client's own
 * waiting fails with all that is known of the function, its environment included.
 */
export async function waitForFunction(
  lambda: Lambda,
  FunctionName: string,
  { seconds, untilActive = false, signal }: Waiting,
): Promise<void> {
  const end = performance.now() + seconds * 1000;
  for (let milliseconds = 500; ; milliseconds = Math.min(2 * milliseconds, 4000)) {
    signal?.throwIfAborted();
    // A new one may not be found at once.
    const { Configuration: found } = (await ifThere(lambda.getFunction({ FunctionName }))) ?? {};
    const states = [
      [found?.LastUpdateStatus, found?.LastUpdateStatusReason],
      ...(untilActive ? [[found?.State, found?.StateReason]] : []),
    ];
    const failed = states.find(([state]) => state === 'Failed');
    if (failed)
      throw new Error(`Lambda could not set ${FunctionName} up: ${failed[1] ?? 'it gives no reason'}`);
    if (found && !states.some(([state]) => state === 'InProgress' || state === 'Pending')) return;
    if (performance.now() + milliseconds > end) {
      throw new Error(`Lambda has not set ${FunctionName} up within ${seconds} seconds.`);
    }
    await pause(milliseconds, undefined, { signal }).catch(() => {});
  }
}
