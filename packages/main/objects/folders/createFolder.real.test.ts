/*
 * Creates folders through the session's API against a test S3 server and checks what is in the
 * bucket afterwards. The same steps run for two kinds of server, the second of which refuses
 * conditional writes with a 501.
 */
import {
  CreateBucketCommand,
  GetObjectCommand,
  ListObjectsV2Command,
  PutObjectCommand,
} from '@aws-sdk/client-s3';
import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestObjects } from '../testObjects.ts';

const aws = await startAwsForTests();

const taken = {
  success: false,
  code: 'DestinationExists',
  error: 'There is already an object named "precious/". Choose another name for the folder.',
};

test.each([
  ['AWS', {}],
  ['a server that refuses to know conditions', { status: 501, code: 'NotImplemented' }],
])('makes folders and replaces nothing at %s', async (place, fault) => {
  await aws.erase();
  const Bucket = 'photos';
  const client = aws.client();
  await client.send(new CreateBucketCommand({ Bucket }));
  await client.send(new PutObjectCommand({ Bucket, Key: 'precious/', Body: 'content' }));
  // Strikes the PutObject requests that carry `if-none-match: *`, so an unconditional write would
  // still get through.
  aws.fault({ operation: 'PutObject', headers: { 'if-none-match': '*' } }, fault);
  using session = new TestObjects(aws.credentials, place === 'AWS' ? undefined : aws.endpoint);
  const create = (folderKey: string) => session.api.createFolder({ bucketName: ' photos ', folderKey });

  expect(await create('a/ new ')).toEqual({ success: true });
  // Making the folder again succeeds, because what is there is an empty marker; "precious/" holds
  // seven bytes and is refused.
  expect(await create('a/ new /')).toEqual({ success: true });
  expect(await create('precious')).toEqual(taken);
  const { Contents } = await client.send(new ListObjectsV2Command({ Bucket }));
  expect(Contents).toMatchObject([{ Key: 'a/ new /', Size: 0 }, { Key: 'precious/' }]);
  const { Body } = await client.send(new GetObjectCommand({ Bucket, Key: 'precious/' }));
  expect(await Body!.transformToString()).toBe('content');

  session.signOut();
  // An empty key would be refused as well, so this shows that the sign-in is checked first.
  expect(await create('')).toEqual({
    success: false,
    code: 'NotLoggedIn',
    error: 'S3 client not initialised. Please login first.',
  });
});
