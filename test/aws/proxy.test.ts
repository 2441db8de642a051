/*
 * Drives one local AWS over HTTP with the AWS SDK and plain `fetch`, and checks what it records,
 * how it breaks or slows requests, and what is stored afterwards. The server starts as the module
 * loads and serves all the tests, which therefore use keys of their own. `client` sends the
 * requests under test, while `prepare` sets things up and looks at the outcome without leaving
 * records. A typical test adds a fault, sends through `client`, then compares the error that the
 * program saw with the object that `sizeOf` finds.
 */
import { execFile } from 'node:child_process';
import type { Readable } from 'node:stream';
import { setTimeout as sleep } from 'node:timers/promises';
import { promisify } from 'node:util';
import {
  CopyObjectCommand,
  CreateBucketCommand,
  CreateMultipartUploadCommand,
  GetBucketMetricsConfigurationCommand,
  GetObjectCommand,
  HeadObjectCommand,
  ListBucketMetricsConfigurationsCommand,
  ListObjectsCommand,
  ListObjectsV2Command,
  ListPartsCommand,
  PutBucketTaggingCommand,
  PutObjectCommand,
  PutObjectTaggingCommand,
  S3Client,
  UploadPartCommand,
} from '@aws-sdk/client-s3';
import { getSignedUrl } from '@aws-sdk/s3-request-presigner';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { type Fault, startLocalAws } from './index.ts';

/**
 * The answer echoes method and body, so the JSON alone shows that both reached it: a POST of
 * `code=1` gives `{ POST: 'code=1' }`.
 */
const aws = await startLocalAws({
  answers: [
    { match: { path: '/token' }, reply: (request, body) => Response.json({ [request.method]: body }) },
  ],
});
const { endpoint, region, credentials } = aws;
/**
 * One attempt only: by default the SDK repeats requests after a 503 or a broken connection, which
 * would hide the faults and add records.
 */
const client = new S3Client({ endpoint, region, credentials, maxAttempts: 1 });
const prepare = aws.client();
const Bucket = 'photos';

beforeAll(() => prepare.send(new CreateBucketCommand({ Bucket })));
// Several tests count records from zero, and some leave a fault or throttle in place, so they rely
// on this running in between.
afterEach(() => aws.reset());
afterAll(() => aws.stop());

const put = (Key: string, Body: string | Buffer = 'x') =>
  client.send(new PutObjectCommand({ Bucket, Key, Body }));
/**
 * Resolves once the head of the reply is there. The body is still streaming, so a cut in its
 * middle shows when it is read, not here.
 */
const get = async (Key: string) => (await client.send(new GetObjectCommand({ Bucket, Key }))).Body!;
/**
 * Asks through `prepare`, so that looking does not add to the records. Any failure counts as
 * 'missing', not just a 404.
 */
const sizeOf = (Key: string) =>
  prepare.send(new HeadObjectCommand({ Bucket, Key })).then(
    (object) => object.ContentLength,
    () => 'missing',
  );

test('tells what was asked of it, and nothing about the preparations', async () => {
  await put('a b+ü.txt', 'hello');
  await prepare.send(new PutObjectCommand({ Bucket, Key: 'prepared', Body: 'x' }));
  await client.send(new ListObjectsV2Command({ Bucket, Prefix: 'a' }));
  await expect(get('missing')).rejects.toThrow('does not exist');

  // For arrays this compares the length too, so a record of the `prepared` upload would fail it.
  // `path` stays encoded as sent, while `key` is decoded.
  expect(aws.requests()).toMatchObject([
    {
      method: 'PUT',
      path: '/photos/a%20b%2B%C3%BC.txt',
      service: 's3',
      operation: 'PutObject',
      region: 'us-east-1',
      accessKeyId: credentials.accessKeyId,
      bucket: 'photos',
      key: 'a b+ü.txt',
      headers: { 'content-length': '5' },
      bodySize: 5,
      status: 200,
    },
    { operation: 'ListObjectsV2', query: { prefix: 'a' }, bucket: 'photos', key: undefined, status: 200 },
    { operation: 'GetObject', key: 'missing', status: 404 },
  ]);
  const [first, second] = aws.requests();
  expect(first!.endedAt).toBeLessThanOrEqual(second!.startedAt);
  // The failed GetObject is a GET as well but has no `prefix`: all fields of a match must fit.
  expect(aws.requests({ method: /GET/, query: { prefix: 'a' } })).toEqual([second]);
  expect(aws.requests((request) => request.status === 404)).toHaveLength(1);
});

test('names operations also for programs that do not name them', async () => {
  const other = new S3Client({ endpoint, region, credentials, maxAttempts: 1 });
  other.middlewareStack.add(
    (next) => (args) => {
      // The SDK names many operations in `x-id`, and `s3Operation` would simply return that.
      // Without it, the name must come from method, path, query and headers. The build step runs
      // before signing, so the signature covers the changed query.
      delete (args.request as { query: Record<string, string> }).query['x-id'];
      return next(args);
    },
    { step: 'build' },
  );
  const [Key, UploadId, CopySource, Id] = ['a', 'u', 'photos/a', 'i'];
  const commands = [
    new ListObjectsCommand({ Bucket }),
    new GetObjectCommand({ Bucket, Key }),
    new PutObjectCommand({ Bucket, Key, Body: 'x' }),
    new CopyObjectCommand({ Bucket, Key, CopySource }),
    new CreateMultipartUploadCommand({ Bucket, Key }),
    new UploadPartCommand({ Bucket, Key, UploadId, PartNumber: 1, Body: 'x' }),
    new ListPartsCommand({ Bucket, Key, UploadId }),
    new PutObjectTaggingCommand({ Bucket, Key, Tagging: { TagSet: [] } }),
    new PutBucketTaggingCommand({ Bucket, Tagging: { TagSet: [] } }),
    new GetBucketMetricsConfigurationCommand({ Bucket, Id }),
    new ListBucketMetricsConfigurationsCommand({ Bucket }),
  ];
  // Most of these may fail, as the upload `u` does not exist. That does not matter: the operation
  // is read from the head, before there is a reply. Sending one at a time keeps the records in the
  // order of `commands`.
  for (const command of commands) await other.send(command as ListObjectsCommand).catch(() => {});
  expect(aws.requests().map((request) => `${request.operation}Command`)).toEqual(
    commands.map((command) => command.constructor.name),
  );
});

test('keeps no secret in its records', async () => {
  const secrets = {
    SSECustomerAlgorithm: 'AES256',
    SSECustomerKey: 'c2VjcmV0LXNlY3JldC1zZWNyZXQtc2VjcmV0ISE=',
  };
  // The SDK sends the customer key as a header. The record is made whether or not the upload is
  // accepted.
  await client.send(new PutObjectCommand({ Bucket, Key: 'sealed', Body: 'x', ...secrets })).catch(() => {});
  // A presigned URL has its signature in the query, the upload above in its `authorization`
  // header, so both places are covered.
  const url = await getSignedUrl(client, new GetObjectCommand({ Bucket, Key: 'sealed' }));
  await fetch(url, { headers: { 'x-amz-security-token': 'session-token' } });

  const records = JSON.stringify(aws.requests());
  // Without this count, the checks below would also pass on an empty list.
  expect(aws.requests()).toHaveLength(2);
  expect(records).not.toContain(secrets.SSECustomerKey);
  expect(records).not.toContain('session-token');
  // Fits both `Signature=` in a header and `Signature":"` as a JSON field, when a hex digit
  // follows. The '…' put in its place is none.
  expect(records).not.toMatch(/Signature[=":]+[0-9a-f]/);
});

// The last column tells what AWS keeps. A request cut at 0 or at 100,000 of its 300,000 bytes
// stores nothing, but a reply is cut after AWS has done its work: the client sees an error
// although all 300,000 bytes are stored.
test.each<[string, Fault, string, number | 'missing']>([
  ['an error', { status: 503, code: 'SlowDown' }, 'SlowDown', 'missing'],
  ['a cut before AWS hears of it', { cutRequestAfter: 0 }, 'ECONNRESET', 'missing'],
  ['a cut in the request', { cutRequestAfter: 100_000 }, 'ECONNRESET', 'missing'],
  ['a lost reply', { cutReplyAfter: 0 }, 'ECONNRESET', 300_000],
])('lets an upload fail by %s', async (name, fault, error, stored) => {
  const key = `failing by ${name}`;
  const mend = aws.fault({ operation: 'PutObject', key }, fault);
  const failure = await put(key, Buffer.alloc(300_000)).catch((reason) => reason);
  // An error reply carries its code in `name`, a broken connection in `code`. Had the upload
  // succeeded, `failure` would be its output, with neither.
  expect([failure.code, failure.name]).toContain(error);
  expect(await sizeOf(key)).toBe(stored);
  // The fault picks this very key, so it has to end before the second upload, whose single byte
  // shows that the key still works.
  mend();
  await put(key);
  expect(await sizeOf(key)).toBe(1);
});

test('cuts a download after the bytes asked for', async () => {
  await put('download', Buffer.alloc(300_000));
  aws.fault('GetObject', { cutReplyAfter: 123_456 });
  // Kept outside the function, so that the count survives the error that ends the loop.
  let received = 0;
  await expect(async () => {
    for await (const chunk of (await get('download')) as AsyncIterable<Buffer>) received += chunk.length;
  }).rejects.toThrow('aborted');
  expect(received).toBe(123_456);
});

test('counts the requests of a fault', async () => {
  // Lets one request pass, then hits two: key 1 is stored, 2 and 3 are denied, 4 is stored again.
  // The loop below awaits each upload, as the count goes by arrival.
  aws.fault('PutObject', { after: 1, times: 2, status: 403, code: 'AccessDenied' });
  const outcomes = [];
  for (const key of ['1', '2', '3', '4'])
    outcomes.push(
      await put(key).then(
        () => 'done',
        (error) => error.name,
      ),
    );
  expect(outcomes).toEqual(['done', 'AccessDenied', 'AccessDenied', 'done']);
});

test('hits a share of the requests, the same ones whatever their order', async () => {
  const keys = Array.from({ length: 60 }, (_, index) => `shared/${index}`);
  // Sends all uploads at once and returns the failed keys, sorted so that neither sending nor
  // finishing order matters. `mend` ends the fault, or it would still hit the next call with its
  // other seed.
  const failing = async (seed: number, order: string[]) => {
    const mend = aws.fault('PutObject', { share: 0.3, seed, status: 503, code: 'SlowDown' });
    const failed = await Promise.all(
      order.map((key) =>
        put(key).then(
          () => [],
          () => [key],
        ),
      ),
    );
    mend();
    return failed.flat().sort();
  };
  const first = await failing(1, keys);
  // A share of 0.3 makes about 18 of 60; the wide bounds leave room for an uneven draw.
  expect(first.length).toBeGreaterThan(5);
  expect(first.length).toBeLessThan(35);
  expect(await failing(1, keys.toReversed())).toEqual(first);
  expect(await failing(2, keys)).not.toEqual(first);
});

test('freezes a connection: nothing comes, and nothing says that it has ended', async () => {
  await put('frozen', Buffer.alloc(300_000));
  aws.fault({ key: 'frozen' }, { times: 1, cutReplyAfter: 100_000, freeze: true });
  const body = (await get('frozen')) as unknown as Readable;
  let received = 0;
  // Reads in the background, so that the test can watch `received` while the loop hangs.
  const reading = (async () => {
    for await (const chunk of body) received += chunk.length;
  })();
  await expect.poll(() => received).toBe(100_000);
  // `reading` would win this race if the stream had ended or failed within 200 ms.
  expect(await Promise.race([reading, sleep(200, 'waiting')])).toBe('waiting');
  // Closing its side is the client's way out: the proxy holds a frozen transfer until the client
  // has gone.
  body.destroy(new Error('given up'));
  await expect(reading).rejects.toThrow('given up');

  aws.fault({ key: 'frozen' }, { times: 1, cutRequestAfter: 100_000, freeze: true });
  const ending = AbortSignal.timeout(200);
  const command = new PutObjectCommand({ Bucket, Key: 'frozen', Body: Buffer.alloc(10_000_000) });
  await expect(client.send(command, { abortSignal: ending })).rejects.toMatchObject({ name: 'AbortError' });
  // The size of the first upload: an overwrite that breaks off leaves the old object in place.
  expect(await sizeOf('frozen')).toBe(300_000);
});

test('sends the whole object in place of a part', async () => {
  await put('whole', '0123456789');
  const part = new GetObjectCommand({ Bucket, Key: 'whole', Range: 'bytes=4-' });
  aws.fault('GetObject', { times: 1, ignoreRange: true });
  // The fault is spent on the first request, which gets all 10 bytes and status 200. The second
  // gets bytes 4 to 9, which makes 6, and status 206.
  const replies = [await client.send(part), await client.send(part)];
  expect(replies).toMatchObject([
    { $metadata: { httpStatusCode: 200 }, ContentLength: 10 },
    { $metadata: { httpStatusCode: 206 }, ContentRange: 'bytes 4-9/10', ContentLength: 6 },
  ]);
});

test('holds a request until the test lets it go', async () => {
  const { promise, resolve } = Promise.withResolvers<void>();
  aws.fault('PutObject', { delay: promise });
  // Not awaited, since it cannot finish before `resolve` is called.
  const uploading = put('held');
  // The record is made before the delay begins. Waiting for it proves that the upload has arrived,
  // so 'missing' below means held, not still on its way.
  await expect.poll(() => aws.requests('PutObject')).toHaveLength(1);
  expect(await sizeOf('held')).toBe('missing');
  resolve();
  await uploading;
  expect(await sizeOf('held')).toBe(1);
});

test('slows transfers down, and stores nothing when one is ended in its middle', async () => {
  await put('slow', Buffer.alloc(300_000));
  // Set after the upload, so that only the download is slowed: 300,000 bytes at 1,000,000 a second
  // take about 300 ms, and 280 leaves some margin.
  aws.throttle(1_000_000);
  const start = performance.now();
  await (await get('slow')).transformToByteArray();
  expect(performance.now() - start).toBeGreaterThan(280);

  const command = new PutObjectCommand({ Bucket, Key: 'ended', Body: Buffer.alloc(300_000) });
  const ending = new AbortController();
  const uploading = client.send(command, { abortSignal: ending.signal });
  // `bodySize` grows as chunks arrive, so the abort falls after the start of the transfer and not
  // before it.
  await expect.poll(() => aws.requests({ key: 'ended' })[0]?.bodySize).toBeGreaterThan(0);
  ending.abort();
  await expect(uploading).rejects.toThrow('aborted');
  // `endedAt` is set when the connection's reply closes. Looking at the store earlier could miss
  // an upload that is still being dealt with.
  await expect.poll(() => aws.requests({ key: 'ended' })[0]?.endedAt).toBeDefined();
  expect(await sizeOf('ended')).toBe('missing');
});

test('answers in place of AWS where a test brings the answer', async () => {
  const reply = await fetch(`${endpoint}/token`, { method: 'POST', body: 'code=1' });
  expect(await reply.json()).toEqual({ POST: 'code=1' });
});

test("gives programs its address and keys, and hides the user's own AWS settings", async () => {
  const script = `import { ListBucketsCommand, S3Client } from '@aws-sdk/client-s3';
    const { Buckets } = await new S3Client().send(new ListBucketsCommand());
    console.log(Buckets.map((bucket) => bucket.Name).join());`;
  // Changes `process.env`, which is spread first below, so that the entries of `aws.env` win over
  // it. The script gives its client no settings: address, region and keys must all come from
  // there.
  vi.stubEnv('AWS_PROFILE', 'work');
  const env = { ...process.env, ...aws.env };
  const run = promisify(execFile)(process.execPath, ['--input-type=module', '--eval', script], { env });
  expect((await run).stdout).toBe('photos\n');
});
