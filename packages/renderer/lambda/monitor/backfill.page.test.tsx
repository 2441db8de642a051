/*
 * Tests the backfill panel in a browser against a faked API. answerBackfills fakes counting,
 * starting and cancelling, and its tell plays the progress events that the main process would
 * send. The runs are kept in a store outside the components, so they last from one test to the
 * next; tests therefore use different function names, and a panel rendered again under the same
 * name finds its run.
 */
import type { BackfillProgress } from '@corvane/bridge/lambda/backfill.ts';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow, readOnlyProfile, review } from '../../testing/index.ts';
import { BackfillPanel } from './BackfillPanel.tsx';

/**
 * Exact, so that "Stop" does not also match "Stopping…".
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const countButton = button('Count matching objects');

/** Each test has a function of its own, as a backfill outlives its panel. */
function panelFor(name: string) {
  // The store finds a run by bucket and ARN, so the same name leads to the same run.
  const functionArn = `arn:aws:lambda:eu-west-1:123456789012:function:${name}`;
  return inWindow(
    <BackfillPanel
      functionArn={functionArn}
      bucketName="photos"
      defaultPrefix="old/"
      memorySize={512}
      timeoutSeconds={60}
    />,
  );
}

/**
 * An answer to a count; its 1536 bytes are shown as 1.5 KB.
 */
const found = (count: number) => ({
  success: true as const,
  count,
  totalBytes: 1536,
  sample: ['old/1.jpg', 'old/2.jpg'],
  truncated: false,
});

/** The window listens from the first panel on. */
let listener: (progress: BackfillProgress) => void;

/** Answers as the main process does, and lets the test tell how far it is. */
function answerBackfills() {
  const start = vi.fn<typeof api.lambdaBuilderStartBackfill>();
  const cancel = vi.fn<typeof api.lambdaBuilderCancelBackfill>(async () => ({ success: true }));
  // The mock is shared by the tests, so calls recorded earlier are cleared before it approves
  // again.
  review.mockReset().mockResolvedValue(true);
  answerApi({
    lambdaBuilderPreviewBackfill: async () => found(1200),
    lambdaBuilderStartBackfill: start,
    lambdaBuilderCancelBackfill: cancel,
    // followAll registers once for the window, so the listener from the first panel also serves
    // the later tests. That is why it is kept outside this function.
    onLambdaBuilderBackfillProgress: (listen) => {
      listener = listen;
      return () => {};
    },
  });
  const tell = (news: Omit<BackfillProgress, 'backfillId' | 'asked'>) => {
    // The id and the inputs are those of the last start, so tell can be used only after a start; a
    // run begun elsewhere has to go through listener directly.
    const { backfillId, ...asked } = start.mock.lastCall![0];
    listener({ backfillId, asked, ...news });
  };
  // The first progress comes before the start is answered. The mock has recorded the call by then,
  // so tell finds it.
  start.mockImplementation(async () => {
    tell({ phase: 'listing', listed: 0, invoked: 0, failed: 0 });
    return { success: true, started: true };
  });
  return { start, cancel, tell };
}

test('a run is found again by whoever has left it, and can be stopped', async () => {
  const { start, cancel, tell } = answerBackfills();
  const { unmount } = await render(panelFor('left'));
  await countButton.click();
  await expect.element(page.getByText('1,200 object(s), 1.5 KB')).toBeVisible();
  await expectAccessible();
  await button('Process 1,200 object(s)').click();
  await expect.element(page.getByText('Listing objects… 0')).toBeVisible();
  // The usage follows from the count and the panel's props: 1200 calls, 512 MB, and 60 seconds as
  // 60,000 ms.
  expect(review).toHaveBeenCalledWith(
    expect.objectContaining({
      region: 'eu-west-1',
      usage: { lambdaInvocations: 1200, lambdaMemoryMb: 512, lambdaDurationMs: 60_000 },
    }),
  );
  await unmount();
  // Told while no panel is shown: the store has to take it in for the next panel to show it.
  tell({ phase: 'invoking', listed: 1200, invoked: 298, failed: 2 });

  await render(panelFor('left'));
  await expect.element(page.getByText('Sent 298 of 1,200 · 2 failed')).toBeVisible();
  // Failed calls count as progress: (298 + 2) of 1,200 is 25 percent.
  await expect.element(page.getByRole('progressbar')).toHaveAttribute('aria-valuenow', '25');
  await expect.element(page.getByLabelText('Prefix')).toBeDisabled();
  await button('Stop').click();
  await expect.element(page.getByRole('button', { name: 'Stopping…' })).toBeVisible();
  expect(cancel).toHaveBeenCalledWith({ backfillId: start.mock.lastCall![0].backfillId });
  // The button alone does not end the run; the panel is released by this phase.
  tell({ phase: 'cancelled', listed: 1200, invoked: 300, failed: 2, errors: ['old/7.jpg: Too large'] });
  await expect.element(page.getByText('Stopped after 300 invocation(s).')).toBeVisible();
  await expect.element(page.getByText('old/7.jpg: Too large')).toBeVisible();
  await expect.element(page.getByLabelText('Prefix')).toBeEnabled();
});

test('a run that was begun before the window was opened again can be stopped, too', async () => {
  const { cancel } = answerBackfills();
  await render(panelFor('reopened'));
  await expect.element(countButton).toBeVisible();
  const functionName = 'arn:aws:lambda:eu-west-1:123456789012:function:reopened';
  // Bucket and ARN must equal those of the panel, or the store would file the run in another
  // place. The prefix differs from the panel's default "old/", which shows that the field takes
  // over what the run was asked.
  const asked = { functionName, bucketName: 'photos', region: 'eu-west-1', prefix: 'older/' };
  listener({ backfillId: 'earlier-1', asked, phase: 'invoking', listed: 9, invoked: 3, failed: 0 });
  await expect.element(page.getByLabelText('Prefix')).toHaveValue('older/');
  await button('Stop').click();
  await expect.poll(() => cancel.mock.lastCall).toEqual([{ backfillId: 'earlier-1' }]);
});

test('a count that comes after its inputs have changed approves nothing', async () => {
  const { start } = answerBackfills();
  // Holds the first count back until the test resolves it, while the second is answered at once
  // with 3.
  const late = Promise.withResolvers<ReturnType<typeof found>>();
  const count = vi
    .fn<typeof api.lambdaBuilderPreviewBackfill>()
    .mockReturnValueOnce(late.promise)
    .mockResolvedValue(found(3));
  // Replaces just the count; start is still the mock from answerBackfills, as the last expectation
  // reads it.
  answerApi({ lambdaBuilderPreviewBackfill: count });
  await render(panelFor('late'));
  await countButton.click();
  await page.getByLabelText('Prefix').fill('');
  await countButton.click();
  await expect.element(button('Process 3 object(s)')).toBeVisible();
  // The outdated answer arrives last, and must not put 10 in place of the 3 that belongs to the
  // present inputs.
  late.resolve(found(10));
  await late.promise;
  await expect.element(button('Process 10 object(s)')).not.toBeInTheDocument();
  // Changing any input takes the approval away, here the limit, so the objects have to be counted
  // again.
  await page.getByLabelText('Max objects').fill('250000');
  await expect.element(button('Process 3 object(s)')).not.toBeInTheDocument();
  await countButton.click();
  await button('Process 3 object(s)').click();
  // The emptied prefix is sent as undefined, and 250,000 is lowered to 100,000.
  await expect.poll(() => start.mock.lastCall).toMatchObject([{ prefix: undefined, maxObjects: 100_000 }]);
});

test('a refused start says why, and lets the user change what was asked', async () => {
  const { start } = answerBackfills();
  // Takes the place of the implementation that tells of a listing, so no run gets into the store
  // and the inputs are free again.
  start.mockResolvedValue({ success: false, error: 'Backfill already running', code: 'Unknown' });
  await render(panelFor('refused'));
  await countButton.click();
  await button('Process 1,200 object(s)').click();
  await expect.element(page.getByText('Backfill already running')).toBeVisible();
  await expect.element(page.getByLabelText('Prefix')).toBeEnabled();
  await expect.element(button('Process 1,200 object(s)')).toBeEnabled();
});

test('on a read-only profile objects can be counted, and it says why none are sent', async () => {
  answerBackfills();
  // Laid over the answers above, so counting still works while sending is disabled.
  answerApi(readOnlyProfile);
  await render(panelFor('guarded'));
  await expect.element(page.getByText(/^Read-only profile/)).toBeVisible();
  await countButton.click();
  await expect.element(button('Process 1,200 object(s)')).toBeDisabled();
});
