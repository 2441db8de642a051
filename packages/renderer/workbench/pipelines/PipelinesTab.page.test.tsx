import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { answerApi, expectAccessible, inWindow } from '../../testing/index.ts';
import { PipelinesTab } from './PipelinesTab.tsx';

const button = (name: string) => page.getByRole('button', { name, exact: true });

test('makes the chosen template ready for the selected bucket, to be copied', async () => {
  const writeClipboardText = vi.fn(async () => {});
  answerApi({ writeClipboardText, getBucketRegion: async () => ({ success: true, region: 'cn-north-1' }) });
  const { rerender } = await render(inWindow(<PipelinesTab selectedBucket={undefined} />));
  await expect.element(page.getByText('Select a bucket first')).toBeVisible();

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
  await expect
    .poll(() => writeClipboardText.mock.calls)
    .toEqual([
      [expect.stringContaining('OUTPUT_PREFIX = "quarantine/"')],
      [expect.stringContaining('SourceArn: arn:aws-cn:s3:::photos\n')],
    ]);
});
