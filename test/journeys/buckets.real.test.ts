import { CreateBucketCommand } from '@aws-sdk/client-s3';
import { expect, it } from 'vitest';
import { startLocalAws } from '../aws/index.ts';
import { launchApp } from '../support/launchApp.ts';

it('lists the buckets of the connection and refreshes them on a click', async () => {
  await using aws = await startLocalAws();
  const client = aws.client();
  await client.send(new CreateBucketCommand({ Bucket: 'photos' }));
  await using app = await launchApp({ env: { ...aws.env, CORVANE_DEMO_SESSION: '1' } });
  const buckets = app.page.getByRole('listbox', { name: 'Buckets' }).getByRole('option');
  await expect.poll(() => buckets.allTextContents()).toEqual(['photos']);

  await client.send(new CreateBucketCommand({ Bucket: 'documents' }));
  await app.page.getByRole('button', { name: 'Refresh' }).click();
  await expect.poll(() => buckets.allTextContents()).toEqual(['documents', 'photos']);
  expect(aws.requests('ListBuckets')).toHaveLength(3);

  aws.fault('ListBuckets', { status: 403, code: 'AccessDenied', message: 'You may not list buckets.' });
  await app.page.getByRole('button', { name: 'Refresh' }).click();
  await app.page.getByText('You may not list buckets.').waitFor();
  await expect.poll(() => buckets.count()).toBe(2);
});
