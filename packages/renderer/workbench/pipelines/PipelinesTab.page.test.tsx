/*
 * Runs the whole tab in a browser page, with answers from answerApi in place of the real calls.
 * One test follows a template from choosing a bucket to the copied text; the other follows an
 * event from the graph to the three ways a test call can end. Both share a bucket in a China
 * Region, so that the partition of the ARNs is tested along the way.
 */
import type { PipelineGraph } from '@corvane/bridge/lambda/pipelines.ts';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow, review } from '../../testing/index.ts';
import { PipelinesTab } from './PipelinesTab.tsx';

const button = (name: string) => page.getByRole('button', { name, exact: true });

/**
 * It ends in an alias, and its node below is labelled just "live". The call expected later names
 * "resize:live", which shows that the name is taken from the ARN.
 */
const functionArn = 'arn:aws-cn:lambda:cn-north-1:123456789012:function:resize:live';
const from = 'bucket:photos';
/**
 * The filter has a capital letter and a plus sign for a space, so the text "prefix my photos/"
 * appears only if the graph lowers the one and decodes the other.
 */
const graph: PipelineGraph = {
  nodes: [
    { id: from, kind: 'bucket', label: 'photos' },
    { id: functionArn, kind: 'lambda', label: 'live' },
    { id: 'eventbridge:default', kind: 'eventbridge', label: 'default' },
  ],
  edges: [
    { from, to: functionArn, events: ['s3:ObjectCreated:*'], filters: ['Prefix=my+photos/'] },
    { from, to: 'eventbridge:default', events: ['via EventBridge'], filters: [] },
  ],
};
const inChina = {
  getBucketRegion: async () => ({ success: true as const, region: 'cn-north-1' }),
  zavuPipelinesGet: async () => ({ success: true as const, graph, raw: {} }),
};

test('makes the chosen template ready for the selected bucket, to be copied', async () => {
  const writeClipboardText = vi.fn(async () => {});
  answerApi({ ...inChina, writeClipboardText });
  const { rerender } = await render(inWindow(<PipelinesTab selectedBucket={undefined} />));
  await expect.element(page.getByText('Select a bucket first')).toBeVisible();

  // The same tab is given a bucket, so this also covers the change from the empty state to the
  // panels.
  await rerender(inWindow(<PipelinesTab selectedBucket="photos" />));
  await expect
    .element(page.getByText('s3:ObjectCreated:* · prefix=uploads/ · suffix=.jpg', { exact: true }))
    .toBeVisible();
  await page.getByRole('radio', { name: 'Virus-scan quarantine' }).click();
  await expect.element(page.getByText('s3:GetObject, s3:PutObject, s3:DeleteObject')).toBeVisible();
  await expect.element(page.getByText('function/handler.py')).toBeVisible();
  await expectAccessible();
  await button('Copy handler').click();
  await button('Copy SAM').click();
  // Copying is asynchronous, hence the poll. The calls must come in the order of the clicks. The
  // line break after "photos" makes sure that the ARN ends with the bucket and has no key pattern
  // behind it.
  await expect
    .poll(() => writeClipboardText.mock.calls)
    .toEqual([
      [expect.stringContaining('OUTPUT_PREFIX = "quarantine/"')],
      [expect.stringContaining('SourceArn: arn:aws-cn:s3:::photos\n')],
    ]);
});

test("shows where a bucket's events go, and how a function answers one", async () => {
  // The mock is shared, so answers and calls left by another test are cleared before it is told to
  // resolve to true.
  review.mockReset().mockResolvedValue(true);
  const answer = { statusCode: 200, event: {} };
  // The answers are used up in order, one for each send: the function succeeds, then it fails with
  // an error of its own, and from the third on the call itself is refused.
  const zavuPipelinesTestFire = vi
    .fn<typeof api.zavuPipelinesTestFire>()
    .mockResolvedValueOnce({ ...answer, success: true, payload: '"made"', logs: 'START' })
    .mockResolvedValueOnce({ ...answer, success: false, functionError: 'Unhandled', payload: '{}', logs: '' })
    .mockResolvedValue({ success: false, error: 'Function not found', code: 'ResourceNotFoundException' });
  answerApi({ ...inChina, zavuPipelinesTestFire });
  await render(inWindow(<PipelinesTab selectedBucket="photos" />));
  await expect.element(page.getByText('s3:ObjectCreated:* · prefix my photos/')).toBeVisible();
  await expect.element(page.getByText('Default event bus')).toBeVisible();

  await button('Try it out').click();
  await page.getByLabelText('Object key').fill('my photos/1.jpg');
  const send = () => button('Send event').click();
  await send();
  await expect.element(page.getByText('The function has run')).toBeVisible();
  await expect.element(page.getByText('"made"')).toBeVisible();
  // The key is passed on as it was typed, with its space and not in the encoded form that S3
  // writes into events.
  expect(zavuPipelinesTestFire).toHaveBeenLastCalledWith({
    region: 'cn-north-1',
    bucket: 'photos',
    key: 'my photos/1.jpg',
    functionName: 'resize:live',
    confirm: true,
  });
  await expectAccessible();
  await send();
  await expect.element(page.getByText('Lambda calls this error Unhandled.')).toBeVisible();
  await send();
  await expect.element(page.getByText('The function was not called')).toBeVisible();
});
