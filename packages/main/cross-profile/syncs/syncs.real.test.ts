/*
 * Runs whole syncs against an S3 server for tests, and looks at the buckets, the counts and
 * warnings of the run, and the requests that have arrived. The server is shared and is erased
 * before each test, which then starts a program on a folder of its own. Faults and held requests
 * place a change, a lost answer or a cancel between two steps of a run. Some of them count
 * requests, so they depend on the order in which a run sends them: if a step asks once more or
 * once less, the change happens at another moment.
 */
import { cpSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import {
  CreateBucketCommand,
  DeleteBucketCommand,
  DeleteObjectCommand,
  GetObjectCommand,
  ListObjectsV2Command,
  PutBucketPolicyCommand,
  PutBucketVersioningCommand,
  PutObjectCommand,
} from '@aws-sdk/client-s3';
import type {
  CrossProfileSyncInput,
  CrossProfileSyncRelationship,
} from '@corvane/bridge/cross-profile/syncRelationship.ts';
import { beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { putInParts } from '../../../../test/support/putInParts.ts';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { halfMove, refusalOfHalfMove } from '../../testing/testHalfMove.ts';
import type { TransferWork } from '../jobs/transferWork.ts';
import { TestSyncs } from '../testSyncs.ts';

/**
 * The zeros in front make the order of the text the order of the numbers. Without them 10 would
 * come before 2, and a run refuses a list that is out of order.
 */
const manyKeys = Array.from({ length: 12_500 }, (_, index) => String(index).padStart(5, '0'));
const manyObjects = manyKeys.map((key) => `<Contents><Key>${key}</Key><Size>1</Size></Contents>`).join('');
/**
 * A second AWS account, for the bucket that changes hands.
 */
const eve = { accessKeyId: 'AKIAEVE', secretAccessKey: 'secret', account: '111122223333' };
const aws = await startAwsForTests({
  accessKeys: [eve],
  answers: [
    {
      match: { bucket: 'many' },
      // The whole list comes in one answer that names no further page.
      reply: () => new Response(`<ListBucketResult>${manyObjects}</ListBucketResult>`),
    },
  ],
});
beforeEach(async () => {
  await aws.erase();
  for (const Bucket of ['photos', 'backup']) await aws.client().send(new CreateBucketCommand({ Bucket }));
});
const put = (Bucket: string, Key: string, Body = 'x') =>
  aws.client().send(new PutObjectCommand({ Bucket, Key, Body }));
/**
 * Reads a single page, which is enough for the few objects here.
 */
const keysIn = async (Bucket: string) => {
  const { Contents = [] } = await aws.client().send(new ListObjectsV2Command({ Bucket }));
  return Contents.map(({ Key }) => Key);
};
const read = async (Key: string) => {
  const { Body } = await aws.client().send(new GetObjectCommand({ Bucket: 'backup', Key }));
  return await Body!.transformToString();
};
/**
 * Anything but GET and HEAD counts as a write, so an empty list means that a run has only looked.
 */
const writes = () => aws.requests(({ method }) => method !== 'GET' && method !== 'HEAD');

/**
 * ada and bob are two profiles with the same credentials, and server reaches the same storage
 * through an endpoint of its own. A folder is passed in to go on from what another program has
 * left, and work replaces parts of the transfers.
 */
const launch = (userDataFolder = temporaryFolder(), work: Partial<TransferWork> = {}) =>
  new TestSyncs({
    userDataFolder,
    accounts: {
      ada: aws.credentials,
      bob: aws.credentials,
      server: { ...aws.credentials, endpointUrl: aws.endpoint },
    },
    work,
  });
/**
 * The prefix becomes a/, so a/1 in photos belongs to 1 in backup. At most half of the destination
 * may be deleted; tests that need more raise the limit to 100.
 */
const mirror: CrossProfileSyncInput = {
  name: 'Photos',
  source: { accountId: 'ada', bucket: 'photos', prefix: 'a' },
  destination: { accountId: 'bob', bucket: 'backup' },
  mode: 'mirror',
  deletePolicy: { enabled: true, maxDeletePercentage: 50 },
};

test.each([
  ['bob', 'fast'],
  ['bob', 'verified'],
  ['server', 'fast'],
  ['server', 'verified'],
] as const)(
  'the first mirror to %s copies and deletes, the second does nothing, nor does one back (%s)',
  async (accountId, comparisonMode) => {
    // Of these, other lies outside a/ and must not turn up in the backup. The %2F is part of a key
    // and must not become a slash on the way.
    await Promise.all(['a/1', 'a/b/2', 'a/😀%2F', 'other'].map((key) => put('photos', key)));
    const description = { Metadata: { by: 'Ada' }, Tagging: 'year=2026', CacheControl: 'no-cache' };
    // The ETag of an object that was uploaded in parts is no plain MD5 of its content, so its copy
    // may carry another one. The second run has to know it as a copy all the same.
    await putInParts(aws.client(), { Bucket: 'photos', Key: 'a/parts', Body: 'x', ...description });
    await Promise.all(['1', '2', 'old'].map((key) => put('backup', key, 'old')));
    // Already alike on both sides, so it is the one match. 1 is updated, parts and the 😀 key are
    // new, and 2 and old are deleted: two of four objects, which is just within the 50%.
    await put('backup', 'b/2');
    await using program = launch();
    const { id } = await program.save({
      ...mirror,
      comparisonMode,
      destination: { accountId, bucket: 'backup' },
    });
    expect(await program.run(id)).toMatchObject({
      status: 'completed',
      copiedObjects: 3,
      deletedObjects: 2,
      failedObjects: 0,
      childTransferJobIds: [expect.stringMatching(/^xfer_/)],
      plan: { copyObjects: 2, updateObjects: 1, deleteObjects: 2, matchedObjects: 1 },
    });
    expect(await keysIn('backup')).toEqual(['1', 'b/2', 'parts', '😀%2F']);
    // From here on only the requests of the second run are counted.
    aws.reset();
    const second = await program.run(id);
    expect(second).toMatchObject({ status: 'completed', copiedObjects: 0, childTransferJobIds: [] });
    expect(writes()).toEqual([]);
    expect(program.syncs.listProfiles()).toMatchObject([
      { lastRunId: second.id, lastRunStatus: 'completed' },
    ]);
    // Turns the direction round, from the backup to a/. What was copied one way has to count as
    // the same the other way, too.
    const back = { source: { accountId, bucket: 'backup' }, destination: mirror.source };
    await program.run((await program.save({ ...mirror, ...back, comparisonMode })).id);
    expect(writes()).toEqual([]);
  },
);

test('what was once found to be a copy is not looked at again', async () => {
  await putInParts(aws.client(), { Bucket: 'photos', Key: 'a/1', Body: 'x' });
  await using program = launch();
  const { id } = await program.save(mirror);
  // Each round makes one run that is not counted and one that is. The first run copies, the second
  // needs two HEAD requests to find the copy, and by the fourth none is needed.
  for (const heads of [2, 0]) {
    await program.run(id);
    aws.reset();
    expect(await program.run(id)).toMatchObject({ status: 'completed', plan: { matchedObjects: 1 } });
    expect(aws.requests('HeadObject')).toHaveLength(heads);
  }
});

test('a plan that breaks a limit changes nothing, and says why', async () => {
  await put('photos', 'a/new');
  // Both are missing in the source, so two of two would go. The new object is not copied either,
  // since a blocked plan is not carried out in part.
  for (const key of ['1', '2']) await put('backup', key);
  await using program = launch();
  const { id } = await program.save(mirror);
  const error = 'The plan would delete 100.0% of destination objects, above the 50% limit.';
  expect(await program.run(id)).toMatchObject({ status: 'blocked', error, plan: { blockers: [error] } });
  expect(writes()).toEqual([]);
  expect(program.syncs.listProfiles()).toMatchObject([{ lastRunStatus: 'blocked', lastError: error }]);
});

test('leaves alone what changes after planning', async () => {
  for (const key of ['new', 'newer', 'other', 'same']) await put('photos', `a/${key}`);
  // The plan is to copy new and newer, to update other, and to delete changed and appearing. Two
  // of the four objects here are deletions, so the limit still allows it.
  for (const key of ['other', 'changed', 'appearing']) await put('backup', key, 'old');
  await put('backup', 'same');
  await using program = launch();
  const { id } = await program.save(mirror);
  // The comparison before the copies finds it so.
  const meanwhile = async () => {
    for (const key of ['new', 'other', 'changed']) await put('backup', key, 'mine');
    await put('photos', 'a/appearing');
  };
  // Passes over the first list of the backup, from which the plan is made, and makes the changes
  // at the second.
  aws.fault({ operation: 'ListObjectsV2', bucket: 'backup' }, { after: 1, times: 1, meanwhile });
  const { warnings = [], ...job } = await program.run(id);
  // Only newer is copied. The two deletions that were skipped count as failed, while new and other
  // only get a warning.
  expect(job).toMatchObject({
    status: 'completed-with-errors',
    copiedObjects: 1,
    deletedObjects: 0,
    failedObjects: 2,
  });
  // Objects are looked at side by side.
  expect(warnings.toSorted()).toEqual([
    expect.stringContaining('Fast comparison'),
    'Left new as it is, because it changed after planning.',
    'Left other as it is, because it changed after planning.',
    'Skipped deleting appearing because it appeared in the source after planning.',
    'Skipped deleting changed because the destination changed after planning.',
  ]);
  for (const key of ['new', 'other', 'changed']) expect(await read(key)).toBe('mine');
  expect(await read('appearing')).toBe('old');
});

test('a transfer replaces only what the comparison has seen', async () => {
  for (const key of '12') await put('photos', `a/${key}`);
  for (const key of '12') await put('backup', key, 'old');
  await using program = launch();
  const { id } = await program.save(mirror);
  // The change comes after the comparison has approved the object, so the transfer itself has to
  // notice it.
  const meanwhile = () => put('backup', '1', 'mine');
  // The comparison has looked once, too.
  aws.fault({ operation: 'HeadObject', bucket: 'photos', key: 'a/1' }, { after: 1, times: 1, meanwhile });
  expect(await program.run(id)).toMatchObject({
    copiedObjects: 1,
    warnings: expect.arrayContaining([
      'Skipped 1: the destination changed since review, so it was not overwritten.',
    ]),
  });
  expect([await read('1'), await read('2')]).toEqual(['mine', 'x']);
});

test('many objects go in batches, and one that fails holds up no other but all deletions', async () => {
  await put('backup', 'old');
  // Takes the place of the real copying, so the bucket needs to have no more than its list. Each
  // object is reported as copied except one.
  const transferObject: TransferWork['transferObject'] = async (_, { key }, note) => {
    // The key belongs to the first batch, so the second one shows that the copies go on after a
    // failure.
    if (key === '00003') throw new Error('No.');
    note({ k: key, s: 'copied', z: 1 });
  };
  await using program = launch(temporaryFolder(), { transferObject });
  const { id } = await program.save({
    ...mirror,
    source: { accountId: 'ada', bucket: 'many' },
    deletePolicy: { enabled: true, maxDeletePercentage: 100 },
  });
  expect(await program.run(id)).toMatchObject({
    status: 'failed',
    error: expect.stringMatching(/^Transfer batch xfer_\S+ ended with completed-with-errors/),
    copiedObjects: 12_499,
    failedObjects: 1,
    deletedObjects: 0,
  });
  // The latest transfer is listed first. The 10,000 went out while the comparison was still going
  // on, and the 2,500 after it.
  const sizes = program.transfers.listJobs().map(({ totalObjects }) => totalObjects);
  expect(sizes).toEqual([2500, 10_000]);
});

test('a run waits for the network', async () => {
  await put('photos', 'a/1');
  await using program = launch();
  const { id } = await program.save(mirror);
  // Cut off after saving and before the run, so that the run itself meets the missing network.
  const reconnect = await aws.disconnect();
  const run = await program.begin(id);
  // The notice stands in the error while the status stays as it is. It has to be gone once the run
  // has ended.
  await expect
    .poll(() => program.syncs.getRun(run.id))
    .toMatchObject({ status: 'comparing', error: 'Waiting for the network…' });
  await reconnect();
  const ended = await program.ended(run.id);
  expect([ended.status, ended.error]).toEqual(['completed', undefined]);
});

test('a bucket that was deleted and belongs to somebody else by now gets nothing', async () => {
  await put('photos', 'a/1');
  await using program = launch();
  const profile = await program.save(mirror);
  // This run succeeds, and its transfer tells whose the bucket is. The next one is held against
  // that.
  expect(await program.run(profile.id)).toMatchObject({ status: 'completed', copiedObjects: 1 });
  const Bucket = 'backup';
  await aws.client().send(new DeleteObjectCommand({ Bucket, Key: '1' }));
  await aws.client().send(new DeleteBucketCommand({ Bucket }));
  const others = aws.client({ credentials: eve });
  await others.send(new CreateBucketCommand({ Bucket }));
  // Everybody may do everything with the new bucket, so missing rights cannot be the reason for
  // the refusal: only the expected owner can.
  const everything = { Effect: 'Allow', Principal: '*', Action: 's3:*', Resource: 'arn:aws:s3:::backup*' };
  const Policy = JSON.stringify({ Version: '2012-10-17', Statement: [everything] });
  await others.send(new PutBucketPolicyCommand({ Bucket, Policy }));
  expect(await program.run(profile.id)).toMatchObject({
    status: 'failed',
    error: expect.stringContaining('another AWS account'),
  });
  expect(await keysIn('backup')).toEqual([]);
  // The user may know why.
  await program.save(profile);
  // Saving again lets go of the former owner, and the same relationship copies into the new
  // bucket.
  expect(await program.run(profile.id)).toMatchObject({ status: 'completed', copiedObjects: 1 });
});

// 4 to 6 are missing in the source and are to be deleted, three of six. The answer for 4 is lost
// although it was deleted, 5 is denied, and 6 gets through after four refusals. That makes two
// deleted and one failed.
test('deletions are counted right when answers get lost', async () => {
  for (const key of '123456') await put('backup', key);
  for (const key of '123') await put('photos', `a/${key}`);
  await using program = launch();
  const { id } = await program.save(mirror);
  aws.fault({ operation: 'DeleteObject', key: '4' }, { cutReplyAfter: 0 });
  // A denial is final for this object, but the others are still deleted.
  aws.fault({ operation: 'DeleteObject', key: '5' }, { status: 403, code: 'AccessDenied', message: 'No.' });
  aws.fault({ operation: 'DeleteObject', key: '6' }, { status: 503, code: 'SlowDown', times: 4 });
  expect(await program.run(id)).toMatchObject({
    status: 'completed-with-errors',
    deletedObjects: 2,
    failedObjects: 1,
    warnings: [expect.anything(), 'Did not delete 5: No.'],
  });
  expect(await keysIn('backup')).toEqual(['1', '2', '3', '5']);
});

test('a run that is cancelled names what it may have deleted', async () => {
  await put('backup', 'old');
  await using program = launch();
  const deletePolicy = { enabled: true, maxDeletePercentage: 100 };
  // The object is deleted, but the run gets no answer that says so.
  aws.fault('DeleteObject', { cutReplyAfter: 0, freeze: true });
  const { id } = await program.begin((await program.save({ ...mirror, deletePolicy })).id);
  // Once the object is gone from the bucket, the cancel falls between the deletion and its answer.
  // The run cannot count it then, and names it in a warning instead.
  await expect.poll(() => keysIn('backup')).toEqual([]);
  expect(await program.syncs.cancel(id)).toMatchObject({
    status: 'canceled',
    deletedObjects: 0,
    warnings: [expect.anything(), 'old may have been deleted right before the end.'],
  });
});

/** Holds up the writing of an object until the returned function is called. */
const hold = (key: string) => {
  // Only the first write of the key is held; a later one goes through.
  const held = Promise.withResolvers<void>();
  aws.fault({ method: 'PUT', bucket: 'backup', key }, { delay: held.promise, times: 1 });
  return held.resolve;
};
/**
 * A write is counted as soon as it has arrived, also while it is held. Waiting for it tells that a
 * run is in the middle of copying.
 */
const written = (key: string) => aws.requests({ method: 'PUT', bucket: 'backup', key });

// Each row has what is changed, a part of the error that is expected, and the change itself.
test.each<[string, string, (program: TestSyncs, profile: CrossProfileSyncRelationship) => unknown]>([
  ['its mode', 'not approved', (program, profile) => program.save({ ...profile, mode: 'update' })],
  [
    'its places',
    'other places',
    (program, profile) => program.save({ ...profile, source: { accountId: 'ada', bucket: 'photos' } }),
  ],
  ['its profile', 'read-only', (program) => program.workbench.profiles.setReadOnly('bob', true)],
])('deletes nothing any more once the user has changed %s', async (_, error, change) => {
  await put('photos', 'a/1');
  for (const key of ['old', 'other']) await put('backup', key);
  await using program = launch();
  const profile = await program.save({
    ...mirror,
    deletePolicy: { enabled: true, maxDeletePercentage: 100 },
  });
  // Holds the run between its plan and its deletions, which is when the user's change has to take
  // effect.
  const release = hold('1');
  const { id } = await program.begin(profile.id);
  await expect.poll(() => written('1')).toHaveLength(1);
  await change(program, profile);
  release();
  expect(await program.ended(id)).toMatchObject({ status: 'failed', error: expect.stringContaining(error) });
  // The copy that was under way still arrives and is not taken back. Nothing is deleted.
  expect(await keysIn('backup')).toEqual(['1', 'old', 'other']);
});

test('a deletion takes the place of no older version', async () => {
  const version = (Status: 'Enabled' | 'Suspended') => {
    const VersioningConfiguration = { Status };
    return aws.client().send(new PutBucketVersioningCommand({ Bucket: 'backup', VersioningConfiguration }));
  };
  // Written before versioning is on, so this version has the id null. In a suspended bucket a
  // deletion puts its marker under that same id, and first would be lost for good.
  await put('backup', 'old', 'first');
  await version('Enabled');
  for (const key of ['1', 'old']) await put('backup', key);
  await put('photos', 'a/1');
  await version('Suspended');
  await using program = launch();
  const { id } = await program.save(mirror);
  expect(await program.run(id)).toMatchObject({
    deletedObjects: 0,
    warnings: [expect.anything(), expect.stringContaining('keeps no new versions at the moment')],
  });
});

test('after a kill the next run copies only what is missing', async () => {
  for (const key of '12') await put('photos', `a/${key}`);
  const [folder, later] = [temporaryFolder(), temporaryFolder()];
  await using killed = launch(folder);
  // With one object at a time, 1 is finished by the time that 2 is being written.
  const { id } = await killed.save({ ...mirror, transferOptions: { concurrency: 1 } });
  const release = hold('2');
  const run = await killed.begin(id);
  await expect.poll(() => written('2')).toHaveLength(1);
  // The folder as it is in the middle of the run is what a killed program would leave behind. The
  // first program can then be ended in good order.
  cpSync(folder, later, { recursive: true });
  await killed.syncs.cancel(run.id);
  release();

  await using program = launch(later);
  const interrupted = {
    status: 'interrupted',
    error: 'The app closed before this sync run finished. Run the relationship again to reconcile safely.',
  };
  expect(program.syncs.listRuns(id)).toMatchObject([interrupted]);
  // To cancel a run that is over changes nothing and answers with the run as it is.
  expect(await program.syncs.cancel(run.id)).toMatchObject(interrupted);
  expect(await program.run(id)).toMatchObject({ status: 'completed' });
  // Counts the writes of both programs: the second has found 1 to be a copy and left it alone.
  expect(written('1')).toHaveLength(1);
  expect(await keysIn('backup')).toEqual(['1', '2']);
});

test('a run that is cancelled stops its transfer, and one relationship has one run at a time', async () => {
  await put('photos', 'a/1');
  await using program = launch();
  const { id } = await program.save(mirror);
  const release = hold('1');
  const run = await program.begin(id);
  // A run gives way once before it begins, so its caller still sees it queued.
  expect(run.status).toBe('queued');
  await expect.poll(() => written('1')).toHaveLength(1);
  await expect(program.begin(id)).rejects.toThrow(`This relationship already has an active run (${run.id}).`);
  expect(await program.syncApi.crossProfileSyncDeleteProfile(id)).toMatchObject({
    error: 'Cancel the active sync run before deleting this relationship.',
  });
  // Answers while the write is still held, so the run does not wait for the object to arrive.
  expect(await program.syncApi.crossProfileSyncCancel(run.id)).toMatchObject({
    run: { status: 'canceled' },
  });
  release();
  expect(program.transfers.listJobs()).toMatchObject([{ status: 'canceled' }]);
  // The same call was refused while the run was active.
  expect(await program.syncApi.crossProfileSyncDeleteProfile(id)).toEqual({ success: true, deleted: true });
  // Its runs can still be told from others.
  expect(program.syncs.listRuns(id)).toMatchObject([{ relationship: { source: { bucket: 'photos' } } }]);
  expect(await program.syncApi.crossProfileSyncListRuns()).toMatchObject({ runs: [{ id: run.id }] });
});

test('runs that are due start once, and a schedule that is paused meanwhile stays paused', async () => {
  await put('photos', 'a/1');
  await using program = launch();
  const profile = await program.save({ ...mirror, enabled: true, scheduleMinutes: 15 });
  const { scheduler } = program.syncs;
  const tomorrow = new Date(Date.now() + 86_400_000);
  program.isSignedIn = false;
  // Nobody is signed in, so not even the look from tomorrow, when the run is long due, starts
  // anything.
  expect([scheduler.tick(), scheduler.tick(tomorrow)]).toEqual([0, 0]);
  program.isSignedIn = true;
  const release = hold('1');
  // Now it is too early, and tomorrow it is due. The third look has the same time as the second,
  // but by then the next run has been moved on by 15 minutes.
  expect([scheduler.tick(), scheduler.tick(tomorrow), scheduler.tick(tomorrow)]).toEqual([0, 1, 0]);
  const nextRunAt = new Date(tomorrow.getTime() + 15 * 60_000).toISOString();
  expect(program.syncs.listProfiles()).toMatchObject([{ nextRunAt }]);
  await expect.poll(() => written('1')).toHaveLength(1);
  // Saved while the run is held. When the run ends, it notes its status in the relationship and
  // must not bring back the schedule that it began with.
  await program.save({ ...profile, name: 'Paused', enabled: false });
  release();
  const [run] = program.syncs.listRuns();
  expect(await program.ended(run!.id)).toMatchObject({ trigger: 'schedule', status: 'completed' });
  expect(program.syncs.listProfiles()).toMatchObject([
    { name: 'Paused', enabled: false, lastRunStatus: 'completed' },
  ]);
  // A day later the run would be due again if the schedule had come back.
  expect(scheduler.tick(new Date(tomorrow.getTime() + 86_400_000))).toBe(0);
});

test('a schedule goes on when the clock was far ahead', async () => {
  await using program = launch();
  await program.save({ ...mirror, enabled: true, scheduleMinutes: 15 });
  const { scheduler } = program.syncs;
  // Notes the next run for a quarter past midnight in 2099.
  expect(scheduler.tick(new Date('2099-01-01'))).toBe(1);
  await program.ended(program.syncs.listRuns()[0]!.id);
  // With the right time again, the wait is far longer than the 15 minutes of the schedule. Such a
  // wait counts as due, or nothing would run until 2099.
  expect(scheduler.tick()).toBe(1);
});

test('a read-only destination refuses runs, and a scheduled one says so', async () => {
  await using program = launch();
  const { id } = await program.save({ ...mirror, enabled: true, scheduleMinutes: 15 });
  program.workbench.profiles.setReadOnly('bob', true);
  const refusal = { success: false, code: 'READ_ONLY_PROFILE', role: 'destination', profile: 'bob' };
  expect(await program.syncApi.crossProfileSyncStart(id)).toMatchObject(refusal);
  // The start is refused, so it does not count as a run. The reason stays in the relationship,
  // where the user can find it.
  expect(program.syncs.scheduler.tick(new Date(Date.now() + 86_400_000))).toBe(0);
  expect(program.syncs.listProfiles()).toMatchObject([
    { lastError: expect.stringContaining('is read-only') },
  ]);
  expect(program.syncs.listRuns()).toEqual([]);
});

test('what earlier versions have saved is taken over', async () => {
  const folder = temporaryFolder();
  // Both lack most of what is stored today. The run is noted as deleting, but no program is at
  // work on it any more, so it has to come back as interrupted.
  const [profile, run] = [
    { id: 'sync_1', name: 'Old' },
    { id: 'sync_run_1', profileId: 'sync_1', status: 'deleting' },
  ];
  const former = { version: 1, profiles: [profile, { id: 'sync_2', name: 'alike' }], runs: [run] };
  writeFileSync(join(folder, 'cross-profile-sync-v1.json'), JSON.stringify(former));
  await using program = launch(folder);
  // Sorted without regard to capitals: by their character codes, Old would come before alike.
  expect(program.syncs.listProfiles().map(({ name }) => name)).toEqual(['alike', 'Old']);
  expect(program.syncs.listRuns('sync_1')).toMatchObject([{ id: 'sync_run_1', status: 'interrupted' }]);
});

test('a preview changes nothing, and does not wait for the network', async () => {
  await put('photos', 'a/1');
  await using program = launch();
  const { id: profileId } = await program.save(mirror);
  const preview = () => program.syncApi.crossProfileSyncPreview({ profileId });
  expect(await preview()).toMatchObject({ success: true, plan: { profileId, copyObjects: 1 } });
  const reconnect = await aws.disconnect();
  // A run would wait here. A preview has somebody waiting for its answer, so it fails at once.
  expect(await preview()).toMatchObject({
    success: false,
    error: expect.stringContaining('Check the network'),
  });
  await reconnect();
});

test('a folder of which a part is still on its way is not mirrored', async () => {
  // 1 is missing in the source, so a mirror would take it for deleted and remove it from the
  // backup.
  await put('photos', 'old/2');
  for (const key of ['1', '2']) await put('backup', key);
  await using program = launch();
  program.work.register(halfMove);
  const { id } = await program.save({ ...mirror, source: { ...mirror.source, prefix: 'old' } });
  expect(await program.syncApi.crossProfileSyncPreview({ profileId: id })).toMatchObject(refusalOfHalfMove);
  // The run is refused as well as the preview, so the backup keeps both objects.
  expect(await program.run(id)).toMatchObject({ status: 'failed', error: refusalOfHalfMove.error });
  expect(await keysIn('backup')).toEqual(['1', '2']);
});

test('a new mirror waits until all has arrived that is being moved to its destination', async () => {
  await using program = launch();
  program.work.register(halfMove);
  const destination = { accountId: 'ada', bucket: 'photos', prefix: 'new/2027/' };
  expect(await program.syncApi.crossProfileSyncSaveProfile({ ...mirror, destination })).toMatchObject(
    refusalOfHalfMove,
  );
  // An update deletes nothing, so it can be saved in the meantime. To make a mirror of it
  // afterwards is refused like a new one.
  const { id } = await program.save({ ...mirror, destination, mode: 'update' });
  expect(await program.syncApi.crossProfileSyncSaveProfile({ ...mirror, id, destination })).toMatchObject(
    refusalOfHalfMove,
  );
});
