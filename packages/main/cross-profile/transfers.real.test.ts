/*
 * Whole migrations run here from bucket to bucket, and the test judges them by what S3 holds
 * afterwards. `fill` makes a bucket, `look` takes a snapshot of it, a job is started, and `ended`
 * waits until it is over. The snapshot has to come before the start, because a successful job
 * deletes its source. The copies must then equal that snapshot in text, type, notes and tags.
 */
import {
  CreateBucketCommand,
  GetBucketTaggingCommand,
  GetObjectCommand,
  GetObjectTaggingCommand,
  ListObjectsV2Command,
  PutBucketTaggingCommand,
  PutObjectCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import type { CrossProfileTransferJob } from '@corvane/bridge/cross-profile/transferJob.ts';
import { expect, test } from 'vitest';
import { type AccessKey, startLocalAws } from '../../../test/aws/index.ts';
import { startAwsForTests } from '../../../test/support/awsForTests.ts';
import { temporaryFolder } from '../../../test/support/temporaryFolder.ts';
import { inLanes } from '../async/inLanes.ts';
import { listPage } from '../s3/listing/listPage.ts';
import { oddNames } from '../testing/testNames.ts';
import { TestTransfers } from './testTransfers.ts';

/**
 * Two keys of different accounts, so that a transfer can go between owners as well as within one.
 */
const ada: AccessKey = { accessKeyId: 'AKIAADA', secretAccessKey: 'ada', account: '111122223333' };
const bob: AccessKey = { accessKeyId: 'AKIABOB', secretAccessKey: 'bob', account: '444455556666' };
const aws = await startAwsForTests({ accessKeys: [ada, bob] });
const adas = aws.client({ credentials: ada });
const bobs = aws.client({ credentials: bob });

/** How a transfer has ended. */
async function ended(program: TestTransfers, { id }: CrossProfileTransferJob) {
  // The job is looked up anew at each poll, and once more for the caller, who gets its final
  // counts. The wait is for an end of whatever kind, so each test checks the status itself.
  await expect.poll(async () => (await program.find(id))?.completedAt, { timeout: 200_000 }).toBeDefined();
  return await program.find(id);
}

/** All that a bucket holds, with what its users have noted. */
async function look(client: S3Client, Bucket: string): Promise<Map<string, object>> {
  // Each round lists what follows the last name of the round before. A page without objects has no
  // last name and ends the loop, so even a bucket that fits in one page is listed twice.
  const found = new Map<string, object>();
  let StartAfter: string | undefined;
  do {
    const { Contents = [] } = await listPage(client, { Bucket, StartAfter });
    await inLanes(8, Contents, async ({ Key = '' }) => {
      const { Body, ContentType, Metadata = {} } = await client.send(new GetObjectCommand({ Bucket, Key }));
      const { TagSet } = await client.send(new GetObjectTaggingCommand({ Bucket, Key }));
      // A transfer adds metadata of its own to each copy, such as `mirelo-source-size`. The
      // original has none of it, so the two would never be equal if it stayed in.
      const notes = Object.entries(Metadata).filter(([name]) => !name.startsWith('mirelo-'));
      const text = await Body!.transformToString();
      // The lanes can finish in any order, so each object is stored under its name.
      found.set(Key, { text, ContentType, Metadata: Object.fromEntries(notes), TagSet });
    });
    StartAfter = Contents.at(-1)?.Key;
  } while (StartAfter);
  return found;
}

async function fill(client: S3Client, Bucket: string, names: readonly string[]): Promise<void> {
  await client.send(new CreateBucketCommand({ Bucket }));
  // Each text contains its own key, so a copy under the wrong name shows. Type, metadata and tag
  // are set because a copy can lose each of them while its bytes are right.
  await inLanes(8, names, (Key) =>
    client.send(
      new PutObjectCommand({
        Bucket,
        Key,
        Body: `text of ${Key}`,
        ContentType: 'text/plain',
        Metadata: { author: 'Ada' },
        Tagging: 'year=2026',
      }),
    ),
  );
}

// Only the owner of the destination differs: with another account's key the content has to be
// relayed, while “ada too” is a second profile with the same key and lets S3 copy directly.
test.each([
  ['relay', 'bob', bobs],
  ['direct', 'ada too', adas],
])(
  'a move through a storm loses nothing, doubles nothing and counts right: %s',
  async (route, to, theirs) => {
    // Both cases use the same AWS, so the route in the names keeps their buckets apart.
    const [from, copies] = [`${route}-from`, `${route}-to`];
    // There are 75 objects in all, the numbered ones filling up what the odd names leave: 20 odd
    // names, for instance, would be followed by `0.txt` to `54.txt`.
    const names = [
      ...oddNames,
      ...Array.from({ length: 75 - oddNames.length }, (_, index) => `${index}.txt`),
    ];
    await fill(adas, from, names);
    await theirs.send(new CreateBucketCommand({ Bucket: copies }));
    const before = await look(adas, from);
    // With its reply cut at 0, a write or deletion may be done without the program hearing of it.
    // Its next attempt then meets its own work, which it must neither take for somebody else's nor
    // count again.
    for (const operation of ['PutObject', 'CopyObject', 'DeleteObject'])
      aws.fault({ operation }, { cutReplyAfter: 0, share: 0.07, seed: 1 });
    // The cut at 5 falls within each body, as “text of ” alone has 8 characters. A part of an
    // object must not pass for the whole, neither on its way in nor on its way out.
    aws.fault({ operation: 'PutObject' }, { cutRequestAfter: 5, share: 0.07, seed: 2 });
    aws.fault({ operation: 'GetObject' }, { cutReplyAfter: 5, share: 0.07, seed: 3 });
    aws.fault({}, { status: 503, code: 'SlowDown', share: 0.03, seed: 4 });
    aws.fault({}, { delay: 100, share: 0.03, seed: 5 });

    const accounts = { ada, 'ada too': ada, bob };
    await using program = new TestTransfers({ userDataFolder: temporaryFolder(), accounts });
    const job = await program.start({
      operation: 'migrate-bucket',
      strategy: 'auto',
      source: { accountId: 'ada', bucket: from },
      destination: { accountId: to, bucket: copies },
      options: { concurrency: 16, deleteSourceBucketWhenEmpty: true },
    });
    // The job asks for “auto”, so the route is the program's own choice. Exact counts matter here:
    // an object counted again after a retry would give 76 instead of 75.
    expect(await ended(program, job)).toMatchObject({
      status: 'completed',
      resolvedStrategy: route,
      processedObjects: names.length,
      copiedObjects: names.length,
      deletedObjects: names.length,
      failedObjects: 0,
      skippedObjects: 0,
    });
    expect(await look(theirs, copies)).toEqual(before);
    // The source bucket itself has to be gone too, not just its objects.
    await expect(adas.send(new ListObjectsV2Command({ Bucket: from }))).rejects.toThrow(
      'The specified bucket does not exist',
    );
  },
);

test('a bucket goes from AWS to a server under its own name, and back', async () => {
  await using server = await startLocalAws();
  await fill(adas, 'films', oddNames);
  const TagSet = [{ Key: 'team', Value: 'archive' }];
  await adas.send(new PutBucketTaggingCommand({ Bucket: 'films', Tagging: { TagSet } }));
  const before = await look(adas, 'films');
  const accounts = { ada, server: { ...server.credentials, endpointUrl: server.endpoint } };
  await using program = new TestTransfers({ userDataFolder: temporaryFolder(), accounts });
  // The way back can use the name “films” again only because the first job has deleted that
  // bucket. No destination is created here, so each job has to make its own, and one snapshot
  // serves for both directions.
  for (const [from, to, client] of [
    ['ada', 'server', server.client()],
    ['server', 'ada', adas],
  ] as const) {
    const job = await program.start({
      operation: 'migrate-bucket',
      strategy: 'auto',
      source: { accountId: from, bucket: 'films' },
      destination: { accountId: to, bucket: 'films' },
      options: { deleteSourceBucketWhenEmpty: true },
    });
    expect(await ended(program, job)).toMatchObject({
      status: 'completed',
      copiedObjects: oddNames.length,
      deletedObjects: oddNames.length,
    });
    expect(await look(client, 'films')).toEqual(before);
    // `look` sees only objects, so the tags of the bucket itself are asked for separately.
    expect(await client.send(new GetBucketTaggingCommand({ Bucket: 'films' }))).toMatchObject({ TagSet });
  }
});
