import { copiesUnderWay } from '../../s3/copying/copiesUnderWay.ts';
import type { BackgroundOwner } from './backgroundWork.ts';
import type { SessionOperationBarrier } from './sessionOperationBarrier.ts';

/** What users call a request, by a word of its channel. */
const phrases: readonly [RegExp, string][] = [
  [/delete|remove|empty/i, 'deletions'],
  [/rename/i, 'renames'],
  [/restore/i, 'restores'],
  [/copy/i, 'copies'],
  [/bulk/i, 'changes to many objects'],
  [/./, 'changes on the server'],
];

/**
 * Stands for the requests that are just changing something and have no other owner: the program ends only after the step
 * that each of them has begun, and asks before it breaks off one that takes long.
 */
export function requestsUnderWay(
  barrier: SessionOperationBarrier,
  isChange: (channel: string) => boolean,
): BackgroundOwner {
  const changes = () => barrier.requests.filter(({ channel }) => isChange(channel));
  return {
    name: 'requests',
    describeWork: () =>
      changes().map(({ channel, ended }) => ({
        phrase: phrases.find(([word]) => word.test(channel))![1],
        rank: 10,
        outcome:
          'Deletions and other changes on the server end halfway, and do not go on at the next launch.',
        ifLeft: 'Deletions and other changes on the server end halfway.',
        ended,
      })),
    onIdentityChanged: () => barrier.onSignInChanged(),
    listHalfUploads: () => [...copiesUnderWay],
    suspend() {
      barrier.begin('exit');
      return Promise.all(changes().map(({ ended }) => ended));
    },
    // Longer than a batch takes, unless the network is gone.
    longestSuspend: 10_000,
  };
}
