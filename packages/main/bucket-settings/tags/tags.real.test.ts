import { PutObjectCommand } from '@aws-sdk/client-s3';
import type { Tag } from '@corvane/bridge/bucket-settings/tags.ts';
import { beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestBucketSettings } from '../testBucketSettings.ts';

const photo = { bucketName: 'photos', key: 'a.png' };

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
beforeEach(async () => {
  await aws.client().send(new PutObjectCommand({ Bucket: 'photos', Key: 'a.png' }));
});

test.each([
  ['object', 10, 'getObjectTagging', 'putObjectTagging', 'deleteObjectTagging'],
  ['bucket', 50, 'getBucketTagging', 'putBucketTagging', 'deleteBucketTagging'],
] as const)('an %s has up to %i tags, in their order', async (owner, most, read, write, remove) => {
  using session = new TestBucketSettings(aws.credentials);
  const { api } = session;
  const done = { success: true };
  const tags: Tag[] = Array.from({ length: most + 1 }, (_, index) => ({
    key: `Größe ${index}`,
    value: index ? 'a+b=c' : '',
  }));
  expect(await api[read](photo)).toEqual({ success: true, tags: [] });
  expect(await api[write]({ ...photo, tags: tags.slice(1) })).toEqual(done);
  expect(await api[read](photo)).toEqual({ success: true, tags: tags.slice(1) });
  expect(await api[write]({ ...photo, tags: tags.slice(0, 1) })).toEqual(done);
  expect(await api[read](photo)).toEqual({ success: true, tags: tags.slice(0, 1) });

  expect(await api[write]({ ...photo, tags })).toEqual({
    success: false,
    error: `Too many tags (${most + 1}). AWS allows a maximum of ${most} tags per ${owner}.`,
    code: 'TagLimitExceeded',
  });
  const { tags: _, ...withoutTags } = { ...photo, tags };
  expect(await api[write](withoutTags as never)).toMatchObject({ code: 'ValidationError' });
  expect(await api[read](photo)).toEqual({ success: true, tags: tags.slice(0, 1) });

  expect(await api[remove](photo)).toEqual(done);
  expect(await api[read](photo)).toEqual({ success: true, tags: [] });
  session.signOut();
  expect(await api[read](photo)).toMatchObject({ success: false, code: 'NotLoggedIn' });
});

test('tags of an object without a name are not those of its bucket', async () => {
  using session = new TestBucketSettings(aws.credentials);
  const tags = [{ key: 'a', value: '1' }];
  await session.api.putBucketTagging({ ...photo, tags });
  for (const key of ['', undefined, [], ['']] as string[]) {
    expect(await session.api.deleteObjectTagging({ ...photo, key })).toMatchObject({ success: false });
    expect(await session.api.putObjectTagging({ ...photo, key, tags: [] })).toMatchObject({ success: false });
  }
  expect(await session.api.getBucketTagging(photo)).toEqual({ success: true, tags });
});
