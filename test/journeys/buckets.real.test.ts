/*
 * Follows the list of buckets from the start of the app through a refresh that succeeds and one
 * that fails. Buckets are made behind the app's back, so a new one can appear just by asking S3
 * again.
 */
import { CreateBucketCommand } from '@aws-sdk/client-s3';
import { expect, it } from 'vitest';
import { startLocalAws } from '../aws/index.ts';
import { launchApp } from '../support/launchApp.ts';

it('lists the buckets of the connection, refreshes them on a click, and keeps them when that fails', async () => {
  await using aws = await startLocalAws();
  const client = aws.client();
  await client.send(new CreateBucketCommand({ Bucket: 'photos' }));
  await using app = await launchApp({ env: { ...aws.env, CORVANE_DEMO_SESSION: '1' } });
  const buckets = app.page.getByRole('button', { name: /^Select bucket/ });
  await expect.poll(() => buckets.allTextContents()).toEqual(['photos']);

  await client.send(new CreateBucketCommand({ Bucket: 'documents' }));
  const refresh = app.page.getByRole('button', { name: 'Refresh Bucket List' });
  await refresh.click();
  // S3 lists buckets by name, so the newer one comes first.
  await expect.poll(() => buckets.allTextContents()).toEqual(['documents', 'photos']);

  aws.fault('ListBuckets', { status: 403, code: 'AccessDenied', message: 'You may not list buckets.' });
  await refresh.click();
  await app.page.getByRole('alert').getByText('You may not list buckets.').waitFor();
  // Checked after the alert has appeared, when the failed refresh is over and could have emptied
  // the list.
  expect(await buckets.count()).toBe(2);
});
