import { setTimeout as delay } from 'node:timers/promises';
import { withTransientRetry } from '../../async/transientRetry.ts';
import { hasCode, isNotImplemented, isTransientTransferError } from '../../errors/awsErrors.ts';

/** Another request for the same key is under way: perhaps the try before, whose answer was lost. */
const isBusy = (error: unknown) => hasCode(error, 'ConditionalRequestConflict', 'OperationAborted');

const mayPass = (error: unknown) =>
  isBusy(error) || (isTransientTransferError(error) && !isNotImplemented(error));

/** Sends one request of a copy, and again after longer and longer waits while it fails in passing. */
export async function withS3CopyRetry<Result>(
  request: () => Promise<Result>,
  wait: (milliseconds: number) => Promise<unknown> = delay,
): Promise<Result> {
  // Objects that are copied side by side do not all come back at once.
  const sleep = (milliseconds: number) => wait(milliseconds + Math.floor(Math.random() * 250));
  return await withTransientRetry(request, { maxAttempts: 4, firstWait: 500, isTransient: mayPass, sleep });
}
