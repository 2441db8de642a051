import { type LeftWork, leftWorkEvents, leftWorkRequests } from '@corvane/bridge/connections/leftWork.ts';
import type { RequestRegistry, ShellWindow } from '@corvane/shell';
import { push, registerHandlers } from '../../requests/bridge.ts';
import type { LeftWorks } from './leftWorks.ts';

/** Answers what waits in other accounts. The returned function asks the window, as soon as there is one, to go back to one. */
export function registerLeftWork(
  requests: RequestRegistry,
  leftWorks: Pick<LeftWorks, 'look' | 'findHalfDone'>,
  getMainWindow: () => ShellWindow | null,
): (work: LeftWork) => void {
  let asked: LeftWork | null = null;
  registerHandlers(
    requests,
    leftWorkRequests,
  )({
    listLeftWork: async () => ({ works: [...(await leftWorks.look())] }),
    findHalfDoneWork: async () => ({ halfDone: (await leftWorks.findHalfDone()) ?? null }),
    takeAskedReturn() {
      const work = asked;
      asked = null;
      return { work };
    },
  });
  return (work) => {
    asked = work;
    push(getMainWindow()?.page, leftWorkEvents.onReturnAsked, null);
  };
}
