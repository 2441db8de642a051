/*
 * Makes an S3 Batch Operations job through the app for a bucket in eu-west-1, then starts it and
 * cancels it. BatchJobs answers in place of the service and keeps the jobs, which lets the test
 * compare what the window says with what was really made. Two mishaps are put in the way: a
 * manifest that has changed since it was looked at, and replies that get lost.
 */
import { CreateBucketCommand, PutObjectCommand } from '@aws-sdk/client-s3';
import { expect, it } from 'vitest';
import { approveCosts } from '../support/approveCosts.ts';
import { startAwsForTests } from '../support/awsForTests.ts';
import { BatchJobs } from '../support/batchJobs.ts';
import { launchApp } from '../support/launchApp.ts';

const batch = new BatchJobs();
const aws = await startAwsForTests({ answers: batch.answers });

it('reviews a job over objects in another Region, makes it once, and starts and ends it there', async () => {
  const [Bucket, Key] = ['films', 'manifest.csv'];
  const home = { LocationConstraint: 'eu-west-1' } as const;
  await aws.client().send(new CreateBucketCommand({ Bucket, CreateBucketConfiguration: home }));
  const put = (Body: string) => aws.client().send(new PutObjectCommand({ Bucket, Key, Body }));
  // The ETag of the first manifest is kept, and the next write makes it stale.
  const { ETag: seen = '' } = await put('films,a.mov\n');
  // Keys in a manifest are URL-encoded, so summer%20party.mov has to appear in the review as
  // "summer party.mov".
  await put('films,a.mov\nfilms,b.mov\nfilms,summer%20party.mov\n');

  await using app = await launchApp({ env: { ...aws.env, CORVANE_DEMO_SESSION: '1' } });
  const { page } = app;
  const press = (name: string | RegExp) => page.getByRole('button', { name }).click();
  await press('Select bucket: films');
  await press('Home');
  await press(/^Batch operations/);
  await press('New job');
  await page.getByLabel('Batch role ARN').fill('arn:aws:iam::123456789012:role/batch');
  await page.getByLabel('Batch manifest ETag').fill(seen);
  await press('Review exact job');
  // The list is not the one that was looked at.
  await press(/^Use current ETag/);
  await press('Review exact job');
  const review = page.getByRole('region', { name: 'Batch job review' });
  await review.getByText('summer party.mov').waitFor();
  // The count, the price and the Region must stand in this order, because the pattern reads the
  // text from left to right.
  expect(await review.textContent()).toMatch(/3 objects in the manifest.*Estimated cost \$0\.25.*eu-west-1/);

  await review.getByRole('checkbox', { name: 'Confirm exact Batch Operations job' }).click();
  // As often as the client tries by itself.
  aws.fault({ service: 's3-control', method: 'POST' }, { cutReplyAfter: 0, times: 3 });
  // With its replies cut off, this first attempt ends in an alert, although a job may have been
  // made.
  await press('Create suspended job');
  await approveCosts(page);
  await review.getByRole('alert').waitFor();
  await press('Create suspended job');
  await approveCosts(page);
  await page.getByText('Batch job created').waitFor();
  // For an array, toMatchObject also compares the length, so a second job from the repeated press
  // would fail here.
  expect(batch.jobs).toMatchObject([{ region: 'eu-west-1', status: 'Suspended' }]);

  await press(/^Confirm job/);
  await press('Begin job');
  await page.getByText('Active', { exact: true }).waitFor();
  await press(/^Cancel job/);
  await press('End job');
  await page.getByText('Cancelled', { exact: true }).first().waitFor();
  expect(batch.jobs).toMatchObject([{ status: 'Cancelled', reason: 'Cancelled from Corvane' }]);
});
