import type { EditedKind } from '@corvane/bridge/app/requests.ts';
import type { Frame } from '@corvane/shell';
import type { BackgroundWork, RunningWork } from '../../connections/index.ts';

const descriptions: Record<EditedKind, RunningWork> = {
  permissions: {
    phrase: 'edits of bucket permissions',
    rank: 0,
    outcome: 'Bucket permissions that are not saved will be lost.',
  },
  texts: { phrase: 'edits of texts', rank: 0, outcome: 'Texts that are not saved will be lost.' },
};

/**
 * Has the user asked before the program ends while the window holds unsaved edits. The function that it returns hears from
 * the window of what.
 */
export function askAboutUnsavedEdits(
  work: Pick<BackgroundWork, 'register'>,
): (edited: unknown, request: { frame: Frame | null }) => void {
  let held: readonly RunningWork[] = [];
  /** The page that holds them, and takes them along. */
  let holder: Frame | null = null;
  work.register({
    name: 'unsavedEdits',
    describeWork: () => (holder && !holder.detached ? held : undefined),
  });
  return (edited, { frame }) => {
    const kinds = Array.isArray(edited) ? edited : [];
    held = Object.entries(descriptions).flatMap(([kind, edits]) => (kinds.includes(kind) ? edits : []));
    holder = frame;
  };
}
