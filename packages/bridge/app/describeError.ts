import { safeTruncate } from './redaction/index.ts';

/**
 * What was thrown, as a message and a stack if it has one. Never fails, whatever was thrown. A record without a
 * message is told as JSON, of at most that length.
 */
export function describeError(thrown: unknown, longestRecord: number): { message: string; stack?: string } {
  try {
    if (thrown instanceof Error) return withStack(`${thrown.name}: ${thrown.message}`, thrown.stack);
    if (typeof thrown !== 'object' || thrown === null) return { message: String(thrown) };
    const { message, stack } = thrown as { message?: unknown; stack?: unknown };
    return withStack(typeof message === 'string' ? message : textOfRecord(thrown, longestRecord), stack);
  } catch {
    return { message: 'Unknown error' };
  }
}

function withStack(message: string, stack: unknown): { message: string; stack?: string } {
  return typeof stack === 'string' && stack ? { message, stack } : { message };
}

function textOfRecord(record: object, longest: number): string {
  let json: string | undefined;
  try {
    json = JSON.stringify(record);
  } catch {
    // The record holds itself, or something that JSON has no form for.
  }
  return json === undefined ? String(record) : safeTruncate(json, longest);
}
