/*
 * Drives the app against a local AWS through four kinds of bulk work on one bucket: tags,
 * metadata, legal holds and restores from an archive. In each round one object fails, the dialog
 * has to name it, and a second run is made for that object alone. `look` reads the state straight
 * from S3, while `expected` is a copy that the test edits along with each step, so that a change
 * to an object nobody selected shows up as well. The rounds build on each other's results, so
 * their order counts.
 */
import {
  CreateBucketCommand,
  GetObjectLegalHoldCommand,
  GetObjectTaggingCommand,
  HeadObjectCommand,
  ListObjectsV2Command,
  PutObjectCommand,
} from '@aws-sdk/client-s3';
import { expect, it } from 'vitest';
import { startLocalAws } from '../aws/index.ts';
import { approveCosts } from '../support/approveCosts.ts';
import { launchApp } from '../support/launchApp.ts';

const Bucket = 'records';
/** Where a name is not taken exactly as it is, one becomes another. */
const selected = ['a b.txt', 'a%20b.txt', 'a+b.txt', '🌻.txt'];
/**
 * Encoded forms of two selected names, which are never selected themselves: 'a%2Bb.txt' decodes to
 * 'a+b.txt'. If a key were encoded or decoded once too often, the work would land on the wrong
 * object and the comparison would show it.
 */
const others = ['%F0%9F%8C%BB.txt', 'a%2Bb.txt'];
/**
 * Objects in these two classes can be read again only after a restore.
 */
const archived = { 'film.mov': 'GLACIER', 'song.wav': 'DEEP_ARCHIVE' } as const;

it('tags, describes, locks and restores a selection, and what was refused in a second run', async () => {
  await using aws = await startLocalAws();
  const client = aws.client();
  // S3 takes legal holds only in a bucket with Object Lock.
  await client.send(new CreateBucketCommand({ Bucket, ObjectLockEnabledForBucket: true }));
  // `more` is spread last, so a later call can replace the body and metadata given here.
  const put = (Key: string, more = {}) =>
    client.send(new PutObjectCommand({ Bucket, Key, Body: Key, Metadata: { by: 'Ada' }, ...more }));
  await Promise.all([...selected, ...others].map((key) => put(key)));
  await Promise.all(Object.entries(archived).map(([key, StorageClass]) => put(key, { StorageClass })));

  /** What is there now under each key. */
  const look = async () => {
    // One page of a listing holds up to 1,000 keys, enough for the eight objects here.
    const { Contents = [] } = await client.send(new ListObjectsV2Command({ Bucket }));
    const objects = Contents.map(async ({ Key }) => {
      const object = { Bucket, Key };
      const { Metadata, CacheControl, Restore } = await client.send(new HeadObjectCommand(object));
      // S3 answers with an error for an object that has no legal hold, which is turned into an
      // undefined `hold` here.
      const [{ TagSet = [] }, hold] = await Promise.all([
        client.send(new GetObjectTaggingCommand(object)),
        client.send(new GetObjectLegalHoldCommand(object)).catch(() => undefined),
      ]);
      const tags = TagSet.map((tag) => `${tag.Key}=${tag.Value}`);
      return [Key!, { Metadata, CacheControl, Restore, tags, hold: hold?.LegalHold?.Status }] as const;
    });
    return Object.fromEntries(await Promise.all(objects));
  };

  // Declared after `aws`, so it is disposed first and the app does not outlive the server it talks
  // to.
  await using app = await launchApp({ env: { ...aws.env, CORVANE_DEMO_SESSION: '1' } });
  const { page } = app;
  // Without `exact`, Playwright is content with a part of the name, and 'Restore' would fit
  // 'Restore (2)' too.
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
  const toggle = async (names: string[]) => {
    for (const name of names)
      await page.getByRole('checkbox', { name: `Select ${name}`, exact: true }).click();
  };
  /** Refuses one object while the work is done, and answers what the dialog says of it. */
  const doWithout = async (operation: string, key: string, work: () => Promise<void>) => {
    const allow = aws.fault({ operation, key }, { status: 403, code: 'AccessDenied', message: 'Not yours' });
    await work();
    await approveCosts(page);
    await page.getByRole('cell', { name: key, exact: true }).waitFor();
    const failures = await page.getByRole('dialog').getByRole('row').allInnerTexts();
    // The rows are read and the refusal is lifted before the button is pressed. The button only
    // leads back to the form, where each caller still has to start the second run.
    allow();
    await press('Try 1 again');
    // The first row is the head of the table. The whitespace between cells becomes one blank,
    // which gives 'a+b.txt AccessDenied Not yours'.
    return failures.slice(1).map((row) => row.replace(/\s+/g, ' '));
  };

  await press(`Select bucket: ${Bucket}`);
  await toggle(selected);
  const before = await look();
  // A deep copy, since `change` writes into its entries while `before` is still needed for the
  // object that was refused.
  const expected = structuredClone(before);
  const change = (changes: object) => {
    for (const key of selected) Object.assign(expected[key]!, changes);
  };

  await press('Tag (4)');
  const untagged = await doWithout('PutObjectTagging', 'a+b.txt', async () => {
    await page.getByLabel('Tag 1 key').fill('year');
    await page.getByLabel('Tag 1 value').fill('2026');
    await press('Merge tags on 4 objects');
  });
  expect(untagged).toEqual(['a+b.txt AccessDenied Not yours']);
  change({ tags: ['year=2026'] });
  // Three objects have the tag, and the refused one is still as it was.
  expect(await look()).toEqual({ ...expected, 'a+b.txt': before['a+b.txt'] });
  await press('Merge tags on 1 object');
  await approveCosts(page);
  await page.getByRole('dialog').getByRole('button', { name: 'Close' }).first().click();
  expect(await look()).toEqual(expected);

  // Somebody else writes one of the objects after the user has seen them.
  await press('Metadata & lock (4)');
  await page.getByLabel('Cache-Control override').fill('max-age=60');
  await page.getByLabel('Bulk custom metadata JSON').fill('{"For": "Max"}');
  await press('Review changes');
  await page.getByText('merge metadata on 4 object version(s).').waitFor();
  // Has to come between the review and the confirmation, so that the object differs from what the
  // preview saw.
  await put('a b.txt', { Body: 'newer', Metadata: { by: 'Eve' } });
  const replaced = (await look())['a b.txt'];
  await press('Confirm bulk change');
  await approveCosts(page);
  const failure = page.getByRole('row', { name: 'a b.txt PreconditionFailed Object changed after preview' });
  await failure.waitFor();
  // S3 keeps the names of custom metadata in lower case, so 'For' comes back as 'for'. The merge
  // leaves `by` alone.
  change({ CacheControl: 'max-age=60', Metadata: { by: 'Ada', for: 'Max' } });
  expect(await look()).toEqual({ ...expected, 'a b.txt': replaced });
  await press('Try 1 again');
  await press('Confirm bulk change');
  await approveCosts(page);
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  // The second run starts from the newer object: `by` stays 'Eve', and the tag is gone because the
  // object was written anew without one.
  expected['a b.txt'] = { ...replaced!, CacheControl: 'max-age=60', Metadata: { by: 'Eve', for: 'Max' } };
  expect(await look()).toEqual(expected);

  await press('Metadata & lock (4)');
  const free = await doWithout('PutObjectLegalHold', '🌻.txt', async () => {
    await page.getByRole('tab', { name: 'Legal hold' }).click();
    await press('Review changes');
    await press('Confirm bulk change');
  });
  expect(free).toEqual(['🌻.txt AccessDenied Not yours']);
  await press('Confirm bulk change');
  await approveCosts(page);
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  // Nothing was chosen on the tab, so ON is what the form starts with.
  change({ hold: 'ON' });
  expect(await look()).toEqual(expected);

  // Called before the restore begins, so that it stays ongoing until `finishRestores` is called
  // and both states can be observed.
  const finishRestores = await aws.holdRestores();
  await press('Clear');
  await toggle(Object.keys(archived));
  await press('Restore (2)');
  const unread = await doWithout('RestoreObject', 'song.wav', async () => {
    await page.getByLabel('Keep restored copy for (days)').fill('3');
    await press('Restore 2 objects');
  });
  expect(unread).toEqual(['song.wav AccessDenied Not yours']);
  await press('Restore');
  await approveCosts(page);
  await page.getByRole('dialog').waitFor({ state: 'detached' });
  const restores = async () =>
    Object.entries(await look()).map(([key, { Restore }]) => [key, Restore?.split(',')[0]]);
  // Pairs in the order of the listing, which `expected` has kept. For objects outside the archive
  // the state is undefined, so a restore of one of those would fail the comparison.
  const eachArchived = (state: string) =>
    Object.keys(expected).map((key) => [key, key in archived ? state : undefined]);
  expect(await restores()).toEqual(eachArchived('ongoing-request="true"'));
  await finishRestores();
  expect(await restores()).toEqual(eachArchived('ongoing-request="false"'));
});
