import { codedError } from '../codedError.ts';

interface Replacement<List> {
  /** What the bucket has now. */
  found: List;
  /** What it had when the user began to change it. */
  seen: List;
  wanted: List;
}

/**
 * Whether a list still has to be written, which S3 can only replace as a whole. Fails where somebody else has changed it
 * since the user saw it: their change would be lost. `name` is for the user, such as "lifecycle rules".
 */
export function mustReplace<List>(
  name: string,
  { found, seen, wanted }: Replacement<List>,
  isSame: (one: List, other: List) => boolean,
): boolean {
  if (isSame(found, wanted)) return false;
  if (isSame(found, seen)) return true;
  throw codedError(
    'SettingsChanged',
    `The ${name} of this bucket have been changed elsewhere meanwhile, so nothing was saved. Look at them, then make your change again.`,
  );
}
