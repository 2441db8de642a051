import {
  describeLeftWork,
  type LeftWork,
  nameOfOwner,
  onlyKinds,
} from '@corvane/bridge/connections/leftWork.ts';
import { joinList } from '@corvane/bridge/joinList.ts';
import type { MessageBoxOptions } from '@corvane/shell';
import type { RunningWork } from '../../connections/index.ts';

/** How the program is about to end. `hide` closes only the window, and the program goes on. */
export type ExitCause = 'window' | 'quit' | 'hide';

const endings: Partial<Record<ExitCause, string>> = {
  window:
    'Closing the window quits Corvane: resumable uploads and syncs are paused, downloads are cancelled, and unsynced changes will be picked up on next launch.',
  quit: 'Closing the application will pause resumable uploads and syncs, and cancel downloads. Unsynced changes will be picked up on next launch.',
};

/** The button that ends the program all the same. Those behind it lead to the accounts whose work waits. */
export const closeAnyway = 1;

/** Whose work the user may believe to be done. A folder that is synced by itself never is. */
export function unfinishedWorks(works: readonly LeftWork[]): LeftWork[] {
  return works.filter((work) => onlyKinds([work], ['uploads', 'folderMoves']).length > 0);
}

/** The question before the program ends while something runs, or while something waits in other accounts. */
export function exitWarning(
  running: readonly RunningWork[],
  cause: ExitCause,
  works: readonly LeftWork[] = [],
): MessageBoxOptions {
  const waiting = works.map(describeLeftWork);
  const isRunning = running.length > 0;
  const sentences = isRunning ? [...describeEnding(running, cause), ...waiting] : waiting;
  if (cause !== 'quit') sentences.push('Do you want to continue?');
  return {
    type: 'warning',
    title: isRunning ? 'Active Operations' : 'Waiting Operations',
    message: isRunning ? 'Operations are in progress' : 'Not everything is done yet',
    detail: sentences.join(' '),
    buttons: ['Cancel', 'Close Anyway', ...works.map((work) => `Go to ${nameOfOwner(work)}`)],
    defaultId: 0,
    cancelId: 0,
  };
}

function describeEnding(running: readonly RunningWork[], cause: ExitCause): string[] {
  const phrases = new Set(running.map(({ phrase }) => phrase));
  const outcomes = new Set(running.flatMap(({ outcome }) => outcome ?? []));
  const ending = endings[cause];
  return [`There are active ${joinList([...phrases])}.`, ...(ending ? [ending] : []), ...outcomes];
}
