import { setTimeout as sleep } from 'node:timers/promises';
import { httpStatusOf } from '../failures.ts';

const passing: readonly unknown[] = [
  'SlowDown',
  'RequestTimeout',
  'RequestTimeoutException',
  'RequestTimeTooSkewed',
  'RequestLimitExceeded',
  'InternalError',
  'ServiceUnavailable',
  'ThrottlingException',
  'TooManyRequestsException',
  'ProvisionedThroughputExceededException',
  'ECONNRESET',
  'ETIMEDOUT',
  'EAI_AGAIN',
  'ENOTFOUND',
  'ECONNREFUSED',
  'EPIPE',
  'NetworkingError',
  'TimeoutError',
];

/** Whether a copy's request that failed may go well a little later. */
export function isTransientS3CopyError(error: unknown): boolean {
  const status = httpStatusOf(error) ?? 0;
  const { name, Code, code } = (error ?? {}) as { name?: unknown; Code?: unknown; code?: unknown };
  return (
    status === 429 ||
    (status >= 500 && status < 600) ||
    [name, Code, code].some((each) => passing.includes(each))
  );
}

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
      if (failed + 1 >= attempts || !isTransientS3CopyError(error)) throw error;
    }
    await wait(Math.min(500 * 2 ** failed, 8000) + Math.floor(Math.random() * 250));
  }
}
