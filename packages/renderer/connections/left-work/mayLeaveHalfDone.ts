import type { HalfDoneWork } from '@corvane/bridge/connections/leftWork.ts';
import { joinList } from '@corvane/bridge/joinList.ts';
import { askToConfirm } from '../../ui/index.ts';

/** Asks before the user leaves an account while something there would stay half done. */
export async function mayLeaveHalfDone(): Promise<boolean> {
  const halfDone = await findHalfDone();
  if (!halfDone) return true;
  const { phrases, outcomes } = halfDone;
  return await askToConfirm({
    title: 'Go to another account now?',
    message: `There are active ${joinList(phrases)}. ${outcomes.join(' ')}`,
    confirmLabel: 'Switch anyway',
  });
}

/** Nobody is kept in an account because of what is not known. */
async function findHalfDone(): Promise<HalfDoneWork | null> {
  try {
    return (await api.findHalfDoneWork()).halfDone;
  } catch (error) {
    console.warn('[connections] What a switch leaves half done is not known:', error);
    return null;
  }
}
