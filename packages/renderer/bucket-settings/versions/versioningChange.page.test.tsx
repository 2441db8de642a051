/*
 * Checks how a change of a bucket's versioning is followed until S3 tells it back. A small view
 * joins the hook that reads the status with the one that changes it: its `<output>` shows the
 * status, its paragraph how each change ended. Both API calls are mocks; the tests queue replies
 * for the reads that follow a change, then move time forward. Reads are counted too, so one too
 * many fails a test even where the text is right.
 */
import type { Api } from '@corvane/bridge/api.ts';
import type { Versioning, VersioningStatus } from '@corvane/bridge/bucket-settings/versions.ts';
import { useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { messageOf } from '../../answers/messageOf.ts';
import { answerApi, holdTime, inWindow } from '../../testing/index.ts';
import { useBucketVersioning, usePutBucketVersioning } from '../index.ts';

const getBucketVersioning = vi.fn<Api['getBucketVersioning']>();
const putBucketVersioning = vi.fn<Api['putBucketVersioning']>();
const tells = (status: VersioningStatus['status']) =>
  ({ success: true, status, mfaDelete: 'Disabled' }) as const;
const busy = { success: false, code: 'SlowDown', error: 'Slow down' } as const;

beforeEach(() => {
  // A read without a queued reply hears "Suspended". The reset also drops replies that an earlier
  // test queued but did not use.
  getBucketVersioning.mockReset().mockResolvedValue(tells('Suspended'));
  putBucketVersioning.mockReset().mockResolvedValue({ success: true });
  answerApi({ getBucketVersioning, putBucketVersioning });
  holdTime();
});

/** Shows the status, and below it how each change went. */
function Settings() {
  const reading = useBucketVersioning('photos');
  const { putVersioning, cancelReadBack } = usePutBucketVersioning();
  const [outcomes, setOutcomes] = useState<string[]>([]);
  const change = async (status: Versioning) => {
    // A change that was accepted resolves with how the waiting went, a refused one rejects. Both
    // become text, listed in the order in which they ended.
    const outcome = await putVersioning({ bucketName: 'photos', status }).then(
      ({ confirmed, cancelled, last, lastError }) =>
        `${confirmed ? 'confirmed' : cancelled ? 'cancelled' : `still ${last?.status}, ${lastError}`}`,
      (error) => messageOf(error, ''),
    );
    setOutcomes((before) => [...before, `${status}: ${outcome}`]);
  };
  return (
    <>
      <output>{reading.isSuccess ? reading.data.status : reading.error?.message}</output>
      <p>{outcomes.join('; ')}</p>
      <button type="button" onClick={() => change('Enabled')}>
        Enable
      </button>
      <button type="button" onClick={() => change('Suspended')}>
        Suspend
      </button>
      <button type="button" onClick={cancelReadBack}>
        Turn away
      </button>
    </>
  );
}

const status = page.getByRole('status');
const outcomes = page.getByRole('paragraph');
const click = (name: string) => page.getByRole('button', { name }).click();
/**
 * Stands for the user coming back to the window, upon which TanStack Query reads outdated queries
 * again.
 */
const lookAtWindow = () => window.dispatchEvent(new Event('visibilitychange'));

async function open() {
  const screen = await render(inWindow(<Settings />));
  await expect.element(status).toHaveTextContent('Suspended');
  // Forgets the read that opening made but keeps the default reply, so that the tests count from
  // zero.
  getBucketVersioning.mockClear();
  return screen;
}

// As many reads are expected as there are `replies`. In "after a while" the second read fails, yet
// waiting goes on and the third confirms within 3 seconds. After five reads without the new status
// it ends: `last` is the last status that was told, undefined if all five failed, and `lastError`
// is the failure of the last read.
test.each<
  [
    what: string,
    replies: Awaited<ReturnType<Api['getBucketVersioning']>>[],
    waits: number,
    outcome: string,
    shown: string,
  ]
>([
  ['at once', [tells('Enabled')], 0, 'confirmed', 'Enabled'],
  ['after a while', [tells('Suspended'), busy, tells('Enabled')], 3_000, 'confirmed', 'Enabled'],
  ['too late', Array(5).fill(tells('Suspended')), 10_000, 'still Suspended, undefined', 'Suspended'],
  [
    'nothing any more',
    [tells('Suspended'), ...Array(4).fill(busy)],
    10_000,
    'still Suspended, Slow down',
    'Suspended',
  ],
  ['nothing', Array(5).fill(busy), 10_000, 'still undefined, Slow down', 'Suspended'],
])('waits until S3 tells a change: %s', async (_, replies, waits, outcome, shown) => {
  await open();
  for (const reply of replies) getBucketVersioning.mockResolvedValueOnce(reply);
  await click('Enable');
  await vi.advanceTimersByTimeAsync(waits);
  await expect.element(outcomes).toHaveTextContent(`Enabled: ${outcome}`);
  await expect.element(status).toHaveTextContent(shown);
  expect(getBucketVersioning).toHaveBeenCalledTimes(replies.length);
});

test('nobody waits any longer after the next change, or when the user turns away', async () => {
  await open();
  await click('Enable');
  await expect.poll(() => getBucketVersioning.mock.calls.length).toBe(1);
  await click('Turn away');
  await expect.element(outcomes).toHaveTextContent('Enabled: cancelled');

  // This read is still on its way when the next change is made. Its "Enabled" arrives after
  // "Suspended" was confirmed and must not replace it.
  const late = Promise.withResolvers<ReturnType<typeof tells>>();
  getBucketVersioning.mockReturnValueOnce(late.promise);
  await click('Enable');
  await expect.poll(() => getBucketVersioning.mock.calls.length).toBe(2);
  await click('Suspend');
  await expect.element(outcomes).toHaveTextContent(/Enabled: cancelled; Suspended: confirmed$/);
  late.resolve(tells('Enabled'));
  await vi.advanceTimersByTimeAsync(10_000);
  await expect.element(status).toHaveTextContent('Suspended');
  expect(getBucketVersioning).toHaveBeenCalledTimes(3);
});

test('while a change waits to be seen, nothing else reads the status or shows an older one', async () => {
  await open();
  // A read that began before the change and is answered after the change was confirmed, with what
  // was true earlier.
  const older = Promise.withResolvers<ReturnType<typeof tells>>();
  getBucketVersioning.mockReturnValueOnce(older.promise);
  lookAtWindow();
  await expect.poll(() => getBucketVersioning.mock.calls.length).toBe(1);

  await click('Enable');
  await expect.poll(() => getBucketVersioning.mock.calls.length).toBe(2);
  // Adds no read while the change is waited for: the third and last read counted below is the one
  // that finds "Enabled".
  lookAtWindow();
  getBucketVersioning.mockResolvedValueOnce(tells('Enabled'));
  await vi.advanceTimersByTimeAsync(1_000);
  await expect.element(outcomes).toHaveTextContent('Enabled: confirmed');
  older.resolve(tells('Suspended'));
  await vi.advanceTimersByTimeAsync(1);
  await expect.element(status).toHaveTextContent('Enabled');
  expect(getBucketVersioning).toHaveBeenCalledTimes(3);

  // After the confirmation, coming back to the window reads again, and the default reply
  // "Suspended" shows.
  lookAtWindow();
  await expect.element(status).toHaveTextContent('Suspended');
});

test('a refused change is not waited for, and the status is read again', async () => {
  await open();
  putBucketVersioning.mockResolvedValue({ success: false, code: 'AccessDenied', error: '' });
  // The one read after the refusal hears this, so "Disabled" in place of "Suspended" proves that
  // the status was read anew.
  getBucketVersioning.mockResolvedValue(tells('Disabled'));
  await click('Enable');
  await expect.element(outcomes).toHaveTextContent('Enabled: Could not update versioning');
  await expect.element(status).toHaveTextContent('Disabled');
  expect(putBucketVersioning).toHaveBeenCalledExactlyOnceWith({ bucketName: 'photos', status: 'Enabled' });
  expect(getBucketVersioning).toHaveBeenCalledTimes(1);
});
