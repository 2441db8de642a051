/*
 * Plays a user who makes an account read-only in the window, starts the app again, allows changes
 * for a quarter of an hour and then undoes what was done in that time. The same delete and rename
 * are tried in each state through the window's api, and the bucket is listed directly from AWS to
 * see what really happened. Both launches share one user data folder, which is how the lock can
 * outlast the first.
 */
import {
  CreateBucketCommand,
  GetObjectCommand,
  ListObjectsV2Command,
  PutBucketVersioningCommand,
  PutObjectCommand,
} from '@aws-sdk/client-s3';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { startLocalAws } from '../aws/index.ts';
import { launchApp } from '../support/launchApp.ts';
import { temporaryFolder } from '../support/temporaryFolder.ts';

const Bucket = 'photos';

const lock = (page: Page) => page.getByRole('switch', { name: 'demo is read-only' });
const showGuardrails = async (page: Page) => {
  await page.getByRole('button', { name: 'Operate' }).first().click();
  await page.getByRole('tab', { name: 'Guardrails' }).click();
};
/** As the tools of the window do it. */
const change = (page: Page) =>
  page.evaluate(async () => {
    // Playwright runs this function inside the page, where the constants of this module do not
    // exist, so the bucket name is written out again.
    const bucketName = 'photos';
    const deleted = await api.deleteObjects({ bucketName, keys: ['a.txt'] });
    const renamed = await api.renameObject({ bucketName, sourceKey: 'b.txt', destinationKey: 'c.txt' });
    // A refusal is an answer and does not throw, so both calls are made: [false, false] means that
    // each was refused by itself.
    return [deleted.success, renamed.success];
  });

it('users lock an account, and have back what they deleted and renamed in a weak minute', async () => {
  await using aws = await startLocalAws();
  const s3 = aws.client();
  await s3.send(new CreateBucketCommand({ Bucket }));
  const VersioningConfiguration = { Status: 'Enabled' as const };
  // In a versioned bucket a delete only adds a marker and the old content stays, which leaves
  // something to bring back.
  await s3.send(new PutBucketVersioningCommand({ Bucket, VersioningConfiguration }));
  for (const Key of ['a.txt', 'b.txt']) await s3.send(new PutObjectCommand({ Bucket, Key, Body: Key }));
  const keys = async () =>
    (await s3.send(new ListObjectsV2Command({ Bucket }))).Contents?.map(({ Key }) => Key) ?? [];
  const start = { env: { ...aws.env, CORVANE_DEMO_SESSION: '1' }, userDataDir: temporaryFolder() };

  await using first = await launchApp(start);
  await showGuardrails(first.page);
  await lock(first.page).click();
  await first.page.getByRole('button', { name: 'Allow changes for…' }).waitFor();
  expect(await change(first.page)).toEqual([false, false]);
  // The first app has to be gone before the second one opens the same user data folder.
  await first.close();

  await using second = await launchApp(start);
  const { page } = second;
  await showGuardrails(page);
  await expect.poll(() => lock(page).isChecked()).toBe(true);
  expect(await change(page)).toEqual([false, false]);
  // The answers alone could be wrong, so the bucket itself is asked whether both objects are still
  // there.
  expect(await keys()).toEqual(['a.txt', 'b.txt']);

  await page.getByRole('button', { name: 'Allow changes for…' }).click();
  await page.getByRole('menuitem', { name: '15 minutes' }).click();
  await page.getByRole('button', { name: 'Refuse changes again' }).first().waitFor();
  expect(await change(page)).toEqual([true, true]);
  expect(await keys()).toEqual(['c.txt']);

  const undo = page.getByRole('button', { name: 'Undo' });
  // Two changes give two Undo buttons. Waiting for the count to fall to 1 and then to 0 makes sure
  // that one undo is through before the next click.
  for (const left of [1, 0]) {
    await undo.first().click();
    await expect.poll(() => undo.count()).toBe(left);
  }
  expect(await keys()).toEqual(['a.txt', 'b.txt']);
  // Each object was stored with its key as its content, so this shows that a.txt came back with
  // its old bytes and not just by name.
  const { Body } = await s3.send(new GetObjectCommand({ Bucket, Key: 'a.txt' }));
  expect(await Body!.transformToString()).toBe('a.txt');
});
