import { GetBucketPolicyCommand, GetPublicAccessBlockCommand } from '@aws-sdk/client-s3';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { startLocalAws } from '../aws/index.ts';
import { approveCosts } from '../support/approveCosts.ts';
import { launchApp } from '../support/launchApp.ts';
import { allBlocked, createPrivateBucket } from '../support/privateBucket.ts';

const Bucket = 'site';

it('a private bucket gets behind two distributions, stays private, and keeps its policy', async () => {
  await using aws = await startLocalAws();
  const client = aws.client({ region: 'eu-west-1' });
  const CreateBucketConfiguration = { LocationConstraint: 'eu-west-1' } as const;
  const partner = await createPrivateBucket(client, { Bucket, CreateBucketConfiguration });
  await using app = await launchApp({ env: { ...aws.env, CORVANE_DEMO_SESSION: '1' } });
  const { page } = app;
  const press = (name: string | RegExp, within: Pick<Page, 'getByRole'> = page) =>
    within.getByRole('button', { name, exact: true }).click();
  const dialog = page.getByRole('dialog');
  const rows = page.getByRole('row').filter({ hasText: 'cloudfront.net' });

  await page.getByRole('button', { name: `Select bucket: ${Bucket}` }).click();
  await page.keyboard.press('Control+k');
  await page.getByRole('combobox', { name: 'Search commands' }).fill('Create distribution');
  await page.keyboard.press('Enter');
  for (const comment of ['First', 'Second']) {
    if (comment === 'Second') await press('Create Distribution');
    await dialog.getByLabel('Comment').fill(comment);
    await press('Create', dialog);
    await approveCosts(page);
    await rows.filter({ hasText: comment }).waitFor();
  }

  const found = await client.send(new GetBucketPolicyCommand({ Bucket }));
  const ids = await Promise.all(
    ['First', 'Second'].map((text) => rows.filter({ hasText: text }).getByRole('cell').first().innerText()),
  );
  const readerOf = (id: string) => ({
    Principal: { Service: 'cloudfront.amazonaws.com' },
    Resource: `arn:aws:s3:::${Bucket}/*`,
    Condition: { StringEquals: { 'AWS:SourceArn': `arn:aws:cloudfront::123456789012:distribution/${id}` } },
  });
  expect(JSON.parse(found.Policy!).Statement).toMatchObject([partner, ...ids.map(readerOf)]);
  expect(await client.send(new GetPublicAccessBlockCommand({ Bucket }))).toMatchObject({
    PublicAccessBlockConfiguration: allBlocked,
  });

  const first = rows.filter({ hasText: 'First' });
  const choose = async (item: string) => {
    await press(/^Manage/, first);
    await page.getByRole('menuitem', { name: item }).click();
  };
  await choose('Disable');
  await first.getByText('Disabled').waitFor();
  await choose('Delete');
  await press('Delete distribution', dialog);
  // None are seen before the dialog has closed.
  await expect.poll(() => rows.count()).toBe(1);
});
