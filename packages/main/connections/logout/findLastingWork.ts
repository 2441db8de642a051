import { withinTime } from '../../async/withinTime.ts';
import type { RunningWork } from './backgroundWork.ts';

/** In milliseconds. */
const moment = 500;

/** What runs and would be ended, without what has ended by itself within a moment: that needs no question. */
export async function findLastingWork(find: () => readonly RunningWork[]): Promise<readonly RunningWork[]> {
  const ends = Promise.all(find().map(({ ended }) => ended));
  await withinTime(ends, moment, 'Something takes longer').catch(() => {});
  return find();
}
