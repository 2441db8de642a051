import { extractAwsErrorCode } from '../../errors/awsErrors.ts';
import { LocalFileInDoubtError } from '../scan/localPathPresence.ts';

/** How the resolution of a conflict speaks of a place that it may not write to, and of a file that cannot be read. */
export const wording = {
  unsafe: 'Unsafe conflict path',
  unreadable: 'Could not verify the local conflict file',
};

export const localChange =
  'The local file changed after this conflict was detected; refresh before resolving it';

export const remoteChange =
  'The remote object changed after this conflict was detected; refresh before resolving it';

/** For a file of which nobody can tell whether it was deleted. */
export function inDoubt(error: unknown): Error {
  const reason = error instanceof LocalFileInDoubtError ? error.reason : extractAwsErrorCode(error);
  return new Error(`Could not check the local file (${reason}); conflict left unresolved`, { cause: error });
}
