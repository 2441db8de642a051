import type { CliParameters } from '../cliCommandTemplate.ts';
import { option, s3Uri } from '../parts.ts';
import { shellSingleQuote } from '../quoting.ts';

/** So many commands run at once at most. */
const MAX_KEYS = 100;

/** Makes a link for each object: one command a line. */
export function presignCommands(given: CliParameters): string {
  const keys = (given.keys ?? '')
    .split(/[\r\n,]+/)
    .map((key) => key.trim())
    .filter(Boolean);
  if (!keys.length) throw new Error('At least one object key is required');
  if (keys.length > MAX_KEYS) throw new Error(`Bulk presign supports at most ${MAX_KEYS} keys at a time`);
  const options = option('expires-in', given.expires || '3600') + option('region', given.region);
  return keys
    .map((key) => `aws s3 presign ${shellSingleQuote(s3Uri(given.bucketName, key))}${options}`)
    .join('\n');
}
