import { redactSecrets } from '@corvane/bridge/app/redaction/index.ts';
import type { PermissionProbe } from '@corvane/bridge/permissions/diagnosis.ts';
import { extractAwsErrorCode, isAccessDenied } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { messageOf } from '../../errors/messageOf.ts';

/** What is to be shown of a question that failed. That it was refused can be a hint by itself. */
export function failedProbe(name: string, error: unknown, otherwise: string): PermissionProbe {
  return {
    name,
    status: isAccessDenied(error) ? 'denied' : 'unavailable',
    // Some servers repeat the keys that they refuse.
    detail: `${extractAwsErrorCode(error)}: ${redactSecrets(messageOf(error)) || otherwise}`,
  };
}

/** In seconds. The user waits for all answers, while many networks let nothing but S3 through. */
const longestWait = 10;

/** How a client of AWS is told to stop waiting. */
export interface Patience {
  abortSignal: AbortSignal;
}

/** Asks AWS something, but not for long. */
export async function askSoon<Reply>(ask: (patience: Patience) => Promise<Reply>): Promise<Reply> {
  const abortSignal = AbortSignal.timeout(longestWait * 1000);
  try {
    return await ask({ abortSignal });
  } catch (error) {
    if (!abortSignal.aborted) throw error;
    throw codedError('TimeoutError', `There was no answer within ${longestWait} seconds.`);
  }
}
