import { isRecord } from '../../../answers/isRecord.ts';
import { jsonFault } from '../../../json-text/index.ts';

/** Reads a filter or metadata as it was typed: a JSON object, or nothing. */
export function readJsonObject(text: string): { value?: Record<string, unknown>; fault?: string } {
  if (!text.trim()) return {};
  const fault = jsonFault(text);
  if (fault) return { fault };
  const value: unknown = JSON.parse(text);
  return isRecord(value) ? { value } : { fault: 'Enter a JSON object, or leave it empty.' };
}
