import type { EditedKind } from '@corvane/bridge/app/requests.ts';
import type { Frame } from '@corvane/shell';
import type { BackgroundWork, RunningWork } from '../../connections/index.ts';

const inWindow = { rank: 0, isInWindow: true };

const descriptions: Record<EditedKind, RunningWork> = {
  permissions: {
    ...inWindow,
    phrase: 'edits of bucket permissions',
    outcome: 'Bucket permissions that are not saved will be lost.',
  },
  texts: { ...inWindow, phrase: 'edits of texts', outcome: 'Texts that are not saved will be lost.' },
  forms: {
    ...inWindow,
    phrase: 'entries in an open dialog',
    outcome: 'What you have entered there will be lost.',
  },
};

/**
 * Has the user asked before the program ends, or its window closes, while that holds unsaved edits. The function that it returns hears from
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
