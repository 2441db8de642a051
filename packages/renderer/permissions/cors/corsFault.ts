import { jsonFault } from '../../json-text/index.ts';

/** What keeps a text from being sent as CORS rules; `undefined` when nothing does. S3 judges the rules themselves. */
export function corsFault(text: string): string | undefined {
  if (!text.trim()) return 'CORS configuration cannot be empty.';
  const fault = jsonFault(text);
  if (fault || Array.isArray(JSON.parse(text))) return fault;
  return 'CORS configuration must be an array of rules.';
}
