import type { MessageBoxOptions } from '@corvane/shell';
import type { RunningWork } from '../../connections/index.ts';

/** How the program is about to end. `hide` closes only the window, and the program goes on. */
export type ExitCause = 'window' | 'quit' | 'hide';

const endings: Partial<Record<ExitCause, string>> = {
  window:
    'Closing the window quits Corvane: resumable uploads and syncs are paused, downloads are cancelled, and unsynced changes will be picked up on next launch.',
  quit: 'Closing the application will pause resumable uploads and syncs, and cancel downloads. Unsynced changes will be picked up on next launch.',
};

/** The button that ends the program all the same. */
export const closeAnyway = 1;

/** The question before the program ends while something runs. */
export function exitWarning(running: readonly RunningWork[], cause: ExitCause): MessageBoxOptions {
  const phrases = new Set(running.map(({ phrase }) => phrase));
  const outcomes = new Set(running.flatMap(({ outcome }) => outcome ?? []));
  const ending = endings[cause];
  const sentences = [`There are active ${joinList([...phrases])}.`, ...(ending ? [ending] : []), ...outcomes];
  if (cause !== 'quit') sentences.push('Do you want to continue?');
  return {
    type: 'warning',
    title: 'Active Operations',
    message: 'Operations are in progress',
    detail: sentences.join(' '),
    buttons: ['Cancel', 'Close Anyway'],
    defaultId: 0,
    cancelId: 0,
  };
}

/** Writes a list as a sentence has it: "a", "a and b", "a, b, and c". */
export function joinList(parts: readonly string[]): string {
  if (parts.length < 3) return parts.join(' and ');
  return `${parts.slice(0, -1).join(', ')}, and ${parts.at(-1)}`;
}
