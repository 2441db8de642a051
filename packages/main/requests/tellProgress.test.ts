import { bulkEvents } from '@corvane/bridge/bucket-settings/bulk.ts';
import type { Page } from '@corvane/shell';
import { expect, onTestFinished, test, vi } from 'vitest';
import { changeEach } from './changeEach.ts';
import { tellProgress } from './tellProgress.ts';

test('a long run tells a few times a second how far it is, failures included, and only who wants to know', async () => {
  // Only performance is faked, so other timers stay real.
  vi.useFakeTimers({ toFake: ['performance'] });
  onTestFinished(() => void vi.useRealTimers());
  const send = vi.fn();
  const targets = Array.from({ length: 9 }, (_, index) => ({ key: `${index}` }));
  for (const runId of ['mine', undefined]) {
    const onProgress = tellProgress({ page: { send } as Partial<Page> as Page }, runId);
    await changeEach(targets, { lanes: 1, otherwise: '', onProgress }, async ({ key }) => {
      vi.advanceTimersByTime(70);
      if (key === '1') throw new Error('No');
    });
  }
  const { channel } = bulkEvents.onBulkProgress;
  // Steps take 70 ms: the third ends at 210, past the pause of 200, and the wait starts anew. The
  // run without an id adds nothing.
  expect(send.mock.calls).toEqual([3, 6, 9].map((done) => [channel, { runId: 'mine', done }]));
});
