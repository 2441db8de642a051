/*
 * Moves 300 small objects between two folders while requests fail or are cut off at random. It
 * then checks that just the two objects whose requests never succeed stay behind, and that a retry
 * without faults moves these too.
 */
import { ListObjectsV2Command, PutObjectCommand } from '@aws-sdk/client-s3';
import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { inLanes } from '../../async/inLanes.ts';
import { TestFolderMoves } from './testFolderMoves.ts';

const bucketName = 'photos';
const aws = await startAwsForTests({ bucket: { Bucket: bucketName } });

/**
 * Each object's content is its own name, so the checksums differ and swapped contents would show
 * in the comparison.
 */
const names = Array.from({ length: 300 }, (_, index) => `${index}.jpg`);

/** The names in a folder, with their content's checksums. */
async function list(Prefix: string): Promise<Record<string, string | undefined>> {
  // One request is enough, as S3 lists up to 1000 keys at once and there are 300.
  const { Contents = [] } = await aws.client().send(new ListObjectsV2Command({ Bucket: bucketName, Prefix }));
  return Object.fromEntries(Contents.map(({ Key = '', ETag }) => [Key.slice(Prefix.length), ETag]));
}

test('on a bad line each object is moved, or is still in its folder and listed with its reason', async () => {
  await inLanes(8, names, (name) =>
    aws.client().send(new PutObjectCommand({ Bucket: bucketName, Key: `a/${name}`, Body: name })),
  );
  const before = await list('a/');
  // These two requests never get through.
  aws.fault({ operation: 'CopyObject', key: 'z/7.jpg' }, { status: 503, code: 'ServiceUnavailable' });
  aws.fault({ operation: 'DeleteObject', key: 'a/8.jpg' }, { cutRequestAfter: 0 });
  // When only the reply is cut, the program cannot tell whether the request was carried out. It
  // must neither lose such an object nor report it as failed.
  aws.fault('CopyObject', { share: 0.05, cutReplyAfter: 0 });
  aws.fault('DeleteObject', { share: 0.05, cutReplyAfter: 0 });
  aws.fault('HeadObject', { share: 0.05, status: 503, code: 'SlowDown' });
  aws.fault('CopyObject', { share: 0.05, seed: 1, cutRequestAfter: 0 });
  aws.fault('ListObjectsV2', { share: 0.3, status: 500, code: 'InternalError' });

  await using program = new TestFolderMoves({
    userDataFolder: temporaryFolder(),
    keys: aws.credentials,
    pageSize: 100,
  });
  const { id } = await program.start(bucketName, 'a/', 'z/');
  await expect.poll(async () => (await program.find(id))?.status, { timeout: 60_000 }).not.toBe('running');
  const { failures, counters } = (await program.find(id))!;
  const [left, moved] = [await list('a/'), await list('z/')];
  // `7.jpg` cannot be copied, and `8.jpg` cannot be deleted after its copy.
  const stuck = ['7.jpg', '8.jpg'];
  expect(Object.keys(left)).toEqual(stuck);
  expect(failures.map(({ key }) => key.slice(2)).sort()).toEqual(stuck);
  expect(counters).toMatchObject({ processed: names.length, deleted: names.length - 2, failed: 2 });
  // Merging both folders gives each name once, even though `8.jpg` may lie in both. Equal
  // checksums show that no content was lost or changed.
  expect({ ...moved, ...left }).toEqual(before);

  // With the faults gone, the retry has only the two stuck objects left to move.
  aws.reset();
  await program.api.prefixMoveRetryFailures(id);
  await expect.poll(async () => (await program.find(id))?.status, { timeout: 60_000 }).toBe('completed');
  expect([await list('a/'), await list('z/')]).toEqual([{}, before]);
}, 120_000);
