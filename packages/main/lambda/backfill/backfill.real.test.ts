/*
 * Runs backfills against a test AWS and a function that really gets deployed, so what is checked
 * is both the progress told to the window and what reached the function. The function leaves an
 * object under `seen/` for what it is sent, and the tests compare those keys with the ones put
 * under `old/`. A start answers before the work is done, so the tests poll the session's events,
 * or the bucket, until the awaited state shows. Faults that wait on a promise hold calls open,
 * which makes stopping halfway and signing out repeatable.
 */
import { ListObjectsV2Command, PutObjectCommand } from '@aws-sdk/client-s3';
import type { BackfillProgress } from '@corvane/bridge/lambda/backfill.ts';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { makeFunction } from '../../../../test/support/makeFunction.ts';
import { TestLambda } from '../../../../test/support/testLambda.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const s3 = aws.client();
const photos = { bucketName: 'photos', region: 'us-east-1' };
const put = (...keys: string[]) =>
  Promise.all(keys.map((Key) => s3.send(new PutObjectCommand({ Bucket: 'photos', Key, Body: 'hello' }))));
/** Notes each object that it is sent beside it. */
const source = `import { S3Client, PutObjectCommand } from '@aws-sdk/client-s3';
  const s3 = new S3Client();
  export async function handler({ Records: [{ s3: { bucket, object } }] }) {
    const Key = 'seen/' + decodeURIComponent(object.key.replaceAll('+', ' '));
    await s3.send(new PutObjectCommand({ Bucket: bucket.name, Key, Body: String(object.size) }));
  }`;

/**
 * Made anew before each test and disposed after it, so events and running backfills do not pass
 * from one test to the next.
 */
let session: TestLambda;
beforeEach(async () => {
  await makeFunction(s3, { FunctionName: 'note', source });
  session = new TestLambda(aws.credentials);
  onTestFinished(() => session[Symbol.dispose]());
});

const start = (more: object = {}) =>
  session.api.lambdaBuilderStartBackfill({
    ...photos,
    backfillId: 'backfill-1',
    functionName: 'note',
    prefix: 'old/',
    suffix: '.jpg',
    ...more,
  });
/** Functions start slowly on a busy machine. */
const eventually = <Seen>(look: () => Seen | Promise<Seen>) => vi.waitFor(look, 50_000);
const news = () => session.events.map(([, progress]) => progress as BackfillProgress);
/**
 * Polls the newest event until its phase is a final one. Before the first event `last` is
 * undefined and reading `phase` throws, which counts as one more failed look and is tried again.
 */
const seeEnd = () =>
  eventually(() => {
    const last = news().at(-1)!;
    expect(last.phase).toMatch(/done|cancelled|error/);
    return last;
  });
const seen = async () => {
  const { Contents = [] } = await s3.send(new ListObjectsV2Command({ Bucket: 'photos', Prefix: 'seen/' }));
  return Contents.map(({ Key }) => Key);
};

test('sends a function all objects that its trigger would have sent it, and only those', async () => {
  // Two of the five keys count: `old/` ends in a slash, `old/notes.txt` has the wrong suffix and
  // `new/1.jpg` the wrong prefix. The space, the umlaut and the plus sign show whether keys
  // survive the encoding in the event.
  await put('old/', 'old/my photo.jpg', 'old/ü+1.jpg', 'old/notes.txt', 'new/1.jpg');
  const preview = (maxObjects?: number) =>
    session.api.lambdaBuilderPreviewBackfill({ ...photos, prefix: 'old/', suffix: '.jpg', maxObjects });
  const sample = ['old/my photo.jpg', 'old/ü+1.jpg'];
  // Two objects of five bytes each (`hello`) make the 10 bytes.
  expect(await preview()).toEqual({ success: true, count: 2, totalBytes: 10, sample, truncated: false });
  expect(await preview(2)).toMatchObject({ count: 2, truncated: false });
  // A limit of 0 is raised to 1, so one object is counted and the second match makes the answer
  // truncated.
  expect(await preview(0)).toMatchObject({ count: 1, truncated: true });

  expect(await start()).toEqual({ success: true, started: true });
  expect(await seeEnd()).toEqual({
    backfillId: 'backfill-1',
    asked: { ...photos, functionName: 'note', prefix: 'old/', suffix: '.jpg' },
    phase: 'done',
    listed: 2,
    invoked: 2,
    failed: 0,
    errors: [],
  });
  // An invocation of type `Event` is answered before the function has run, so the end of the
  // backfill does not mean that the function is done.
  await eventually(async () => expect(await seen()).toEqual(sample.map((key) => `seen/${key}`)));
  expect(await session.api.lambdaBuilderCancelBackfill({ backfillId: 'backfill-1' })).toMatchObject({
    error: 'No running backfill with that id',
  });
});

test('stopped halfway it has counted what the function got, and leaves the rest', async () => {
  await put(...Array.from({ length: 40 }, (_, i) => `old/${i}.jpg`));
  const stopped = Promise.withResolvers<void>();
  // The eleventh call is held until the user has stopped it.
  aws.fault(({ path }) => path.endsWith('/invocations'), { after: 10, delay: stopped.promise });
  await start({ concurrency: 4 });
  // Ten calls pass, then each of the four lanes is stuck with one: 10 + 4 = 14.
  await eventually(() => expect(aws.requests(({ path }) => path.endsWith('/invocations'))).toHaveLength(14));
  expect(await start()).toMatchObject({ error: 'Backfill already running' });
  expect(session.work.describeWork()).toMatchObject([{ phrase: 'backfills of functions' }]);
  expect(await session.api.lambdaBuilderCancelBackfill({ backfillId: 'backfill-1' })).toEqual({
    success: true,
  });
  stopped.resolve();
  // The four held calls are not broken off by the cancel. They finish once released and count as
  // invoked, while the other 26 objects are not sent.
  expect(await seeEnd()).toMatchObject({ phase: 'cancelled', listed: 40, invoked: 14, failed: 0 });
  await eventually(async () => expect(await seen()).toHaveLength(14));
});

test('what a function refuses is counted and told, and signing out ends the rest', async () => {
  await put(...Array.from({ length: 25 }, (_, i) => `old/${String(i).padStart(2, '0')}.jpg`));
  await start({ functionName: 'gone', concurrency: 1 });
  const { errors, ...counts } = await seeEnd();
  expect(counts).toMatchObject({ phase: 'done', listed: 25, invoked: 0, failed: 25 });
  // All 25 failures are counted, but only the first 20 are described.
  expect(errors).toHaveLength(20);
  expect(errors![0]).toMatch(/^old\/00\.jpg: Function not found/);

  const held = Promise.withResolvers<void>();
  aws.fault(({ path }) => path.endsWith('/invocations'), { delay: held.promise });
  await start({ concurrency: 1 });
  // With one lane and its first call held, no object is finished, so the last news is still that
  // of the listing.
  await eventually(() => expect(news().at(-1)).toMatchObject({ phase: 'listing', listed: 25 }));
  const loggedOut = session.logOut();
  // The call is released only after signing out has begun, so the run finds its signal aborted
  // when it goes on.
  held.resolve();
  await loggedOut;
  expect(news().at(-1)).toMatchObject({ phase: 'error', error: 'Stopped because you signed out.' });
});

test.each([
  [{ backfillId: 'abc' }, 'Invalid backfill id'],
  [{ functionName: ' ' }, 'A function is required'],
  [{ region: '../x' }, 'Invalid AWS region: ../x'],
])('a start with %j is refused', async (more, error) => {
  expect(await start(more)).toMatchObject({ success: false, error });
  // Refusals come before the run begins, so the window hears of no progress for them.
  expect(session.events).toEqual([]);
});
