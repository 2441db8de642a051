/*
 * Checks when a moved object is sought in the object list after its job ends. Each case alters one
 * thing about a simple move, plays progress events through a faked listener and reads the store
 * that holds the sought item. Just the completed move of a single object may leave a key there.
 */
import type { CrossProfileTransferJob } from '@corvane/bridge/cross-profile/transferJob.ts';
import { beforeEach, expect, test } from 'vitest';
import { answerApi } from '../../testing/index.ts';
import { soughtItemStore } from '../../window/index.ts';
import { seekMoved } from './seekMoved.ts';
import type { CheckedTransfer } from './useStartTransfer.ts';

// The store outlives a test, so an item left by one case would spoil the next.
beforeEach(() => soughtItemStore.setState({ item: undefined }));

const place = (bucket: string) => ({ accountId: 'work', bucket });

test.each([
  ['a single object', {}, 'completed', 'new/a.txt'],
  ['one that did not arrive', {}, 'failed', undefined],
  ['several', { keys: ['old/a.txt', 'old/b.txt'] }, 'completed', undefined],
  ['a copy', { operation: 'copy' }, 'completed', undefined],
  ['one beside another', { options: { conflictPolicy: 'keep-both' } }, 'completed', undefined],
] as const)('the list shows where a moved object is now: %s', (_, more, status, key) => {
  // Starts as a function that does nothing, because in the cases that are ruled out early no
  // listener is registered and the events below must go nowhere.
  let tell: Parameters<typeof api.onCrossProfileTransferProgress>[0] = () => {};
  answerApi({
    onCrossProfileTransferProgress(listener) {
      tell = listener;
      return () => {};
    },
  });
  // The case's changes are spread over this request, so its keys replace these instead of being
  // added to them.
  const request = { operation: 'move', source: place('a'), destination: place('b'), keys: ['old/a.txt'] };
  seekMoved(
    { request: { ...request, ...more }, result: { firstKey: 'new/a.txt' } } as unknown as CheckedTransfer,
    'xfer_1',
  );
  const job = (id: string, state: string) => ({ id, status: state }) as CrossProfileTransferJob;
  // Another job's end and this job's running state must both be passed over; the store is checked
  // before the real end is told.
  tell(job('xfer_2', 'completed'));
  tell(job('xfer_1', 'running'));
  expect(soughtItemStore.getState().item).toBeUndefined();
  tell(job('xfer_1', status));
  expect(soughtItemStore.getState().item?.key).toBe(key);
});
