/*
 * Checks how single Block Public Access flags are merged, compared, refused and removed, with a
 * session against a local AWS. block writes through the session's API, and found reads what the
 * bucket really holds through a separate client.
 */
import { GetPublicAccessBlockCommand } from '@aws-sdk/client-s3';
import type { PublicAccessBlock } from '@corvane/bridge/permissions/publicAccessBlock.ts';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestPermissions } from '../testPermissions.ts';

const photos = { bucketName: 'photos' };
const all = {
  BlockPublicAcls: true,
  IgnorePublicAcls: true,
  BlockPublicPolicy: true,
  RestrictPublicBuckets: true,
};
let session: TestPermissions;

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
beforeEach(() => {
  session = new TestPermissions(aws.credentials);
});
afterEach(() => session[Symbol.dispose]());

/**
 * seen is what the caller believes the bucket has; null, the default, stands for no setting.
 */
const block = (config: PublicAccessBlock, seen: PublicAccessBlock | null = null) =>
  session.api.putPublicAccessBlock({ ...photos, config, seen });
const found = async () => {
  const reply = await aws.client().send(new GetPublicAccessBlockCommand({ Bucket: 'photos' }));
  return reply.PublicAccessBlockConfiguration;
};

test('one flag can be changed, and the others stay', async () => {
  expect(await block({ BlockPublicPolicy: true })).toEqual({ success: true });
  expect(await found()).toEqual({
    BlockPublicAcls: false,
    IgnorePublicAcls: false,
    BlockPublicPolicy: true,
    RestrictPublicBuckets: false,
  });
  expect(await block(all, { BlockPublicPolicy: true })).toEqual({ success: true });
  // A flag given as undefined counts as left out, so BlockPublicAcls stays true and only
  // BlockPublicPolicy goes off.
  expect(await block({ BlockPublicPolicy: false, BlockPublicAcls: undefined }, all)).toEqual({
    success: true,
  });
  expect(await found()).toEqual({ ...all, BlockPublicPolicy: false });
});

test('flags that are all off count as none, but can be removed', async () => {
  const off = Object.fromEntries(Object.keys(all).map((flag) => [flag, false]));
  await block(all);
  await block(off, all);
  // The bucket now holds a setting with four times false, which is not the same as having none.
  expect(await found()).toEqual(off);
  expect(await session.api.deletePublicAccessBlock({ ...photos, confirm: true })).toEqual({ success: true });
  expect(await session.api.getPublicAccessBlock(photos)).toEqual({ success: true, config: null });
  // The bucket has no setting by now, yet seen with all flags off still matches it.
  expect(await block({ BlockPublicAcls: true }, off)).toEqual({ success: true });
});

// The last two are a name with a small first letter and a string in place of a boolean.
test.each([undefined, 'all', { blockPublicAcls: true }, { ...all, BlockPublicPolicy: 'false' }])(
  'the flags %j are refused, as S3 would take them for others',
  async (config) => {
    expect(await block(config as never)).toMatchObject({ success: false, code: 'InvalidParameter' });
    expect(aws.requests()).toEqual([]);
  },
);

test('the setting goes only when the user has confirmed that', async () => {
  await block(all);
  // Values that are merely truthy, such as 1 and 'true', do not confirm either.
  for (const confirm of [undefined, false, 1, 'true'] as never[])
    expect(await session.api.deletePublicAccessBlock({ ...photos, confirm })).toEqual({
      success: false,
      error:
        'This will remove all public access block settings, potentially making the bucket publicly accessible. Pass confirm: true to proceed.',
      code: 'ConfirmationRequired',
    });
  expect(await found()).toEqual(all);
});
