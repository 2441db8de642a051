import { parseWholeJson } from '@corvane/bridge/wholeJson.ts';
import { messageOf } from '../../messageOf.ts';

/** What keeps a text from being sent as CORS rules; `undefined` when nothing does. S3 judges the rules themselves. */
export function corsFault(text: string): string | undefined {
  if (!text.trim()) return 'CORS configuration cannot be empty.';
  try {
    if (Array.isArray(parseWholeJson(text))) return undefined;
  } catch (error) {
    return `Invalid JSON: ${messageOf(error, 'Unknown parsing error')}`;
  }
  return 'CORS configuration must be an array of rules.';
}
