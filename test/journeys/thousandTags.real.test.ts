/*
 * Tags many objects at once through the app's bulk api and compares what it reports with what the
 * storage holds. The first test does so in two Regions over a line with seeded faults, the second
 * breaks off a run by a change of the signed-in account. All tests share one local AWS, whose
 * faults and contents are cleared before each. Objects are prepared and looked at by clients of
 * the test itself, outside the app.
 */
import {
  CreateBucketCommand,
  GetObjectTaggingCommand,
  PutObjectCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import type { BulkReply } from '@corvane/bridge/bucket-settings/bulk.ts';
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { inLanes } from '../../packages/main/async/inLanes.ts';
import { type Fault, type LocalAws, type Match, startLocalAws } from '../aws/index.ts';
import { launchApp } from '../support/launchApp.ts';

/** Chooses the faults: with another CORVANE_TEST_SEED there are others. */
const seed = Number(process.env.CORVANE_TEST_SEED ?? 1);
/**
 * A second account that the local AWS accepts. The access key recorded with each request tells
 * whose request it was.
 */
const bob = { accessKeyId: 'AKIACORVANEBOB', secretAccessKey: 'bob+secret/for+corvane/tests+only' };

let aws: LocalAws;
let storage: S3Client;
beforeAll(async () => {
  aws = await startLocalAws({ accessKeys: [bob] });
  storage = aws.client();
});
beforeEach(async () => {
  aws.reset();
  await aws.erase();
});
afterAll(() => aws.stop());

const open = () => launchApp({ env: { ...aws.env, CORVANE_DEMO_SESSION: '1' } });

/** What goes wrong, and with which share of the requests. */
const faults: [match: Match, fault: Fault][] = [
  [
    { operation: 'GetObjectTagging', key: /unreadable/ },
    { status: 403, code: 'AccessDenied' },
  ],
  [
    { operation: 'PutObjectTagging', key: /refused/ },
    { status: 403, code: 'AccessDenied' },
  ],
  // Each answer is lost after the commit.
  [{ operation: 'PutObjectTagging', key: /unheard/ }, { cutReplyAfter: 0 }],
  [{}, { share: 0.02, status: 503, code: 'SlowDown' }],
  [{}, { share: 0.02, status: 500, code: 'InternalError' }],
  [{}, { share: 0.05, delay: 200 }],
  [{}, { share: 0.04, cutRequestAfter: 0 }],
  [{}, { share: 0.04, cutReplyAfter: 0 }],
];

/** Makes a bucket with objects, each with a tag of its own. */
async function fill(Bucket: string, keys: string[], region = aws.region): Promise<void> {
  const client = aws.client({ region });
  // S3 takes no location for its default Region, so it is only given for another one. The cast
  // just satisfies the type of the SDK, and the value is the Region that was passed in.
  const CreateBucketConfiguration =
    region === aws.region ? undefined : { LocationConstraint: region as 'eu-west-1' };
  await client.send(new CreateBucketCommand({ Bucket, CreateBucketConfiguration }));
  await inLanes(8, keys, (Key) =>
    client.send(new PutObjectCommand({ Bucket, Key, Body: 'text', Tagging: 'owner=ann' })),
  );
}

/**
 * The storage may list tags in another order than they were set. Sorted and joined they make one
 * comparable text, such as `env=live owner=ann`.
 */
async function tagsOf(Bucket: string, Key: string): Promise<string> {
  const { TagSet = [] } = await storage.send(new GetObjectTaggingCommand({ Bucket, Key }));
  const tags = TagSet.map((tag) => `${tag.Key}=${tag.Value}`);
  return tags.sort().join(' ');
}

/**
 * A reply without `failed` means that the run as a whole was turned down. Throwing its error shows
 * the reason, where a later comparison would only show a missing count.
 */
function outcomeOf(reply: BulkReply) {
  if (!('failed' in reply)) throw new Error(reply.error);
  return reply;
}

const isToFail = (key: string) => /unreadable|refused/.test(key);
const numbered = (count: number) => Array.from({ length: count }, (_, index) => String(index));

it('tags 1,000 objects across a bad line, or says of which not and why', async () => {
  const kinds = ['unreadable', 'refused', 'unheard'];
  // Every 25th key gets a kind in turn: 0 is `unreadable 0`, 25 is `refused 25`, 50 is `unheard
  // 50`, and 75 starts over. That makes 20 of the 500 keys, and the faults pick them by these
  // words.
  const keys = numbered(500).map((name, index) => (index % 25 ? name : `${kinds[index % 3]} ${name}`));
  // Filling goes on while the app starts, but has to be over before the faults are set, or they
  // would hit the preparation too.
  const filled = Promise.all([fill('near', keys), fill('far', keys, 'eu-west-1')]);
  await using app = await open();
  await filled;
  // Each fault gets a seed of its own, so that those with a share do not all strike the same
  // requests.
  faults.forEach(([match, fault], index) => void aws.fault(match, { ...fault, seed: seed + index }));
  const merge = async (bucketName: string) => {
    const request = { bucketName, keys, addTags: [{ key: 'env', value: 'live' }] };
    return outcomeOf(await app.page.evaluate((request) => api.bulkTagging.merge(request), request));
  };
  // Both runs are under way at once. The faults are taken away only when both have ended, so that
  // the checks below read over a good line.
  const outcomes = { near: merge('near'), far: merge('far') };
  await Promise.all(Object.values(outcomes));
  aws.reset();

  const wrong: string[] = [];
  for (const [bucketName, outcome] of Object.entries(outcomes)) {
    const { failed, successCount } = await outcome;
    // As a map holds each key once, the sum only comes to 500 if no object is reported twice or
    // forgotten.
    const reasons = new Map(failed.map(({ key, error }) => [key, error]));
    expect(reasons.size + successCount).toBe(keys.length);
    await inLanes(8, keys, async (key) => {
      const reason = reasons.get(key);
      const tags = await tagsOf(bucketName, key);
      const wanted = reason === undefined ? 'env=live owner=ann' : 'owner=ann';
      // Tags and report have to agree: without a reason both tags are there, with one only the old
      // tag. So an `unheard` write, which was made although its answer got lost, must not be
      // reported as failed. A reason must not be empty, keys that are to fail need one, and others
      // must not have been denied.
      if (tags !== wanted || reason === '' || (isToFail(key) ? !reason : reason === 'AccessDenied'))
        wrong.push(`${bucketName}/${key}: ${tags}, ${reason ?? 'done'}`);
    });
    // The client tries three times, which is not always enough.
    expect(failed.filter(({ key }) => !isToFail(key)).length).toBeLessThan(10);
  }
  expect(wrong, `CORVANE_TEST_SEED=${seed} repeats this`).toEqual([]);
});

it('ends a run at once when somebody else signs in, or the user signs out', async () => {
  await using app = await open();
  const keys = numbered(1000);
  // Only 28 of the 1,000 objects exist, as no more than 28 writes get as far as the storage before
  // the run is ended.
  await fill('photos', keys.slice(0, 28));
  const request = { bucketName: 'photos', keys, tags: [{ key: 'env', value: 'live' }] };
  const leave = {
    signIn: () =>
      app.page.evaluate((keys) => api.loginWithCredentials({ ...keys, regionType: 'us-east-1' }), bob),
    signOut: () => app.page.evaluate(() => api.logoutSession()),
  };
  // The order matters: the first round leaves Bob signed in, so the writes of the second have to
  // carry his key.
  for (const [way, accessKeyId, reason] of [
    ['signIn', aws.credentials.accessKeyId, 'Connection changed during the operation.'],
    ['signOut', bob.accessKeyId, 'Stopped because you signed out.'],
  ] as const) {
    // Also drops the requests recorded so far, without which the second round would count those of
    // the first.
    aws.reset();
    // 20 of the first 28 are answered, and then nothing moves any more.
    aws.fault('PutObjectTagging', { after: 20, delay: new Promise(() => {}) });
    const run = app.page.evaluate((request) => api.bulkTagging.set(request), request);
    // Waits until 8 writes hang beside the 20 answered ones. Leaving earlier would make the counts
    // below depend on chance.
    await expect.poll(() => aws.requests('PutObjectTagging').length).toBe(28);
    expect(await leave[way]()).toMatchObject({ success: true });
    const { successCount, failed } = outcomeOf(await run);
    // Of the 980 failed ones 8 were sent without an answer, so nobody knows whether they were
    // made, and 972 were never sent.
    expect([successCount, failed.length]).toEqual([20, 980]);
    expect(failed.filter(({ error }) => !error.startsWith(reason))).toEqual([]);
    // Nobody has waited until the client gives them up.
    expect(failed.filter(({ error }) => error.endsWith('this change may still be made.'))).toHaveLength(8);
    // Still 28 after the end of the run: nothing more was sent, and no write went out under the
    // key of the account that came after.
    const writes = aws.requests('PutObjectTagging').map((write) => write.accessKeyId);
    expect(writes).toEqual(Array(28).fill(accessKeyId));
  }
});
