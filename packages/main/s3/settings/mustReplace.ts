import { codedError } from '../../errors/codedError.ts';

interface Change<Found, Other> {
  /** What the bucket has now. */
  found: Found;
  /** What the bucket had when the user began to change it. */
  seen: Other;
  wanted: Other;
}

/**
 * Whether a setting still has to be written, which S3 can only replace as a whole. Fails where somebody else has changed it
 * since the user saw it: their change would be lost. `name` is for the user, such as "lifecycle rules".
 */
export function mustReplace<Found, Other>(
  name: string,
  { found, seen, wanted }: Change<Found, Other>,
  isSame: (found: Found, other: Other) => boolean,
): boolean {
  if (isSame(found, wanted)) return false;
  if (isSame(found, seen)) return true;
  throw codedError(
    'SettingsChanged',
    `The ${name} of this bucket changed elsewhere meanwhile, so nothing was saved. Look again, then make your change.`,
  );
}
