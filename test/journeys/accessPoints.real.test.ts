/*
 * Creates an access point in the app's window, gives it a policy and deletes it again. The window
 * is checked after each step, and at the end the requests that reached the local server must be
 * exactly those three changes, each sent to the bucket's own Region.
 */
import { CreateBucketCommand } from '@aws-sdk/client-s3';
import { expect, it } from 'vitest';
import { startLocalAws } from '../aws/index.ts';
import { launchApp } from '../support/launchApp.ts';

const Bucket = 'films';
/**
 * The window has to show this very ARN, and the policy below is written for the objects behind it.
 */
const arn = 'arn:aws:s3:eu-west-1:123456789012:accesspoint/guests';

it('gives a bucket in another Region an access point with a policy, and deletes it', async () => {
  await using aws = await startLocalAws();
  const CreateBucketConfiguration = { LocationConstraint: 'eu-west-1' } as const;
  await aws.client().send(new CreateBucketCommand({ Bucket, CreateBucketConfiguration }));
  await using app = await launchApp({ env: { ...aws.env, CORVANE_DEMO_SESSION: '1' } });
  const { page } = app;
  // Playwright refuses to click where a name fits several buttons, so the last one in the page is
  // taken.
  const press = (name: string) => page.getByRole('button', { name, exact: true }).last().click();

  await page.getByRole('button', { name: `Select bucket: ${Bucket}` }).click();
  await press('More bucket actions');
  await page.getByRole('menuitem', { name: 'Advanced features' }).click();
  await page.getByRole('tab', { name: 'Access Pts' }).click();
  await page.getByText('No access points for this bucket.').waitFor();
  await press('Create');
  await page.getByLabel('Name *').fill('guests');
  await press('Create');
  await page.getByText("Access point 'guests' created").waitFor();

  await press('Policy of guests');
  await page.getByText(arn).waitFor();
  const Statement = { Effect: 'Allow', Principal: { AWS: '*' }, Action: 's3:*', Resource: `${arn}/object/*` };
  await page.getByLabel('Policy JSON').fill(JSON.stringify({ Version: '2012-10-17', Statement }));
  await press('Save Policy');
  await page.getByText('Policy updated').waitFor();

  await press('Delete access point guests');
  await page.getByRole('alertdialog').getByRole('button', { name: 'Delete access point' }).click();
  await page.getByText('No access points for this bucket.').waitFor();
  // Reading requests are left out, as their number and order do not matter here. The empty list
  // was awaited first, so the deletion is already among the changes.
  const changes = aws.requests({ service: 's3-control', method: /PUT|POST|DELETE/ });
  expect(changes.map(({ method, region, path }) => `${method} ${region} ${path}`)).toEqual([
    'PUT eu-west-1 /v20180820/accesspoint/guests',
    'PUT eu-west-1 /v20180820/accesspoint/guests/policy',
    'DELETE eu-west-1 /v20180820/accesspoint/guests',
  ]);
});
