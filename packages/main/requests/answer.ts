import type { Answer, CodedFailure, Failure } from '@corvane/bridge/failure.ts';
import { extractAwsErrorCode, isOffline } from '../errors/awsErrors.ts';
import { messageOf } from '../errors/messageOf.ts';

/** The reply with what `work` answers, or with why it failed. `otherwise` is for failures that say nothing. */
export async function answer<Result extends object>(
  otherwise: string,
  work: () => Result | Promise<Result>,
  reasonOf: (error: unknown) => string = messageOf,
): Promise<({ success: true } & Result) | Failure> {
  try {
    return { success: true, ...(await work()) };
  } catch (error) {
    return {
      success: false,
      error: reasonOf(error) || otherwise,
      ...(isOffline(error) && { isOffline: true }),
    };
  }
}

/** The reply that something was not done. */
export function refuse(error: string, code?: string): CodedFailure {
  return { success: false, error, code };
}

/** The reply to a request that failed, with the service's own words; `otherwise` is for failures without any. */
export function failureOf(error: unknown, otherwise: string): CodedFailure & { code: string } {
  return { success: false, error: messageOf(error) || otherwise, code: extractAwsErrorCode(error) };
}

/** The reply with what `work` answers, or with why it failed and the service's code. */
export async function answerCoded<Result extends object>(
  otherwise: string,
  work: () => Result | Promise<Result>,
): Promise<Answer<Result>> {
  try {
    return { success: true, ...(await work()) };
  } catch (error) {
    return failureOf(error, otherwise);
  }
}
