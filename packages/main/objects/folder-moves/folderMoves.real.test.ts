import {
  CopyObjectCommand,
  DeleteObjectCommand,
  HeadObjectCommand,
  ListObjectsV2Command,
  PutObjectCommand,
} from '@aws-sdk/client-s3';
import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import type { createObjectMover } from './moveObject.ts';
import { TestFolderMoves } from './testFolderMoves.ts';

const bucketName = 'photos';
const aws = await startAwsForTests({ bucket: { Bucket: bucketName } });
const put = async (keys: string[]) =>
  await Promise.all(
    keys.map((Key) => aws.client().send(new PutObjectCommand({ Bucket: bucketName, Key, Body: 'x' }))),
  );
const list = async () =>
  (await aws.client().send(new ListObjectsV2Command({ Bucket: bucketName }))).Contents?.map(({ Key }) => Key);

const smallMover: typeof createObjectMover =
  ({ client, bucketName: Bucket, sourcePrefix, destinationPrefix }) =>
  async (key, prior, note) => {
    const Key = destinationPrefix + key.slice(sourcePrefix.length);
    const { ETag: e, ContentLength: z } = await client.send(new HeadObjectCommand({ Bucket, Key: key }));
    if (prior?.s !== 'verified') {
      note({ k: key, s: 'copying', e, z });
      await client.send(new CopyObjectCommand({ Bucket, Key, CopySource: `${Bucket}/${key}` }));
      note({ k: key, s: 'verified', e, z, v: 'etag' });
    }
    await client.send(new DeleteObjectCommand({ Bucket, Key: key }));
    note({ k: key, s: 'deleted', e, z, v: 'etag' });
  };

test('moves a folder', async () => {
  await put(['a/1', 'a/2', 'a/b/3', 'ab']);
  using moves = new TestFolderMoves(temporaryFolder(), smallMover, aws.credentials);
  const { id } = await moves.start(bucketName, 'a/', 'z/');
  await expect.poll(async () => (await moves.list())[0]).toMatchObject({ id, status: 'completed' });
  expect(await list()).toEqual(['ab', 'z/1', 'z/2', 'z/b/3']);
  expect((await moves.list())[0]?.counters).toMatchObject({ deleted: 3, verifiedEtag: 3, bytesMoved: 3 });
});
