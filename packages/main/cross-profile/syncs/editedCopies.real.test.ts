/*
 * Runs syncs from one bucket to another and checks which objects at the destination a run replaces
 * and which it leaves and names in its warnings. Each test first runs or previews a relationship,
 * then changes objects without the program and runs again. The tests share the two buckets, which
 * are made anew before each of them. What the program notes lives in a folder, which a test can
 * damage or hand to a second launch.
 */
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import {
  CreateBucketCommand,
  DeleteObjectCommand,
  GetObjectCommand,
  HeadObjectCommand,
  ListObjectsV2Command,
  PutObjectCommand,
} from '@aws-sdk/client-s3';
import type { CrossProfileSyncInput } from '@corvane/bridge/cross-profile/syncRelationship.ts';
import { beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { nextSecond } from '../../../../test/support/nextSecond.ts';
import { saveThroughMount } from '../../../../test/support/saveThroughMount.ts';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { TestSyncs } from '../testSyncs.ts';

const aws = await startAwsForTests();
beforeEach(async () => {
  await aws.erase();
  for (const Bucket of ['photos', 'backup']) await aws.client().send(new CreateBucketCommand({ Bucket }));
});
const put = async (Bucket: string, objects: Record<string, string>) => {
  for (const [Key, Body] of Object.entries(objects))
    await aws.client().send(new PutObjectCommand({ Bucket, Key, Body }));
};
/**
 * One list answer holds at most 1000 keys, which is plenty for the handful here. An empty bucket
 * gives no Contents at all, hence the default.
 */
const contents = async (Bucket: string) => {
  const { Contents = [] } = await aws.client().send(new ListObjectsV2Command({ Bucket }));
  const read = async ({ Key = '' }) => {
    const { Body } = await aws.client().send(new GetObjectCommand({ Bucket, Key }));
    return [Key, await Body!.transformToString()];
  };
  return Object.fromEntries(await Promise.all(Contents.map(read)));
};
/**
 * Both accounts have the same credentials, so a test can change either side with the one client.
 * Launching again with the same folder stands for a restart.
 */
const launch = (userDataFolder = temporaryFolder()) =>
  new TestSyncs({ userDataFolder, accounts: { ada: aws.credentials, bob: aws.credentials } });
const update: CrossProfileSyncInput = {
  name: 'Photos',
  source: { accountId: 'ada', bucket: 'photos' },
  destination: { accountId: 'bob', bucket: 'backup' },
};
const left = (key: string) => `Left ${key} as it is: somebody has changed or added it at the destination.`;

test('an update replaces its own copies, and leaves and names what somebody has changed there', async () => {
  await put('photos', { copied: '1', edited: '1', typo: 'teh', restored: '1', uploaded: '1' });
  // Somebody has begun the backup with another program.
  await put('backup', { uploaded: '1' });
  await using program = launch();
  const { id } = await program.save(update);
  await program.run(id);
  const restored = { Bucket: 'backup', Key: 'restored' };
  const { Metadata } = await aws.client().send(new HeadObjectCommand(restored));
  // Times in the marks of copies are compared in whole seconds. The second original must therefore
  // be written in a later second, or the time in the first copy's mark would not show it to be the
  // older one.
  await nextSecond();
  await put('photos', { restored: '22' });
  await program.run(id);

  await put('backup', { edited: 'mine', added: 'mine' });
  await saveThroughMount(aws.client(), { Bucket: 'backup', Key: 'typo', Body: 'the' });
  // The old copy comes back with its own mark, so it looks like the program's work. Only the time
  // of its original, earlier than the one the last run noted, tells that somebody put it back.
  await aws.client().send(new PutObjectCommand({ ...restored, Body: '1', Metadata }));
  await put('photos', { copied: '333', edited: '333', typo: '333', uploaded: '333', added: '333' });

  const edited = ['added', 'edited', 'restored', 'typo'];
  const expected = { added: 'mine', edited: 'mine', restored: '1', typo: 'the' };
  // The first pass replaces "copied" and "uploaded". The second finds nothing left to update, but
  // must still keep and name the same four: a run that leaves an object must not take it for its
  // own copy afterwards.
  for (const updateObjects of [2, 0]) {
    expect(await program.run(id)).toMatchObject({
      status: 'completed',
      plan: { updateObjects, keptObjects: 4 },
      warnings: [expect.anything(), ...edited.map(left)],
    });
    expect(await contents('backup')).toEqual({ copied: '333', uploaded: '333', ...expected });
  }
  // Also when the relationship is made anew.
  await program.syncs.deleteProfile(id);
  // The notes are kept by the two places and not by the relationship, so the new one still knows
  // the four edits. A mirror overwrites them, and its preview has to count them beforehand.
  const anew = await program.save({ ...update, mode: 'mirror' });
  const reply = await program.syncApi.crossProfileSyncPreview({ profileId: anew.id });
  expect(reply).toMatchObject({ plan: { updateObjects: 4, editedObjects: 4 } });
  await program.run(anew.id);
  expect(await contents('backup')).toEqual(await contents('photos'));
});

test.each(['fast', 'verified'] as const)(
  'what was brought back from the backup and edited through a mount is copied again (%s)',
  async (comparisonMode) => {
    // "teh" and "the" both have three bytes, so the size never gives the later edit away.
    await put('photos', { letter: 'teh', parts: 'teh' });
    await using program = launch();
    const { id } = await program.save({ ...update, comparisonMode });
    await program.run(id);
    const keys = ['letter', 'parts'];
    for (const Key of keys) await aws.client().send(new DeleteObjectCommand({ Bucket: 'photos', Key }));
    const { source, destination } = update;
    // The same two places the other way round: the originals become copies of their own copies.
    const back = { operation: 'copy', strategy: 'relay', source: destination, destination: source } as const;
    const job = await program.start({ ...back, keys, options: { conflictPolicy: 'skip' } });
    await program.transfers.waitFor(job.id);
    // What came back must count as alike in both modes, although the originals were written anew.
    expect(await program.run(id)).toMatchObject({ plan: { matchedObjects: 2 } });

    await saveThroughMount(aws.client(), { Bucket: 'photos', Key: 'letter', Body: 'the' });
    // Nothing but its new ETag tells that it has changed.
    await saveThroughMount(aws.client(), { Bucket: 'photos', Key: 'parts', Body: 'the' }, true);
    expect(await program.run(id)).toMatchObject({ copiedObjects: 2 });
    expect(await contents('backup')).toEqual({ letter: 'the', parts: 'the' });
  },
);

test('an update after a run of an earlier version leaves what was changed since, but not in another place', async () => {
  await put('photos', { edited: '1', uploaded: '1' });
  await put('backup', { uploaded: '1' });
  const folder = temporaryFolder();
  await using program = launch(folder);
  const profile = await program.save(update);
  await program.run(profile.id);
  // Earlier versions did not note what they left.
  rmSync(join(folder, 'sync-states'), { recursive: true });
  // Without notes only the time of writing can tell an edit from a copy, and it has to be later
  // than the last run.
  await nextSecond();
  await put('backup', { edited: 'mine', 'new/edited': 'before' });
  await put('photos', { edited: '22', uploaded: '22' });
  // "uploaded" has no mark either, but was there before the last run, so it is replaced without a
  // warning.
  expect(await program.run(profile.id)).toMatchObject({ warnings: [expect.anything(), left('edited')] });
  // No run has yet gone to the new prefix, so "before" is replaced there and not taken for an
  // edit.
  await program.save({ ...profile, destination: { ...update.destination, prefix: 'new' } });
  await program.run(profile.id);
  const moved = { 'new/edited': '22', 'new/uploaded': '22' };
  expect(await contents('backup')).toEqual({ edited: 'mine', uploaded: '22', ...moved });
});

test('a first update replaces what the user has reviewed, and leaves what somebody changes afterwards', async () => {
  await put('photos', { reviewed: 'new', edited: 'new' });
  await put('backup', { reviewed: 'old', edited: 'old', alone: 'old' });
  const folder = temporaryFolder();
  await using program = launch(folder);
  const { id: profileId } = await program.save(update);
  expect(await program.syncApi.crossProfileSyncPreview({ profileId })).toMatchObject({
    plan: { updateObjects: 2 },
  });
  // This changes the destination after the preview, so "edited" is no longer what the user was
  // shown.
  await put('backup', { edited: 'mine' });
  // "alone" had no original during the preview, so nobody was shown that it would be replaced.
  // "reviewed" changes only at the source, which does not stop the update.
  await put('photos', { reviewed: 'newer', alone: 'new' });
  // The second launch has only the folder to learn from, so the preview must have been noted on
  // disk.
  await using restarted = launch(folder);
  expect(await restarted.run(profileId)).toMatchObject({
    warnings: [expect.anything(), left('alone'), left('edited')],
  });
  expect(await contents('backup')).toEqual({ reviewed: 'newer', edited: 'mine', alone: 'old' });
});
