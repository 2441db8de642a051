import {
  CreateBucketCommand,
  GetObjectCommand,
  GetObjectTaggingCommand,
  HeadObjectCommand,
  ListObjectsV2Command,
  PutObjectCommand,
  type PutObjectCommandInput,
} from '@aws-sdk/client-s3';
import { beforeEach, describe, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { oddNames } from '../../testNames.ts';
import { beginTestRun, type TestRun, transfer } from './testTransfers.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'originals' } });
beforeEach(() => aws.client().send(new CreateBucketCommand({ Bucket: 'copies' })));

const put = (Key: string, Body: string | Buffer, more: Partial<PutObjectCommandInput> = {}) =>
  aws.client().send(new PutObjectCommand({ Bucket: 'originals', Key, Body, ...more }));
const read = async (Bucket: string, Key: string) => {
  const { Body } = await aws.client().send(new GetObjectCommand({ Bucket, Key }));
  return await Body!.transformToString();
};
/** What is in a bucket, by key. */
const contents = async (Bucket: string) => {
  const { Contents = [] } = await aws.client().send(new ListObjectsV2Command({ Bucket }));
  const entries = Contents.map(async ({ Key = '' }) => [Key, await read(Bucket, Key)]);
  return Object.fromEntries(await Promise.all(entries));
};

const limits = { singleCopyLimit: 6 * 1024 ** 2, smallest: 5 * 1024 ** 2, mostParts: 100 };

describe.each([
  ['direct', 'AWS'],
  ['relay', 'AWS'],
  ['direct', "a server of one's own"],
  ['relay', "a server of one's own"],
] as const)('%s at %s', (route, place) => {
  const begin = (more: TestRun = {}) => {
    const account = { ...aws.credentials, ...(place !== 'AWS' && { endpointUrl: aws.endpoint }) };
    return beginTestRun({ source: account, destination: account }, { route, limits, ...more });
  };

  test('an object arrives with all that it has', async () => {
    const Metadata = { by: 'Ada' };
    await put('a', 'text', {
      ContentType: 'text/x',
      Metadata,
      Tagging: 'a=1&b=%20%2B',
      CacheControl: 'no-cache',
    });
    const run = await begin();
    expect(await transfer(run, { key: 'a' })).toMatchObject({ outcome: 'done', states: 'copied' });
    expect(await contents('copies')).toEqual({ a: 'text' });
    const copy = { Bucket: 'copies', Key: 'a' };
    expect(await aws.client().send(new HeadObjectCommand(copy))).toMatchObject({
      ContentType: 'text/x',
      CacheControl: 'no-cache',
      Metadata: { by: 'Ada', 'mirelo-source-size': '4' },
    });
    const { TagSet } = await aws.client().send(new GetObjectTaggingCommand(copy));
    expect(TagSet).toEqual([
      { Key: 'a', Value: '1' },
      { Key: 'b', Value: ' +' },
    ]);
    expect(run.warnings).toEqual([]);
  });

  test('names arrive as they are', async () => {
    const run = await begin({ job: { operation: 'move' } });
    await Promise.all(oddNames.map((name) => put(name, name)));
    const ends = await Promise.all(oddNames.map((key) => transfer(run, { key })));
    expect(ends.filter(({ states }) => states !== 'copied removed')).toEqual([]);
    expect(await Promise.all(oddNames.map((name) => read('copies', name)))).toEqual(oddNames);
    expect(await contents('originals')).toEqual({});
  });

  test('a large object goes in parts', async () => {
    const content = Buffer.alloc(12 * 1024 ** 2, 'large');
    await put('a', content, { Tagging: 'a=1' });
    const run = await begin({ job: { operation: 'move' } });
    expect(await transfer(run, { key: 'a' })).toMatchObject({
      outcome: 'done',
      states: 'upload part part part copied removed',
    });
    expect(await contents('copies')).toEqual({ a: content.toString() });
  });
});
