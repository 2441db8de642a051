/*
 * Moves a bucket of 100 objects to another storage class through the dialog while the local AWS
 * refuses, slows and cuts requests. The first run is held half way so that the dialog can be
 * closed and opened again, and then let go. What the dialog names as left behind is compared with
 * what the storage itself says. A second run without faults has to move the rest.
 */
import {
  CreateBucketCommand,
  GetObjectTaggingCommand,
  HeadObjectCommand,
  PutObjectCommand,
} from '@aws-sdk/client-s3';
import { expect, it } from 'vitest';
import { inLanes } from '../../packages/main/async/inLanes.ts';
import { approveCosts } from '../support/approveCosts.ts';
import { startAwsForTests } from '../support/awsForTests.ts';
import { launchApp } from '../support/launchApp.ts';

const Bucket = 'photos';
const keys = Array.from({ length: 100 }, (_, index) => `${index}.jpg`);
/** How long the copies take depends on how busy the machine is. */
const patience = { timeout: 200_000 };
const aws = await startAwsForTests();

it('a bucket changes its class on a bad line behind a closed dialog: each object moves with its tags, or is named', async () => {
  const client = aws.client();
  await client.send(new CreateBucketCommand({ Bucket }));
  await inLanes(8, keys, (Key) =>
    client.send(new PutObjectCommand({ Bucket, Key, Body: Key, Tagging: `name=${Key}` })),
  );
  /** The objects that are still in the old class. All have their tags. */
  const leftBehind = async () => {
    // S3 sends no storage class for an object in the standard class, so `undefined` counts as left
    // behind as well. The lanes finish in varying order, hence the sorting at the end.
    const left: string[] = [];
    await inLanes(8, keys, async (Key) => {
      const { TagSet } = await client.send(new GetObjectTaggingCommand({ Bucket, Key }));
      expect(TagSet).toEqual([{ Key: 'name', Value: Key }]);
      const { StorageClass } = await client.send(new HeadObjectCommand({ Bucket, Key }));
      if (StorageClass !== 'STANDARD_IA') left.push(Key);
    });
    return left.sort();
  };

  await using app = await launchApp({ env: { ...aws.env, CORVANE_DEMO_SESSION: '1' } });
  const { page } = app;
  const dialog = page.getByRole('dialog', { name: 'Storage Class' });
  const open = async () => {
    await page.getByRole('button', { name: 'Actions for bucket photos' }).click();
    await page.getByRole('menuitem', { name: 'Storage Class' }).click();
    await dialog.getByRole('tab', { name: 'Bulk Transition' }).click();
  };
  // Chooses the class anew each time, so it works for the first run as well as for the second. The
  // dialog must be open already.
  const apply = async () => {
    await dialog.getByRole('combobox', { name: 'Target Storage Class' }).click();
    await page.getByRole('option', { name: /^Standard-IA/ }).click();
    await dialog.getByRole('button', { name: 'Apply Transition' }).click();
    await approveCosts(page);
  };
  // This fault has no limit, so no retry helps and at least one object is sure to stay in the old
  // class.
  aws.fault({ operation: 'CopyObject', key: '7.jpg' }, { status: 403, code: 'AccessDenied' });
  // Both of these have a limit, 100 and 20 times, so the bad line gets better as the run goes on.
  // In the second the copy may be made although its answer is lost.
  aws.fault({ service: 's3' }, { share: 0.1, times: keys.length, status: 503, code: 'SlowDown' });
  aws.fault('CopyObject', { share: 0.2, seed: 2, times: keys.length / 5, cutReplyAfter: 0 });
  // The run is still under way when the dialog opens again.
  const goOn = Promise.withResolvers<void>();
  // Copies after the first 30 wait for this promise. The run can therefore not end while the
  // dialog is closed, however fast the machine is.
  aws.fault('CopyObject', { after: 30, delay: goOn.promise });
  await open();
  await apply();
  const progress = dialog.getByText(`of ${keys.length.toLocaleString('en')} objects`);
  await progress.waitFor(patience);
  await dialog.getByRole('button', { name: 'Continue in background' }).click();
  await dialog.waitFor({ state: 'detached' });
  // Finding the progress again shows that the run belongs to the app and not to the dialog that
  // started it. Only then are the copies let go.
  await open();
  await progress.waitFor();
  goOn.resolve();

  const stayed = dialog.getByRole('list', { name: /stayed in the old class$/ });
  await stayed.waitFor(patience);
  // Each entry reads as a key, a dash and a reason, and only the part before the dash is compared.
  // The list may name more than has stayed, but must not leave one out.
  const named = await stayed.getByRole('listitem').allTextContents();
  const left = await leftBehind();
  expect(left).toContain('7.jpg');
  // One that has moved is named, too, if neither its answer nor a look at it got through.
  expect(named.map((text) => text.split(' — ')[0]).sort()).toEqual(expect.arrayContaining(left));

  // Takes all faults away, also the one for `7.jpg`, so the second run can finish what the first
  // has left and the list has to vanish.
  aws.reset();
  await apply();
  await dialog.getByText('moved to Standard-IA').waitFor(patience);
  await stayed.waitFor({ state: 'detached' });
  expect(await leftBehind()).toEqual([]);
});
