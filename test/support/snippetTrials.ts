/*
 * Tries programs for S3 operations against a local AWS and checks the effect on the server, not
 * just the reported success. `fillPhotos` has to run first, since both trials rely on its objects
 * and its policy. The caller supplies the function that runs a program, and the trials compare the
 * bucket's contents or policy before and after it. The bucket trial goes last, because it ends
 * with the bucket deleted.
 */
import {
  CreateBucketCommand,
  DeleteObjectCommand,
  GetBucketPolicyCommand,
  GetObjectCommand,
  ListBucketsCommand,
  ListObjectsV2Command,
  PutBucketPolicyCommand,
  PutObjectCommand,
} from '@aws-sdk/client-s3';
import { expect } from 'vitest';
import type { LocalAws } from '../aws/index.ts';

const Bucket = 'photos';
/** Ends a text, a comment or a line in one language or another. Its folder is called by a star. */
export const oddFile = `it's "a" \\ \${x} {y}\n\u2028 \u{1f600}.txt`;
export const oddKey = `*/${oddFile}`;
/** What the programs upload. */
export const sampleText = 'Sample upload content from Corvane sandbox.\n';

/**
 * Stands in the policy before the programs run, so that a program which overwrites the policy
 * instead of adding to it is noticed.
 */
const statement = {
  Sid: 'Keep',
  Effect: 'Deny',
  Principal: '*',
  Action: 's3:PutObject',
  Resource: `arn:aws:s3:::${Bucket}/locked/*`,
};

/** Runs the program for an operation. */
type RunOperation = (operation: string) => Promise<{ success: boolean; output: string }>;

/** Makes the bucket that the programs are tried on, with an odd file and others beside it. */
export async function fillPhotos(aws: LocalAws): Promise<void> {
  const client = aws.client();
  await client.send(new CreateBucketCommand({ Bucket }));
  for (const Key of [oddKey, '*/other.txt', 'x.txt'])
    await client.send(new PutObjectCommand({ Bucket, Key, Body: `of ${Key}` }));
  // The older version and the Id differ from what a newly written policy would likely have, and
  // the trial expects both to survive.
  const Policy = JSON.stringify({ Version: '2008-10-17', Id: 'ours', Statement: [statement] });
  await client.send(new PutBucketPolicyCommand({ Bucket, Policy }));
}

/** The content of each object. */
async function contents(aws: LocalAws): Promise<Record<string, string>> {
  const client = aws.client();
  const { Contents = [] } = await client.send(new ListObjectsV2Command({ Bucket }));
  const read = Contents.map(async ({ Key }) => {
    const { Body } = await client.send(new GetObjectCommand({ Bucket, Key }));
    return [Key, await Body!.transformToString()];
  });
  return Object.fromEntries(await Promise.all(read));
}

/** Tries what is offered for an object, and asks the server after each whether it did that and nothing else. */
export async function tryObjectOperations(
  aws: LocalAws,
  run: RunOperation,
  openLink = async (link: string) => (await fetch(link)).text(),
): Promise<void> {
  // Compares the output with an empty text in place of checking a flag, so a failing test shows
  // what the program printed.
  const succeed = async (operation: string) => {
    const { success, output } = await run(operation);
    expect(success ? '' : output, operation).toBe('');
    return output;
  };
  const before = await contents(aws);
  await succeed('getObject');
  const link = /http\S+/.exec(await succeed('getObjectUrl'))![0];
  // Opening the link has to give the odd file's own text, which shows that its key was escaped
  // correctly.
  expect(await openLink(link)).toBe(before[oddKey]);
  expect(await contents(aws)).toEqual(before);

  for (const [operation, made] of [
    ['putObject', sampleText],
    ['copyObject', before[oddKey]],
  ]) {
    // Taken afresh in each round, because the object of the former round stays. From the three
    // objects of `fillPhotos`, the upload makes four and the copy five.
    const earlier = await contents(aws);
    await succeed(operation!);
    const { ...later } = await contents(aws);
    // Exactly one new key is expected. If a program overwrote an existing object instead, `added`
    // would be undefined and the next check would fail.
    const [added, ...more] = Object.keys(later).filter((key) => !(key in earlier));
    expect([later[added!], more]).toEqual([made, []]);
    delete later[added!];
    // Without the new object, the rest must be as it was, contents included.
    expect(later).toEqual(earlier);
  }
  // Sets the odd file apart beforehand, so that `left` is what must remain after the deletion.
  const { [oddKey]: deleted, ...left } = await contents(aws);
  expect(deleted).toBeDefined();
  await succeed('deleteObject');
  expect(await contents(aws)).toEqual(left);
}

/** Tries what is offered for a bucket in the same way. */
export async function tryBucketOperations(aws: LocalAws, run: RunOperation): Promise<void> {
  const client = aws.client();
  const policy = async () => {
    const { Policy } = await client.send(new GetBucketPolicyCommand({ Bucket }));
    return JSON.parse(Policy!);
  };
  const buckets = async () => {
    const { Buckets = [] } = await client.send(new ListBucketsCommand());
    return Buckets.map(({ Name }) => Name!);
  };
  const before = await contents(aws);
  const listed = await run('listBucketObjects');
  expect(listed).toMatchObject({ success: true, output: expect.stringContaining('*/other.txt') });

  expect(await run('putBucketPolicy')).toMatchObject({ success: true });
  // The existing statement has to be kept beside the new one, in either order.
  expect(await policy()).toEqual({
    Version: '2008-10-17',
    Id: 'ours',
    Statement: expect.arrayContaining([
      statement,
      expect.objectContaining({ Sid: 'DenyOutdatedTls', Effect: 'Deny' }),
    ]),
  });
  // `arrayContaining` tolerates extra statements, so the count is checked separately.
  expect((await policy()).Statement).toHaveLength(2);
  const printed = await run('getBucketPolicy');
  expect(printed).toMatchObject({ success: true, output: expect.stringContaining('"Keep"') });
  expect(await run('deleteBucketPolicy')).toMatchObject({ success: true });
  await expect(policy()).rejects.toThrow('policy does not exist');

  const others = await buckets();
  expect(await run('createBucket')).toMatchObject({ success: true });
  expect(await buckets()).toHaveLength(others.length + 1);
  // S3 refuses to delete a bucket that still has objects. The program must report that failure and
  // leave the contents alone.
  expect(await run('deleteBucket')).toMatchObject({ success: false });
  expect(await contents(aws)).toEqual(before);
  // Empties the bucket through the client, so that the same program can now succeed.
  for (const Key of Object.keys(before)) await client.send(new DeleteObjectCommand({ Bucket, Key }));
  expect(await run('deleteBucket')).toMatchObject({ success: true });
  expect(await buckets()).not.toContain(Bucket);
}
