import { codedError } from '../../errors/codedError.ts';

/** How long S3 lets a key be, in UTF-8. */
export const MAX_KEY_BYTES = 1024;

/**
 * Checks where a folder is and where it is to be, and answers both as S3 has them: ending in "/", or empty for the bucket's
 * root. A "/" at the beginning of what the user has typed is left out; a folder whose own name begins so is refused, as the one
 * without it would be moved.
 */
export function normalizeMovePrefixes(
  sourcePrefix: unknown,
  destinationPrefix: unknown,
): { source: string; destination: string } {
  if (String(sourcePrefix ?? '').startsWith('/'))
    throw invalid('Folders whose path begins with "/" cannot be moved.');
  const source = normalize(sourcePrefix, 'Source folder');
  if (!source) throw invalid('Source folder is required.');
  const destination = normalize(destinationPrefix, 'Destination folder');
  if (source === destination) throw invalid('Source and destination are the same folder.');
  if (destination.startsWith(source)) throw invalid('A folder cannot be moved inside itself.');
  return { source, destination };
}

/** The key that an object of the folder gets. */
export function destinationKeyFor(key: string, source: string, destination: string): string {
  if (!key.startsWith(source)) throw invalid(`${key} is not inside ${source}`);
  return destination + key.slice(source.length);
}

export function isKeyTooLong(key: string): boolean {
  return Buffer.byteLength(key) > MAX_KEY_BYTES;
}

function normalize(prefix: unknown, label: string): string {
  const path = String(prefix ?? '').replace(/^\/+/, '');
  // biome-ignore lint/suspicious/noControlCharactersInRegex: these are what is looked for.
  if (/[\u0000-\u001f\u007f]/.test(path)) throw invalid(`${label} contains control characters.`);
  const whole = path && !path.endsWith('/') ? `${path}/` : path;
  if (isKeyTooLong(whole)) throw invalid(`${label} exceeds 1,024 bytes.`);
  const segments = whole.split('/').slice(0, -1);
  if (segments.some((segment) => ['', '.', '..'].includes(segment)))
    throw invalid(`${label} contains an empty, "." or ".." path segment.`);
  return whole;
}

const invalid = (message: string) => codedError('InvalidInput', message);
