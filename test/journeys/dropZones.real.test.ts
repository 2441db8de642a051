/*
 * Sets up a drop zone in the program, uploads to it from a separate browser and with curl, and
 * then takes everything down again. The whole course runs once against AWS and once against a
 * compatible server, each played by a local one. The bucket has a CORS rule, a policy and a file
 * from the start, and the end of the test checks that these are as they were and that only the
 * uploads were added.
 */
import { execFile } from 'node:child_process';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { promisify } from 'node:util';
import {
  CreateBucketCommand,
  GetBucketCorsCommand,
  GetBucketPolicyCommand,
  GetObjectCommand,
  ListObjectsV2Command,
  PutBucketCorsCommand,
  PutBucketPolicyCommand,
  PutObjectCommand,
  PutPublicAccessBlockCommand,
} from '@aws-sdk/client-s3';
import { findBrowser } from '@corvane/shell/browser/findBrowser.ts';
import { chromium, type Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { type LocalAws, startLocalAws } from '../aws/index.ts';
import { launchApp } from '../support/launchApp.ts';
import { openBucket, signInToServer } from '../support/signInToServer.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';

const Bucket = 'inbox';
const corsRule = { ID: 'site', AllowedMethods: ['GET'], AllowedOrigins: ['https://example.com'] };
/**
 * This statement names a single account, so it does not count as public and stays valid beside the
 * public access block.
 */
const partner = {
  Sid: 'Partner',
  Effect: 'Allow',
  Principal: { AWS: 'arn:aws:iam::222222222222:root' },
  Action: 's3:ListBucket',
  Resource: `arn:aws:s3:::${Bucket}`,
};

/** A bucket with rules and a file of its user's, closed as AWS makes them. */
async function furnish(aws: LocalAws): Promise<void> {
  const client = aws.client();
  await client.send(new CreateBucketCommand({ Bucket }));
  await client.send(new PutObjectCommand({ Bucket, Key: 'incoming/contract.pdf', Body: 'signed' }));
  await client.send(new PutBucketCorsCommand({ Bucket, CORSConfiguration: { CORSRules: [corsRule] } }));
  const Policy = JSON.stringify({ Version: '2012-10-17', Statement: [partner] });
  await client.send(new PutBucketPolicyCommand({ Bucket, Policy }));
  // With these settings S3 refuses a policy that opens the bucket to the public, so hosting a page
  // for strangers has to deal with them first.
  const PublicAccessBlockConfiguration = { BlockPublicPolicy: true, RestrictPublicBuckets: true };
  await client.send(new PutPublicAccessBlockCommand({ Bucket, PublicAccessBlockConfiguration }));
}

/** Uploads files as somebody without an account does, in a browser of their own. */
async function upload(address: string, files: string[]): Promise<void> {
  // Chromium does not start as root with its sandbox on. `getuid` does not exist on Windows, hence
  // the optional call.
  await using browser = await chromium.launch({
    executablePath: findBrowser(),
    args: process.getuid?.() === 0 ? ['--no-sandbox'] : [],
  });
  const page = await browser.newPage();
  await page.goto(address);
  await page.getByLabel('Choose files').setInputFiles(files);
  await page.getByText('All files have arrived.').waitFor();
}

it.each([
  ['AWS', false],
  ['a compatible server', true],
])('strangers upload into a bucket of %s through a hosted page', async (_name, isCompatible) => {
  await using aws = await startLocalAws();
  await using server = await startLocalAws();
  // Both servers run in either case. With the compatible one, the program still gets the
  // environment of `aws`, so a request that went astray would be recorded there.
  const storage = isCompatible ? server : aws;
  await furnish(storage);
  await using app = await launchApp({
    env: { ...aws.env, ...(!isCompatible && { CORVANE_DEMO_SESSION: '1' }) },
  });
  const { page } = app;
  if (isCompatible) {
    await signInToServer(page, server);
    await openBucket(page, Bucket);
  } else await page.getByRole('button', { name: `Select bucket: ${Bucket}` }).click();
  // Names match exactly because some contain others, such as `Revoke` and `Revoke access`.
  // `within` tells a button of the dialog from one of the same name in the question above it, as
  // with `Disable CORS`.
  const press = (name: string, within: Pick<Page, 'getByRole'> = page) =>
    within.getByRole('button', { name, exact: true }).click();
  const dialog = page.getByRole('dialog', { name: /^Upload Requests/ });
  const question = page.getByRole('alertdialog');

  await press('More bucket actions');
  await page.getByRole('menuitem', { name: 'Drop Zones' }).click();
  await press('Configure', dialog);
  await press('Configure CORS', question);
  await press('Create your first', dialog);
  await dialog.getByLabel('Name', { exact: true }).fill('Invoices');
  await press('Create Drop Zone', dialog);
  await press('Host upload page for Invoices', dialog);
  await press('Apply & host', question);
  const link = dialog.getByRole('button', { name: /^http:/ });
  const address = await link.innerText();
  expect(address.startsWith(storage.endpoint)).toBe(true);

  const folder = temporaryFolder();
  const files = ['a.txt', 'b ü.txt', 'c.bin'].map((name) => join(folder, name));
  // Each file is twice as long as the 100,000 bytes after which one request is cut, so that upload
  // breaks off well before its end and has to be made again.
  for (const file of files) writeFileSync(file, 'x'.repeat(200_000));
  // One of them loses its connection on the way.
  storage.fault('PostObject', { times: 1, cutRequestAfter: 100_000 });
  await upload(address, files);

  await press('Inspect uploads for Invoices', dialog);
  const names = dialog.getByRole('row').filter({ hasText: /KB/ });
  // Three rows and not four: the upload that was cut must not appear as a file of its own.
  await expect.poll(() => names.count()).toBe(3);
  expect((await names.allInnerTexts()).join()).not.toContain('contract');

  await press('curl', dialog);
  const command = await dialog.getByLabel('Upload curl command').inputValue();
  // Only the two placeholders are filled in, as a user would do it. The space in the new name
  // shows whether the command's quoting holds.
  await promisify(execFile)('bash', [
    '-c',
    command.replace('<your-filename>', 'by curl.txt').replace('/path/to/your/file', files[0]!),
  ]);
  // The curl upload went past the program, so the list has to be asked for again.
  await press('Refresh uploads', dialog);
  await expect.poll(() => names.count()).toBe(4);

  await dialog.getByRole('switch', { name: 'Pause drop zone' }).click();
  await link.waitFor({ state: 'detached' });
  // While the zone is paused, its page must be out of reach at the address that worked before.
  expect((await fetch(address)).ok).toBe(false);
  await press('Revoke', dialog);
  await press('Revoke access', question);
  await press('Disable CORS', dialog);
  await press('Disable CORS', question);
  await press('Delete drop zone Invoices', dialog);
  await press('Delete drop zone', question);
  await dialog.getByText('No drop zones yet for this bucket.').waitFor();

  const client = storage.client();
  const { CORSRules } = await client.send(new GetBucketCorsCommand({ Bucket }));
  // The array must match in length too, so the rule for the drop zone is gone and the user's own
  // is still there.
  expect(CORSRules).toMatchObject([corsRule]);
  const { Policy } = await client.send(new GetBucketPolicyCommand({ Bucket }));
  expect(JSON.parse(Policy!).Statement).toEqual([partner]);
  const { Contents = [] } = await client.send(new ListObjectsV2Command({ Bucket }));
  // The contract, three files from the browser and one from curl; nothing else may be left in the
  // bucket.
  expect(Contents).toHaveLength(5);
  for (const { Key, Size } of Contents) {
    if (Key === 'incoming/contract.pdf') continue;
    // Twelve word characters and a hyphen stand before the name, so uploads of the same name can
    // lie side by side. The full size also proves that the interrupted file arrived whole.
    expect([Key, Size]).toEqual([expect.stringMatching(/^incoming\/\w{12}-/), 200_000]);
  }
  const { Body } = await client.send(new GetObjectCommand({ Bucket, Key: 'incoming/contract.pdf' }));
  expect(await Body!.transformToString()).toBe('signed');
  if (isCompatible) expect(aws.requests()).toEqual([]);
});
