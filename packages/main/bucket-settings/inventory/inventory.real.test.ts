/*
 * Tests listing, writing and deleting a bucket's inventories, from the session's api down to the
 * requests that reach the test AWS. A separate client checks what was stored, so a write is not
 * judged by its own answer alone. One test AWS serves all tests here, and before each it is erased
 * and the bucket films is furnished anew, with an inventory named weekly in it. Faults set on it
 * play lost replies, a refused read and a server that ignores part of the query.
 */
import { CreateBucketCommand, GetBucketInventoryConfigurationCommand } from '@aws-sdk/client-s3';
import type { InventoryChoice } from '@corvane/bridge/bucket-settings/inventory.ts';
import { beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { furnishBucket, readSettings } from '../../../../test/support/furnishBucket.ts';
import { TestBucketSettings } from '../testBucketSettings.ts';

const films = { bucketName: 'films' };
const weekly = { ...films, id: 'weekly' };
const destination = { bucket: 'lists' };

const aws = await startAwsForTests();
// Erasing has to come before furnishing, or the new bucket would go as well. A test may therefore
// change films without a thought for the next one.
beforeEach(async () => {
  await aws.erase();
  await furnishBucket(aws.client(), 'films');
});

/**
 * Reads without the api under test, so that fields which the window does not get, such as
 * Encryption, can be compared too.
 */
const found = async (Id: string) => {
  const reply = await aws.client().send(new GetBucketInventoryConfigurationCommand({ Bucket: 'films', Id }));
  return reply.InventoryConfiguration;
};

test('an inventory is created with what is usual, changed and deleted', async () => {
  using session = new TestBucketSettings(aws.credentials);
  const { api } = session;
  const before = await readSettings(aws.client(), 'films');
  const daily = { ...films, id: 'daily' };
  const filter = { prefix: '' };
  expect(
    await api.putBucketInventoryConfiguration({ ...daily, configuration: { destination, filter } }),
  ).toEqual({
    success: true,
  });
  // The filter with an empty prefix is left out instead of stored, and the bare name lists has
  // become an ARN.
  expect(await found('daily')).toEqual({
    Id: 'daily',
    IsEnabled: true,
    IncludedObjectVersions: 'Current',
    Schedule: { Frequency: 'Weekly' },
    Destination: { S3BucketDestination: { Bucket: 'arn:aws:s3:::lists', Format: 'CSV' } },
  });

  // Each value differs from the default that the first write left. The full ARN has to come back
  // as it was given, even though its partition is not that of films.
  const configuration: InventoryChoice = {
    isEnabled: false,
    destination: {
      bucket: 'arn:aws-cn:s3:::lists',
      format: 'ORC',
      prefix: 'of-films',
      accountId: '123456789012',
    },
    schedule: { frequency: 'Daily' },
    filter: { prefix: 'films/' },
    includedObjectVersions: 'All',
    optionalFields: ['Size', 'ETag'],
  };
  expect(await api.putBucketInventoryConfiguration({ ...daily, configuration })).toEqual({ success: true });
  expect(await api.listBucketInventoryConfigurations(films)).toMatchObject({
    success: true,
    configurations: [{ id: 'weekly' }, { id: 'daily', ...configuration }],
    isTruncated: false,
  });
  // Only the way of the token into the query matters here, so the answer is not looked at.
  await api.listBucketInventoryConfigurations({ ...films, continuationToken: 'more' });
  const [, secondPage] = aws.requests('ListBucketInventoryConfigurations');
  expect(secondPage?.query).toMatchObject({ 'continuation-token': 'more' });

  // Just one reply is lost, and the deletion must still count as done. Deleting once more
  // afterwards gives the error for an inventory that is not there.
  aws.fault('DeleteBucketInventoryConfiguration', { cutReplyAfter: 0, times: 1 });
  expect(await api.deleteBucketInventoryConfiguration(daily)).toEqual({ success: true });
  expect(await readSettings(aws.client(), 'films')).toEqual(before);
  expect(await api.deleteBucketInventoryConfiguration(daily)).toMatchObject({ code: 'NoSuchConfiguration' });
});

test('an inventory that is written anew keeps the encryption of its lists', async () => {
  using session = new TestBucketSettings(aws.credentials);
  const before = await found('weekly');
  const write = () =>
    session.api.putBucketInventoryConfiguration({ ...weekly, configuration: { destination } });
  // A write needs the earlier configuration to keep what the window does not know. When that read
  // is refused, the write has to fail and change nothing, or the encryption would be lost.
  const refuse = aws.fault('GetBucketInventoryConfiguration', { status: 403, code: 'AccessDenied' });
  expect(await write()).toMatchObject({ success: false, code: 'AccessDenied' });
  expect(await found('weekly')).toEqual(before);
  refuse();

  // Its answer gets lost, each time.
  aws.fault('PutBucketInventoryConfiguration', { cutReplyAfter: 0 });
  // No write is confirmed by its own reply here, so success has to be learnt in another way.
  expect(await write()).toEqual({ success: true });
  const { Encryption } = before!.Destination!.S3BucketDestination!;
  expect((await found('weekly'))?.Destination?.S3BucketDestination).toEqual({
    Bucket: 'arn:aws:s3:::lists',
    Format: 'CSV',
    Encryption,
  });
});

test('a destination is named in the part of AWS that the bucket is in', async () => {
  using session = new TestBucketSettings(aws.credentials);
  const s3 = aws.client({ region: 'cn-north-1' });
  const place = { LocationConstraint: 'cn-north-1' } as const;
  await s3.send(new CreateBucketCommand({ Bucket: 'maps', CreateBucketConfiguration: place }));
  const maps = { bucketName: 'maps' };
  // The bucket is named without an ARN, so its partition has to come from the Region of maps:
  // lists becomes arn:aws-cn:s3:::lists.
  await session.api.putBucketInventoryConfiguration({ ...maps, id: 'all', configuration: { destination } });
  expect(await session.api.listBucketInventoryConfigurations(maps)).toMatchObject({
    configurations: [{ destination: { bucket: 'arn:aws-cn:s3:::lists' } }],
  });
});

test('a server that does not know inventories gets no change of any', async () => {
  using session = new TestBucketSettings(aws.credentials, aws.endpoint);
  const { api } = session;
  // Without its query, a PUT or DELETE for an inventory is a request to create or delete the
  // bucket itself. The handlers must therefore notice such a server from a read, before they
  // change anything.
  aws.fault({ query: { inventory: '' } }, { ignoreQuery: true });
  const failure = { success: false, code: 'InvalidResponse' };
  expect(await api.listBucketInventoryConfigurations(films)).toMatchObject(failure);
  expect(await api.deleteBucketInventoryConfiguration(weekly)).toMatchObject(failure);
  expect(
    await api.putBucketInventoryConfiguration({ ...weekly, configuration: { destination } }),
  ).toMatchObject(failure);
  expect(aws.requests({ method: /PUT|DELETE/ })).toEqual([]);
});

test('an inventory without an id or a destination is refused', async () => {
  using session = new TestBucketSettings(aws.credentials);
  const { api } = session;
  const refusal = { success: false, code: 'InvalidParameter' };
  expect(await api.deleteBucketInventoryConfiguration({ ...weekly, id: '' })).toMatchObject(refusal);
  expect(await api.putBucketInventoryConfiguration({ ...weekly, configuration: {} as never })).toMatchObject(
    refusal,
  );
  // Both refusals come from the checks of the input, before anything is sent.
  expect(aws.requests()).toEqual([]);
});
