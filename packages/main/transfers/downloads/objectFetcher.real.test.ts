/*
 * Runs an ObjectFetcher against a storage server that each test starts itself, and judges it by
 * the files on disk and by the requests that the server has noted. Requests come in two ways, from
 * the SDK's client and from the thread, and are told apart by the SDK's id header. The thread
 * needs an answer to the SDK to go by, so tests that look at its behaviour fetch one object first
 * and then change how the storage answers. All tests share one temporary folder, which is emptied
 * after each of them.
 */
import { randomBytes } from 'node:crypto';
import { existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, afterEach, expect, test } from 'vitest';
import { makeCertificate } from '../../../../test/support/certificates.ts';
import { startTlsServer } from '../../../../test/support/tlsServers.ts';
import { clientNetworkConfig } from '../../connections/index.ts';
import type { DownloadOptions, DownloadTarget } from './downloadOptions.ts';
import { ObjectFetcher } from './objectFetcher.ts';
import { md5, type TestRequest, TestStorage, type TestStorageOptions } from './testStorage.ts';

const content = randomBytes(100_000);
const folder = mkdtempSync(join(tmpdir(), 'corvane-fetcher-'));
const finalPath = join(folder, 'letters', 'a.txt');
/**
 * Has to be the name under which the fetcher keeps unfinished bytes, since the test of stopping
 * reads that file directly.
 */
const partialPath = `${finalPath}.mirelo-part`;
const fetchers: ObjectFetcher[] = [];

// Fetchers are closed before their files are deleted. `splice(0)` also empties the list, so that
// no later test closes them again. The folder itself stays for the next test.
afterEach(async () => {
  for (const fetcher of fetchers.splice(0)) await fetcher.close();
  for (const name of readdirSync(folder)) rmSync(join(folder, name), { recursive: true });
});
afterAll(() => rmSync(folder, { recursive: true }));

/** The SDK gives each of its requests an id. */
const isOfThread = ({ headers }: TestRequest) => !headers['amz-sdk-invocation-id'];

/**
 * Takes `endpoint` out for the client and hands the other options to the fetcher, where they
 * override the defaults. The fetcher is noted for closing at the end of the test.
 */
function openFetcher(
  storage: TestStorage,
  { endpoint, ...options }: Partial<DownloadOptions> & { endpoint?: string } = {},
) {
  const client = storage.client(endpoint);
  // The client gets the same network options as the fetcher, as both have to reach the same
  // server. With a certificate of our own, the SDK's first request would otherwise fail.
  Object.assign(client.config, clientNetworkConfig(options.networkOptions));
  const fetcher = new ObjectFetcher({
    send: (command, sending) => client.send(command, sending),
    networkOptions: undefined,
    ...options,
  });
  fetchers.push(fetcher);
  // Size and ETag are read from the storage at the time of the call, so a test may swap the
  // content between two calls and needn't pass them.
  const fetch = (target: Partial<DownloadTarget> = {}, onBytes?: (length: number) => void) =>
    fetcher.fetch(
      {
        bucket: 'b',
        key: 'letters/a.txt',
        size: storage.content.length,
        eTag: storage.eTag,
        finalPath,
        ...target,
      },
      { onBytes },
    );
  /** Lets the thread know how to ask. */
  const begin = () => fetch({ finalPath: join(folder, 'first') });
  return { fetch, begin };
}

test('many objects arrive side by side, all but the first through the thread', async () => {
  const keys = ['a//b', './c', '../d', "it's (1)!*.txt", 'ä + 100%41 &?#.txt', 'A', ' '];
  // The index makes the keys differ where the seven names repeat. Those divisible by 9 (0, 9, up
  // to 54) give seven empty objects; the others grow up to 59,000 bytes.
  const objects = Array.from({ length: 60 }, (_, index) => ({
    key: `x/${keys[index % keys.length]}${index}`,
    body: randomBytes(index % 9 ? index * 1000 : 0),
  }));
  await using storage = await new TestStorage({
    content,
    misbehave({ url }, response) {
      // Decoding once must give back the exact key. Had a client resolved `..`, merged slashes or
      // encoded `%41` wrongly, no object would be found here.
      const path = decodeURIComponent(url.replace(/\?.*/, ''));
      const { body } = objects.find(({ key }) => `/b/${key}` === path)!;
      const headers = { etag: `"${md5(body)}"`, 'content-length': body.length, 'x-amz-meta-by': 'Ada' };
      response.writeHead(200, headers).end(body);
      return true;
    },
  }).start();
  const { fetch } = openFetcher(storage);
  const common = { verification: 'md5', metadata: { by: 'Ada' }, resumedFromOffset: 0, attempts: 1 };
  const pending = [...objects.entries()];
  // Lanes share one queue. `shift` runs without a pause in between, so no two of them get the same
  // object.
  const lane = async () => {
    for (let next = pending.shift(); next; next = pending.shift()) {
      const [index, { key, body }] = next;
      const target = { key, size: body.length, eTag: `"${md5(body)}"`, finalPath: join(folder, `${index}`) };
      let received = 0;
      const result = await fetch(target, (length) => {
        received += length;
      });
      expect(result).toEqual({ ...common, bytes: body.length });
      expect(received).toBe(body.length);
    }
  };
  // Four objects are asked for before the SDK has had any answer. The counts below therefore also
  // prove that three lanes wait for the first: 60 requests, 59 of them from the thread.
  await Promise.all([lane(), lane(), lane(), lane()]);
  for (const [index, { body }] of objects.entries()) {
    expect(readFileSync(join(folder, `${index}`)).equals(body), objects[index]!.key).toBe(true);
  }
  // One file for each object means that no partial file is left over.
  expect(readdirSync(folder)).toHaveLength(objects.length);
  expect(storage.requests).toHaveLength(objects.length);
  const ofThread = storage.requests.filter(isOfThread);
  expect(ofThread).toHaveLength(objects.length - 1);
  // Only who asks for checksums gets them.
  expect(ofThread[0]!.headers['x-amz-checksum-mode']).toBe('ENABLED');
});

const denied = '<Error><Code>AccessDenied</Code><Message>Not for you.</Message></Error>';

test.each<[string, TestStorageOptions['misbehave'], Partial<TestStorageOptions>?]>([
  [
    'breaks off',
    (_, response) => {
      response.writeHead(200, { 'content-length': content.length });
      // `write` returns false when its buffer is full, yet the request counts as answered, hence
      // `|| true`. The connection is cut once the 60,000 of 100,000 promised bytes are written.
      return response.write(content.subarray(0, 60_000), () => response.destroy()) || true;
    },
  ],
  ['hangs up', (_, response) => Boolean(response.destroy())],
  ['brings wrong bytes', (_, response) => Boolean(response.end(randomBytes(content.length)))],
  [
    'brings other bytes than the storage has a checksum of',
    (_, response) => {
      // With this encryption the ETag doesn't count as an MD5, so the checksum has to give the
      // wrong bytes away.
      const headers = {
        'x-amz-server-side-encryption': 'aws:kms',
        'x-amz-checksum-crc64nvme': 'AAAAAAAAAAA=',
      };
      return Boolean(response.writeHead(200, headers).end(randomBytes(content.length)));
    },
  ],
  [
    'brings another revision',
    (_, response) =>
      Boolean(response.setHeader('etag', '"new"').writeHead(200).end(randomBytes(content.length))),
  ],
  ['brings too much', (_, response) => Boolean(response.end(Buffer.concat([content, content])))],
  [
    'finds the keys expired',
    (_, response) => Boolean(response.writeHead(403).end(denied)),
    { content: Buffer.alloc(0) },
  ],
])('when the thread %s, the object still arrives, once', async (_, misbehave, options) => {
  await using storage = await new TestStorage({
    content,
    // Requests of the SDK get false here and are answered as usual, which leaves it a way to bring
    // the object.
    misbehave: (request, response) => isOfThread(request) && misbehave!(request, response),
    ...options,
  }).start();
  const { begin, fetch } = openFetcher(storage);
  await begin();
  writeFileSync(join(folder, 'old'), 'the old file');
  expect(await fetch({ finalPath: join(folder, 'old') })).toMatchObject({ verification: 'md5' });
  expect(readFileSync(join(folder, 'old')).equals(storage.content)).toBe(true);
  expect(readdirSync(folder).toSorted()).toEqual(['first', 'old']);
  // The SDK for the first object, one try by the thread, then the SDK again.
  expect(storage.requests.map(isOfThread)).toEqual([false, true, false]);
});

test('a large object arrives among small ones', async () => {
  await using storage = await new TestStorage({ content }).start();
  const { begin, fetch } = openFetcher(storage);
  await begin();
  const large = randomBytes(12 * 1024 * 1024);
  // The storage now holds 12 MiB, while the thread has learned from the small object. Both ways
  // are expected to take part in fetching it.
  Object.assign(storage, { content: large, eTag: `"${md5(large)}"` });
  expect(await fetch({ versionId: 'v1' })).toMatchObject({ verification: 'md5', attempts: 1 });
  expect(readFileSync(finalPath).equals(large)).toBe(true);
  const [, ...ranges] = storage.requests;
  expect(new Set(ranges.map(isOfThread))).toEqual(new Set([false, true]));
  for (const { url } of ranges) expect(url).toContain('versionId=v1');
});

test('an object that has changed is refused, and the old file stays', async () => {
  await using storage = await new TestStorage({ content }).start();
  const { begin, fetch } = openFetcher(storage);
  await begin();
  storage.misbehave = (_, response) =>
    Boolean(response.writeHead(412).end('<Error><Code>PreconditionFailed</Code></Error>'));
  const old = join(folder, 'old');
  writeFileSync(old, 'the old file');
  await expect(fetch({ finalPath: old })).rejects.toMatchObject({
    code: 'SourceChanged',
    message: 'letters/a.txt changed in S3 after the download was reviewed. Review the download again.',
  });
  expect(readFileSync(old, 'utf8')).toBe('the old file');
});

test('a stop ends a request that nobody answers, and keeps what has arrived', async () => {
  await using storage = await new TestStorage({ content }).start();
  const stop = new AbortController();
  const { begin, fetch } = openFetcher(storage, { signal: stop.signal });
  await begin();
  // Returning true without ending the response leaves both requests open: one with 60,000 bytes,
  // the other with nothing.
  storage.misbehave = ({ url }, response) => {
    if (url.includes('half')) {
      response.writeHead(200, { 'content-length': content.length });
      response.write(content.subarray(0, 60_000));
    }
    return true;
  };
  const silent = fetch({ key: 'silent', finalPath: join(folder, 'silent') });
  let received = 0;
  const half = fetch({ key: 'half' }, (length) => {
    received += length;
  });
  // Both requests must have arrived, after the one of `begin`, before the stop; otherwise it could
  // come too early to test anything.
  await expect.poll(() => [received, storage.requests.length]).toEqual([60_000, 3]);
  stop.abort();
  const paused = { name: 'AbortError', message: 'Download paused' };
  await Promise.all([silent, half].map((stopped) => expect(stopped).rejects.toMatchObject(paused)));
  expect(readFileSync(partialPath).equals(content.subarray(0, 60_000))).toBe(true);
  expect(existsSync(finalPath)).toBe(false);
  // Still three: nothing was tried again after the stop.
  expect(storage.requests).toHaveLength(3);

  storage.misbehave = undefined;
  // The first fetcher's signal stays aborted, so another one goes on from the 60,000 bytes kept
  // beside `finalPath`.
  const next = openFetcher(storage);
  await next.begin();
  expect(await next.fetch()).toMatchObject({ resumedFromOffset: 60_000 });
  expect(readFileSync(finalPath).equals(content)).toBe(true);
});

test('a storage that gets on with the SDK alone is asked little else', async () => {
  await using storage = await new TestStorage({
    content,
    misbehave: (request, response) => isOfThread(request) && Boolean(response.writeHead(403).end(denied)),
  }).start();
  const { fetch } = openFetcher(storage);
  for (let index = 0; index < 50; index++) await fetch({ finalPath: join(folder, `${index}`) });
  // By the doubling in LearnedRequests, the thread would be tried at fetches 2, 3, 5, 9, 17 and
  // 33, which makes six.
  expect(storage.requests.filter(isOfThread).length).toBeLessThan(8);
});

test('the thread speaks TLS, and trusts only what it is told to', async () => {
  await using storage = await new TestStorage({ content }).start();
  const certificate = makeCertificate({ name: 'storage', hosts: ['localhost'] });
  // Serves the same storage over TLS, so its list of requests still fills. Declared last, the
  // server is closed before the storage.
  await using server = await startTlsServer(certificate, storage.answer);
  const endpoint = `https://localhost:${server.port}`;
  const { begin, fetch } = openFetcher(storage, {
    endpoint,
    networkOptions: { sources: [], extraCa: [certificate.cert] },
  });
  await begin();
  await fetch();
  // No third request: the thread's own connection was accepted, and the SDK didn't have to step
  // in.
  expect(storage.requests.map(isOfThread)).toEqual([false, true]);
});
