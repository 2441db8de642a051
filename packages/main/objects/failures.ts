import type { CodedFailure } from '@corvane/bridge/failure.ts';
import { extractAwsErrorCode } from '../awsErrors.ts';
import { messageOf } from '../messageOf.ts';

/** The reply to a request that is refused before anything is sent. */
export function refusal(error: string, code?: string): CodedFailure {
  return { success: false, error, ...(code && { code }) };
}

/** The reply to a request that failed, with the service's own words; `otherwise` is for failures without any. */
export function failureOf(error: unknown, otherwise: string): CodedFailure & { code: string } {
  return { success: false, error: messageOf(error) || otherwise, code: extractAwsErrorCode(error) };
}

/** Whether a value from the window is a text with more than blanks in it. */
export function isFilled(value: unknown): value is string {
  return typeof value === 'string' && value.trim() !== '';
}

/** Whether a value from the window can be a key, which may also be made of blanks. */
export function isKey(value: unknown): value is string {
  return typeof value === 'string' && value !== '';
}
