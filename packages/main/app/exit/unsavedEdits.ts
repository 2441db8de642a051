import type { Frame } from '@corvane/shell';
import type { BackgroundWork } from '../../connections/index.ts';

/**
 * Has the user asked before the program ends while the window holds edits of who may reach a bucket. The function that it
 * returns hears from the window whether there are any.
 */
export function askAboutUnsavedEdits(
  work: Pick<BackgroundWork, 'register'>,
): (areThere: unknown, request: { frame: Frame | null }) => void {
  /** The page that holds them, and takes them along. */
  let holder: Frame | null = null;
  work.register({
    name: 'unsavedEdits',
    describeWork: () =>
      holder && !holder.detached
        ? {
            phrase: 'edits of bucket permissions',
            rank: 0,
            outcome: 'Bucket permissions that are not saved will be lost.',
          }
        : undefined,
  });
  return (areThere, { frame }) => {
    holder = areThere === true ? frame : null;
  };
}
