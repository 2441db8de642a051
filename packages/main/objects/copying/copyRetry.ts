import { setTimeout as sleep } from 'node:timers/promises';
import { isNotImplemented, isTransientTransferError } from '../../awsErrors.ts';

/** Sends one request of a copy, and again after longer and longer waits while it fails in passing. */
export async function withS3CopyRetry<Result>(
  request: () => Promise<Result>,
  attempts = 4,
  wait: (milliseconds: number) => Promise<unknown> = sleep,
): Promise<Result> {
  for (let failed = 0; ; failed++) {
    try {
      return await request();
    } catch (error) {
      const mayPass = isTransientTransferError(error) && !isNotImplemented(error);
      if (failed + 1 >= attempts || !mayPass) throw error;
    }
    await wait(Math.min(500 * 2 ** failed, 8000) + Math.floor(Math.random() * 250));
  }
}
