/*
 * Checks that a move is refused when its destination lies where a mirror deletes whatever its own
 * source lacks, since the moved object would then be lost on both sides. A job that failed before
 * the mirror existed comes first, so that retrying it can be tested as well as preflight and
 * start. A copy to the same place goes ahead with a warning.
 */
import { CreateBucketCommand, HeadObjectCommand, PutObjectCommand } from '@aws-sdk/client-s3';
import type { CrossProfileTransferRequest } from '@corvane/bridge/cross-profile/transferJob.ts';
import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { TestSyncs } from '../testSyncs.ts';

const aws = await startAwsForTests();

test('nothing is moved to where a mirror would delete the last copy, and who copies there is told', async () => {
  for (const Bucket of ['photos', 'backup']) await aws.client().send(new CreateBucketCommand({ Bucket }));
  const letter = { Bucket: 'photos', Key: 'letters/1' };
  await aws.client().send(new PutObjectCommand({ ...letter, Body: 'x' }));
  const accounts = { ada: aws.credentials, bob: aws.credentials };
  await using program = new TestSyncs({ userDataFolder: temporaryFolder(), accounts });
  const transfer = (request: Partial<CrossProfileTransferRequest>): CrossProfileTransferRequest => ({
    operation: 'move',
    strategy: 'auto',
    source: { accountId: 'ada', bucket: 'photos', prefix: 'letters/' },
    destination: { accountId: 'ada', bucket: 'backup', prefix: 'a/letters/' },
    ...request,
  });
  // It has failed before there was a mirror.
  aws.fault({ operation: 'CopyObject' }, { status: 403, code: 'AccessDenied' });
  // The direct strategy is asked for so that the job meets the refused CopyObject; its one object
  // fails and stays at the source.
  const before = await program.start(transfer({ strategy: 'direct' }));
  await program.transfers.waitFor(before.id);
  expect(await program.find(before.id)).toMatchObject({ failedObjects: 1 });
  aws.reset();

  // The mirror covers all of a/, so letters/1 would arrive as a/letters/1, which has no
  // counterpart under trips/.
  await program.save({
    name: 'Trips',
    source: { accountId: 'ada', bucket: 'photos', prefix: 'trips' },
    destination: { accountId: 'bob', bucket: 'backup', prefix: 'a' },
    mode: 'mirror',
  });
  const reason = 'The mirror “Trips” deletes in s3://backup/a/ what is not in s3://photos/trips/';
  const refusal = { success: false, error: expect.stringContaining(reason) };
  // A whole prefix and a choice of keys must both be refused.
  for (const request of [transfer({}), transfer({ keys: ['letters/1'] })]) {
    expect(await program.api.crossProfileTransferPreflight(request)).toMatchObject(refusal);
    expect(await program.api.crossProfileTransferStart(request)).toMatchObject(refusal);
  }
  // The job was accepted before there was a mirror, so the retry has to look again.
  expect(await program.api.crossProfileTransferRetryFailures(before.id)).toMatchObject(refusal);
  // This throws if any of the refused moves has deleted the original.
  await aws.client().send(new HeadObjectCommand(letter));

  // The original stays with a copy, so losing the new one costs nothing but the work.
  const copy = transfer({ operation: 'copy' });
  const warnings = expect.arrayContaining([`${reason}: its next run deletes these copies again.`]);
  expect(await program.api.crossProfileTransferPreflight(copy)).toMatchObject({ success: true, warnings });
  expect(await program.start(copy)).toMatchObject({ warnings });
});
