import { randomBytes } from 'node:crypto';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import {
  CreateBucketCommand,
  GetBucketLifecycleConfigurationCommand,
  ListMultipartUploadsCommand,
  PutBucketLifecycleConfigurationCommand,
} from '@aws-sdk/client-s3';
import { expect, it } from 'vitest';
import { approveCosts } from '../support/approveCosts.ts';
import { startAwsForTests } from '../support/awsForTests.ts';
import { dropFiles } from '../support/dropFiles.ts';
import { launchApp } from '../support/launchApp.ts';
import { leaveUpload } from '../support/leaveUpload.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';

const Bucket = 'photos';
const aws = await startAwsForTests();

it('forgotten uploads are thrown away, beside one that is paused and then goes on', async () => {
  const client = aws.client();
  await client.send(new CreateBucketCommand({ Bucket }));
  const logs = {
    ID: 'logs',
    Status: 'Enabled',
    Filter: { Prefix: 'logs/' },
    Expiration: { Days: 30 },
  } as const;
  const LifecycleConfiguration = { Rules: [logs] };
  await client.send(new PutBucketLifecycleConfigurationCommand({ Bucket, LifecycleConfiguration }));
  for (const daysAgo of [1, 45, 400])
    await leaveUpload(client, {
      Bucket,
      Key: `films/${daysAgo}.mov`,
      daysAgo,
      parts: [randomBytes(300_000)],
    });
  const leftKeys = async () => {
    const { Uploads = [] } = await client.send(new ListMultipartUploadsCommand({ Bucket }));
    return Uploads.map(({ Key }) => Key).sort();
  };

  await using app = await launchApp({ env: { ...aws.env, CORVANE_DEMO_SESSION: '1' } });
  const { page } = app;
  const mine = join(temporaryFolder(), 'mine.mov');
  writeFileSync(mine, randomBytes(40 * 2 ** 20));
  await page.getByRole('button', { name: 'Select bucket: photos', exact: true }).click();
  const empty = page.getByText('This bucket is empty');
  await empty.waitFor();
  const resume = Promise.withResolvers<void>();
  aws.fault('UploadPart', { after: 1, delay: resume.promise });
  await dropFiles(empty, [mine]);
  await approveCosts(page);
  await expect.poll(leftKeys).toContain('mine.mov');
  await page.getByRole('button', { name: 'Pause mine.mov' }).click();

  await page.getByRole('button', { name: 'Actions for bucket photos' }).click();
  await page.getByRole('menuitem', { name: 'Multipart Uploads' }).click();
  const dialog = page.getByRole('dialog', { name: 'Multipart Uploads' });
  await dialog.getByText('Active uploads protected').waitFor();
  await dialog.getByRole('button', { name: 'Abort 2', exact: true }).click();
  const question = page.getByRole('dialog', { name: 'Abort multipart uploads?' });
  await question.getByRole('button', { name: 'Abort', exact: true }).click();
  await page.getByText('Aborted 2 uploads older than 7d').waitFor();
  expect(await leftKeys()).toEqual(['films/1.mov', 'mine.mov']);

  await dialog.getByRole('button', { name: 'Apply rule' }).click();
  await page
    .getByRole('dialog', { name: 'Apply lifecycle rule?' })
    .getByRole('button', { name: 'Apply rule' })
    .click();
  await page.getByText('Lifecycle rule installed').waitFor();
  const { Rules } = await client.send(new GetBucketLifecycleConfigurationCommand({ Bucket }));
  expect(Rules).toEqual([
    logs,
    expect.objectContaining({ AbortIncompleteMultipartUpload: { DaysAfterInitiation: 7 } }),
  ]);

  await page.keyboard.press('Escape');
  resume.resolve();
  await page.getByRole('button', { name: 'Retry upload mine.mov' }).click();
  await expect.poll(leftKeys).toEqual(['films/1.mov']);
});
