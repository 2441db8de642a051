import type { MissingPath } from '../scan/scanFolder.ts';
import type { InConflict, RunScope, StepControl } from './step.ts';

/**
 * `removed`: the object is gone. `kept`: the file is back in the folder, so nothing was deleted. `forgotten`: an empty folder
 * has files by now, and its marker stays but is not tracked any more.
 */
export type Removal = { kind: 'removed' | 'kept' | 'forgotten' } | InConflict;

/** Deletes the object of a file that was deleted here, once more sure that it is, and unless somebody else has changed it. */
export function removeRemotely(
  _scope: RunScope,
  _path: MissingPath,
  _control: StepControl,
): Promise<Removal> {
  throw new Error('To be built');
}
