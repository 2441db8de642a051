/*
 * Deploys a folder twice through the app's screens into a private bucket behind a CloudFront
 * distribution, against a local AWS. The first deployment runs to its end. During the second, the
 * process is killed once an invalidation request is on record, and a fresh process on the same
 * data folder deploys again. Meanwhile an edge cache keeps being visited. At the end the site is
 * read through that cache, and the keys, the policy and the public access block straight from S3.
 */
import { once } from 'node:events';
import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { CloudFront } from '@aws-sdk/client-cloudfront';
import {
  GetBucketPolicyCommand,
  GetPublicAccessBlockCommand,
  ListObjectsV2Command,
  PutObjectCommand,
} from '@aws-sdk/client-s3';
import type { Page } from 'playwright-core';
import { expect, it, vi } from 'vitest';
import { startLocalAws } from '../aws/index.ts';
import { approveCosts } from '../support/approveCosts.ts';
import { EdgeCache, visitAgainAndAgain } from '../support/edgeCache.ts';
import { launchApp } from '../support/launchApp.ts';
import { allBlocked, createPrivateBucket } from '../support/privateBucket.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';

const Bucket = 'site';

it('a folder gets on the web from a private bucket, and its next version too, though the program is killed', async () => {
  await using aws = await startLocalAws();
  const s3 = aws.client();
  const partner = await createPrivateBucket(s3, { Bucket });
  // This object is there before the app starts and belongs to neither version of the folder, so
  // the key list at the end shows whether deployments spare what they did not upload.
  await s3.send(new PutObjectCommand({ Bucket, Key: 'others.txt', Body: 'mine' }));
  const { endpoint, credentials } = aws;
  const cloudFront = new CloudFront({ endpoint, region: 'us-east-1', credentials });

  const home = temporaryFolder();
  const folder = join(home, 'dist');
  const build = (files: Record<string, string>) => {
    // Emptying the folder first makes the second version lack 1.css. Were the old file left here,
    // it would still be part of the site and could not be expected to disappear.
    rmSync(folder, { recursive: true, force: true });
    mkdirSync(folder);
    for (const [name, content] of Object.entries(files)) writeFileSync(join(folder, name), content);
  };
  // Both launches share the data folder, which is how the second process can deploy Production
  // without setting it up again.
  const launch = () =>
    launchApp({
      userDataDir: join(home, 'data'),
      env: { ...aws.env, CORVANE_DEMO_SESSION: '1' },
      dialogs: [{ choose: [folder] }],
    });
  const press = (page: Pick<Page, 'getByRole'>, name: string) =>
    page.getByRole('button', { name, exact: true }).click();
  const goTo = async (page: Page, command: string) => {
    await page.getByRole('button', { name: 'Open command palette' }).click();
    await page.getByRole('combobox', { name: 'Search commands' }).fill(command);
    await page.keyboard.press('Enter');
  };
  const deploy = async (page: Page) => {
    await press(page, 'Preview changes');
    await press(page, 'Deploy');
    await approveCosts(page);
  };

  build({ 'index.html': '<link href="/1.css">one', '1.css': 'one' });
  const first = await launch();
  const dialog = first.page.getByRole('dialog');
  await first.page.getByRole('button', { name: `Select bucket: ${Bucket}` }).click();
  await goTo(first.page, 'Create distribution');
  await dialog.getByLabel('Comment').fill('Shop');
  await press(dialog, 'Create');
  await approveCosts(first.page);
  await first.page.getByRole('row').filter({ hasText: 'Shop' }).waitFor();
  await goTo(first.page, 'Deploy a site');
  await press(first.page, 'New environment');
  await dialog.getByLabel('Name').fill('Production');
  await dialog.getByRole('combobox', { name: 'Distribution' }).click();
  await first.page.getByRole('option', { name: /^Shop/ }).click();
  await press(dialog, 'Choose…');
  await press(dialog, 'Save');
  await deploy(first.page);
  await first.page.getByText('Production is deployed').waitFor();
  const { DistributionList } = await cloudFront.listDistributions();
  const edge = new EdgeCache({
    cloudFront,
    s3,
    bucket: Bucket,
    distributionId: DistributionList!.Items![0]!.Id!,
  });
  expect(await edge.get('/')).toContain('one');

  build({ 'index.html': '<link href="/2.css">two', '2.css': 'two' });
  const endVisits = visitAgainAndAgain(edge);
  const tellNobody = aws.fault(
    { path: /invalidation$/, method: 'POST' },
    { cutRequestAfter: 0, freeze: true },
  );
  const isTold = () => aws.requests({ path: /invalidation$/, method: 'POST' }).length > 0;
  await deploy(first.page);
  await vi.waitUntil(isTold, { timeout: 60_000 });
  // The listener is set before the kill, since an exit event that fires earlier would be missed
  // and the wait would not end. Waiting for it keeps two processes off the same data folder.
  const ended = once(first.main, 'exit');
  first.main.kill('SIGKILL');
  await ended;
  tellNobody();

  await using second = await launch();
  await goTo(second.page, 'Deploy a site');
  await deploy(second.page);
  await second.page.getByText('Production is deployed').waitFor();
  await endVisits();
  expect([await edge.get('/'), await edge.get('/2.css'), await edge.get('/1.css')]).toEqual([
    '<link href="/2.css">two',
    'two',
    undefined,
  ]);
  const { Contents = [] } = await s3.send(new ListObjectsV2Command({ Bucket }));
  // S3 lists keys in the order of their bytes, so '2.css' comes before the names that begin with
  // letters. 1.css has to be gone with the first version.
  expect(Contents.map(({ Key }) => Key)).toEqual(['2.css', 'index.html', 'others.txt']);
  const found = await s3.send(new GetBucketPolicyCommand({ Bucket }));
  // An array matched this way must have the same length: the partner's statement stays first, and
  // exactly one Allow statement has joined it.
  expect(JSON.parse(found.Policy!).Statement).toMatchObject([partner, { Effect: 'Allow' }]);
  expect(await s3.send(new GetPublicAccessBlockCommand({ Bucket }))).toMatchObject({
    PublicAccessBlockConfiguration: allBlocked,
  });
});
