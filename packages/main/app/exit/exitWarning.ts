import type { MessageBoxOptions } from '@corvane/shell';

/** How the program is about to end. */
export type ExitCause = 'window' | 'quit';

const endings: Record<ExitCause, string> = {
  window:
    'Closing the window quits Corvane: resumable uploads and syncs are paused, downloads are cancelled, and unsynced changes will be picked up on next launch. Do you want to continue?',
  quit: 'Closing the application will pause resumable uploads and syncs, and cancel downloads. Unsynced changes will be picked up on next launch.',
};

/** The work that users know best is named first. */
const namedFirst = ['file uploads', 'downloads'];

/** The button that ends the program all the same. */
export const closeAnyway = 1;

/** The question before the program ends while something runs. */
export function exitWarning(running: readonly string[], cause: ExitCause): MessageBoxOptions {
  const first = namedFirst.filter((work) => running.includes(work));
  const named = [...new Set([...first, ...running])];
  return {
    type: 'warning',
    title: 'Active Operations',
    message: 'Operations are in progress',
    detail: `There are active ${joinList(named)}. ${endings[cause]}`,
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
