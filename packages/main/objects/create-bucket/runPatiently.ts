import { setTimeout as wait } from 'node:timers/promises';
import { hasCode } from '../../errors/awsErrors.ts';
import { NotTakenOver } from './newBucket.ts';

/** In milliseconds. S3 may need a moment until a new bucket, and what was set on it, is known everywhere. */
const pauses = [200, 600, 1800];

/** Sets something up in a bucket that may just have been made. `work` can be called again. */
export async function runPatiently<Result>(work: () => Promise<Result>): Promise<Result> {
  for (const pause of pauses) {
    try {
      return await work();
    } catch (error) {
      const mayPass = error instanceof NotTakenOver || hasCode(error, 'NoSuchBucket', 'OperationAborted');
      if (!mayPass) throw error;
      await wait(pause);
    }
  }
  return await work();
}
