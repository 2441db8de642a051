import type { CodedFailure } from '@corvane/bridge/failure.ts';
import { extractAwsErrorCode } from '../connections/index.ts';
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

export function httpStatusOf(error: unknown): number | undefined {
  return metadataOf(error)?.httpStatusCode;
}

/** How often the client has sent a request by itself. */
export function attemptsOf(error: unknown): number {
  return metadataOf(error)?.attempts ?? 1;
}

function metadataOf(error: unknown) {
  return (error as { $metadata?: { httpStatusCode?: number; attempts?: number } } | null)?.$metadata;
}

/** Whether S3 refused a request because a condition in it did not hold, or while another writer was at the same key. */
export function isFailedCondition(error: unknown): boolean {
  const codes = ['PreconditionFailed', 'ConditionalRequestConflict'];
  return httpStatusOf(error) === 412 || codes.includes(extractAwsErrorCode(error));
}

/** Whether a server says that it does not know what a request asks for. */
export function isNotImplemented(error: unknown): boolean {
  const codes = ['NotImplemented', 'MethodNotAllowed'];
  return [405, 501].includes(httpStatusOf(error) ?? 0) || codes.includes(extractAwsErrorCode(error));
}
