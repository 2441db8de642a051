/*
 * Runs `downloadObjectResumable` against a `TestStorage` and real files in a temporary folder. A
 * test can give the storage a `misbehave` function, which returns true when it has taken over the
 * answer and false to let the storage answer by itself. What counts afterwards is the content of
 * the final file, what remains of the partial one, and which requests were made.
 */
import { randomBytes } from 'node:crypto';
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { open } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Worker } from 'node:worker_threads';
import { afterAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { makeCertificate } from '../../../../test/support/certificates.ts';
import { startTlsServer } from '../../../../test/support/tlsServers.ts';
import { downloadObjectResumable } from './downloadObjectResumable.ts';
import type { DownloadOptions, DownloadTarget } from './downloadOptions.ts';
import { receivedCount } from './receiving/limits.ts';
import { TestStorage, type TestStorageOptions } from './testStorage.ts';

const mebibyte = 1024 * 1024;
/** Received over several connections. */
const content = randomBytes(20 * mebibyte + 123);
const small = randomBytes(100_000);
const folder = mkdtempSync(join(tmpdir(), 'corvane-download-'));
const finalPath = join(folder, 'film.mp4');
const partialPath = `${finalPath}.mirelo-part`;
/**
 * The ending `-3` marks the ETag of an upload in parts. Such an ETag is no MD5 of the content, so
 * a download with it can be verified by size alone.
 */
const multipart = '"0123456789abcdef0123456789abcdef-3"';

// The folder is emptied each time, as a partial file left by one test would be resumed by the
// next. The old file shows whether a failure has touched the destination.
beforeEach(() => {
  rmSync(folder, { recursive: true });
  mkdirSync(folder);
  writeFileSync(finalPath, 'the old file');
});

afterAll(() => rmSync(folder, { recursive: true }));

const start = (options: Partial<TestStorageOptions> = {}) => new TestStorage({ content, ...options }).start();

function download(
  storage: TestStorage,
  options: Partial<DownloadOptions & DownloadTarget> & { endpoint?: string } = {},
) {
  const client = storage.client(options.endpoint);
  // The options are spread last into both arguments, so a test can replace any default, whether it
  // belongs to the target or to the way of downloading.
  return downloadObjectResumable(
    {
      bucket: 'b',
      key: 'film.mp4',
      size: storage.content.length,
      eTag: storage.eTag || undefined,
      finalPath,
      ...options,
    },
    {
      send: (command, sending) => client.send(command, sending),
      networkOptions: undefined,
      // Waits between attempts end at once, which keeps the tests with many retries short.
      sleep: async () => {},
      ...options,
    },
  );
}

/** Does something else in the place of bringing a file onto the disk. */
async function onFlush(flush: () => Promise<void>): Promise<Disposable> {
  // Node does not export the class of its file handles, so one is opened just to reach the
  // prototype. The spy there acts on all handles of this thread until `using` disposes of it;
  // `finalPath` must exist for the opening.
  await using file = await open(finalPath);
  return vi.spyOn(Object.getPrototypeOf(file) as typeof file, 'datasync').mockImplementation(flush);
}

/**
 * `end` is exclusive here but inclusive in the header: a start of 0 and an end of 100 give `bytes
 * 0-99/20971643`.
 */
const rangeOf = ({ start, end }: { start: number; end: number }) =>
  `bytes ${start}-${end - 1}/${content.length}`;

test.each<[string, Partial<TestStorageOptions>, object]>([
  ['a good storage', {}, { verification: 'md5', attempts: 1 }],
  ['an object that was uploaded in parts', { eTag: multipart }, { verification: 'size', attempts: 1 }],
  ['an object without an ETag', { eTag: '' }, { verification: 'size' }],
  ['a small object', { content: small }, { verification: 'md5', attempts: 1 }],
  ['an empty object', { content: Buffer.alloc(0) }, { verification: 'md5', attempts: 1, bytes: 0 }],
  [
    'a storage that ignores ranges',
    {
      // Answers a request for a part with status 200 and the whole object, which is a valid answer
      // in HTTP. Its bytes must not be written at the offset that was asked for.
      misbehave({ headers }, response) {
        if (!headers.range) return false;
        response.writeHead(200, { 'content-length': content.length }).end(content);
        return true;
      },
    },
    { verification: 'md5' },
  ],
  [
    'a storage that does not say how long its parts are',
    {
      // Without a `content-length` Node sends the body in chunks, so only `content-range` tells
      // how long the part is.
      misbehave(request, response) {
        const { start, end, headers } = request;
        if (!headers.range) return false;
        response.writeHead(206, { 'content-range': rangeOf(request) });
        response.write(content.subarray(start, end), () => response.end());
        return true;
      },
    },
    { verification: 'md5' },
  ],
  [
    'connections that break all the time',
    {
      // Of three requests in a row, the first breaks off after half of its bytes, the second gets
      // no answer at all, and the third is served in full.
      misbehave(request, response) {
        const { start, end, index } = request;
        if (index % 3 === 2) return false;
        if (index % 3 === 1) response.destroy();
        else {
          response.writeHead(206, { 'content-range': rangeOf(request), 'content-length': end - start });
          const received = content.subarray(start, start + Math.ceil((end - start) / 2));
          response.write(received, () => response.destroy());
        }
        return true;
      },
    },
    { verification: 'md5' },
  ],
  [
    'a busy storage',
    {
      // Refuses requests 0, 5, 10 and so on, so the very first one already has to be repeated.
      misbehave({ index }, response) {
        if (index % 5) return false;
        response.writeHead(503).end('<Error><Code>SlowDown</Code><Message>Slow down.</Message></Error>');
        return true;
      },
    },
    { verification: 'md5' },
  ],
  [
    'an object encrypted with a key of its own',
    {
      eTag: '"0123456789abcdef0123456789abcdef"',
      // The ETag looks like an MD5, but with this encryption it is none. Comparing it with the
      // content would reject a good file, hence the expected check by size.
      misbehave(_, response) {
        response.setHeader('x-amz-server-side-encryption', 'aws:kms');
        return false;
      },
    },
    { verification: 'size' },
  ],
])('the right file comes from %s', async (_, options, result) => {
  await using storage = await start(options);
  let bytes = 0;
  const done = await download(storage, {
    // Sums up the reported bytes. The sum must equal the length of the object even where
    // connections broke, so nothing that was fetched again may be counted twice.
    onBytes: (length) => {
      bytes += length;
    },
  });
  expect(done).toMatchObject({ bytes: storage.content.length, resumedFromOffset: 0, ...result });
  expect(readFileSync(finalPath).equals(storage.content)).toBe(true);
  expect(existsSync(partialPath)).toBe(false);
  expect(bytes).toBe(storage.content.length);
  // All requests must carry the same `if-match`, or none where the object has no ETag. One request
  // without it could bring in a part of another revision.
  const pin = storage.eTag || undefined;
  expect(new Set(storage.requests.map(({ headers }) => headers['if-match']))).toEqual(new Set([pin]));
});

// The last column tells whether the partial file stays. It goes only in the two cases of a
// `TransferIntegrityError`, where its bytes are known to be wrong; otherwise it exists even if no
// byte has arrived, as after the 412.
test.each<[string, Partial<TestStorageOptions>, object, boolean]>([
  [
    'an object that has changed',
    {
      misbehave(_, response) {
        response.writeHead(412).end('<Error><Code>PreconditionFailed</Code></Error>');
        return true;
      },
    },
    {
      code: 'SourceChanged',
      message: 'film.mp4 changed in S3 after the download was reviewed. Review the download again.',
    },
    true,
  ],
  [
    'other bytes than the ETag says',
    { eTag: '"0123456789abcdef0123456789abcdef"' },
    { name: 'TransferIntegrityError', code: 'ChecksumMismatch' },
    false,
  ],
  [
    'another part than was asked for',
    {
      // Header and body agree with each other and are both one byte too far: asked for bytes 0 to
      // 99, it sends `bytes 1-100`. Only a comparison with the request reveals it.
      misbehave(request, response) {
        const { start, end } = request;
        const range = rangeOf({ start: start + 1, end: end + 1 });
        response.writeHead(206, { 'content-range': range, 'content-length': end - start });
        response.end(content.subarray(start + 1, end + 1));
        return true;
      },
    },
    { code: 'WrongRange' },
    true,
  ],
  [
    'a refusal that comes in chunks',
    {
      // The message comes 20 milliseconds after the code, so it is lost if the error is read from
      // the first piece alone.
      misbehave(_, response) {
        response.writeHead(403);
        response.write('<Error><Code>AccessDenied</Code>');
        setTimeout(() => response.end('<Message>Not for you.</Message></Error>'), 20);
        return true;
      },
    },
    { name: 'AccessDenied', message: 'Not for you.' },
    true,
  ],
  [
    'more than was listed',
    {
      content: small,
      // Sends 200,000 bytes where 100,000 were listed.
      misbehave(_, response) {
        response.end(Buffer.concat([small, small]));
        return true;
      },
    },
    { name: 'TransferIntegrityError', code: 'SizeMismatch' },
    false,
  ],
  [
    'something that is not HTTP',
    {
      // Writes to the socket directly, past Node's HTTP response, so that the client's parser
      // meets text that is no status line.
      misbehave(_, response) {
        response.socket?.end('Hello!\r\n\r\n');
        return true;
      },
    },
    { code: 'HPE_INVALID_CONSTANT' },
    true,
  ],
  [
    'a storage that sends a new revision though the old one was wanted',
    {
      misbehave(_, response) {
        response.setHeader('etag', '"new"');
        return false;
      },
    },
    { code: 'SourceChanged' },
    true,
  ],
  [
    'a storage that starts anew each time and breaks off, sometimes later than before',
    {
      content: small,
      // Even requests get 60,000 of the 100,000 bytes and odd ones 40,000, each from the
      // beginning. No attempt gets beyond byte 60,000, so the download has to give up at some time
      // instead of taking each new start for progress.
      misbehave({ index }, response) {
        response.writeHead(200, { 'content-length': small.length });
        response.write(small.subarray(0, index % 2 ? 40_000 : 60_000), () => response.destroy());
        return true;
      },
    },
    { code: 'ECONNRESET' },
    true,
  ],
])('the old file outlives %s', async (_, options, failure, keepsPartial) => {
  await using storage = await start(options);
  await expect(download(storage)).rejects.toMatchObject(failure);
  expect(readFileSync(finalPath, 'utf8')).toBe('the old file');
  expect(existsSync(partialPath)).toBe(keepsPartial);
});

test('goes on with what is there, and asks for nothing twice', async () => {
  await using storage = await start({ eTag: multipart });
  const there = 11 * mebibyte;
  writeFileSync(partialPath, content.subarray(0, there));
  expect(await download(storage)).toMatchObject({ resumedFromOffset: there });
  expect(readFileSync(finalPath).equals(content)).toBe(true);
  // Requests on parallel connections are recorded in no fixed order, hence the sorting. Each start
  // must then equal the end before it, which rules out both gaps and overlaps; the first start is
  // where the partial file ended.
  const asked = storage.requests.map(({ start, end }) => [start, end] as const).sort(([a], [b]) => a - b);
  expect(asked.map(([start]) => start)).toEqual([there, ...asked.map(([, end]) => end).slice(0, -1)]);

  // With the whole object in the partial file, only the move into place is left, and no request
  // may be made.
  writeFileSync(partialPath, content);
  storage.requests.length = 0;
  expect(await download(storage)).toMatchObject({ resumedFromOffset: content.length });
  expect(storage.requests).toEqual([]);
});

test('a storage far away is asked for more than is received at once, until it refuses that', async () => {
  let waiting = 0;
  let most = 0;
  let refusesMany = false;
  await using storage = await start({
    eTag: multipart,
    misbehave(request, response) {
      const { start, end, index } = request;
      // `most` keeps its peak, so once more than `receivedCount` requests have been open together,
      // all further ones are refused until `sleep` sets it back.
      const isRefused = refusesMany && most > receivedCount;
      most = Math.max(most, ++waiting);
      response.on('close', () => waiting--);
      if (isRefused) response.destroy();
      const answer = () => {
        response.writeHead(206, { 'content-range': rangeOf(request), 'content-length': end - start });
        // One breaks off, and goes on after those behind it have arrived.
        if (index !== receivedCount) response.end(content.subarray(start, end));
        else response.write(content.subarray(start, end - 1000), () => response.destroy());
      };
      // The delay of 700 milliseconds plays the distant storage: requests stay open without bytes,
      // which gives the download a reason to ask for more.
      if (!isRefused) setTimeout(answer, 700);
      return true;
    },
  });
  expect(await download(storage)).toMatchObject({ attempts: 1 });
  expect(readFileSync(finalPath).equals(content)).toBe(true);
  expect(most).toBeGreaterThan(receivedCount);

  refusesMany = true;
  most = 0;
  storage.content = content.subarray(0, 9 * mebibyte);
  // Called between two attempts. It waits until the requests of the first one are closed and then
  // forgets their peak, so that the storage serves again and the last check measures the second
  // attempt only.
  const sleep = async () => {
    await vi.waitUntil(() => waiting === 0);
    most = 0;
  };
  expect(await download(storage, { sleep })).toMatchObject({ attempts: 2 });
  expect(most).toBeLessThanOrEqual(receivedCount);
});

test('several at once share the connections, and mix nothing up', async () => {
  const all = Array.from({ length: 10 }, async (_, index) => {
    // Random bytes of another length go before each object, from 0 to 9,000, so the same offset
    // holds different content in each and a mix-up would show.
    const own = Buffer.concat([randomBytes(1000 * index), content]);
    await using storage = await start({ content: own, eTag: multipart });
    const place = join(folder, `${index}`);
    // Downloads 0 and 5 are stopped at their first bytes, while the other eight run to their end
    // beside them.
    if (index % 5) return void (await download(storage, { finalPath: place }));
    const stop = new AbortController();
    const stopped = download(storage, { finalPath: place, signal: stop.signal, onBytes: () => stop.abort() });
    await expect(stopped).rejects.toThrow('Download paused');
    const partial = readFileSync(`${place}.mirelo-part`);
    // What a stopped download leaves has to be a beginning of its own object, whatever its length.
    expect(partial.equals(own.subarray(0, partial.length))).toBe(true);
  });
  await Promise.all(all);
});

test('a stop leaves the beginning of the object', async () => {
  const stop = new AbortController();
  // Byte 3,146,728, within a part: what arrives behind it must not count, as a resumed download
  // takes all of the partial file for received.
  const hole = 3 * mebibyte + 1000;
  await using storage = await start({
    misbehave(request, response) {
      const { start, end } = request;
      // Later parts arrive before the one in which it stands still.
      if (hole < start || hole >= end) return false;
      response.writeHead(206, { 'content-range': rangeOf(request), 'content-length': end - start });
      response.write(content.subarray(start, hole));
      // Leaves 300 milliseconds for later parts to arrive. The partial file must still end at the
      // hole.
      setTimeout(() => stop.abort(), 300);
      return true;
    },
  });
  const stopped = download(storage, { signal: stop.signal });
  await expect(stopped).rejects.toMatchObject({ name: 'AbortError', message: 'Download paused' });
  const partial = readFileSync(partialPath);
  expect(partial.length).toBe(hole);
  expect(partial.equals(content.subarray(0, partial.length))).toBe(true);
  expect(readFileSync(finalPath, 'utf8')).toBe('the old file');
});

test('a stop in the last moment replaces nothing', async () => {
  await using storage = await start();
  const stop = new AbortController();
  // The stop comes from within the flush, when bytes have been written but the final file is not
  // yet replaced, so the signal has to be looked at again after it.
  using _ = await onFlush(async () => stop.abort());
  await expect(download(storage, { signal: stop.signal })).rejects.toMatchObject({ name: 'AbortError' });
  expect(readFileSync(finalPath, 'utf8')).toBe('the old file');
});

test('a disk that has lost what was written ends it, and nothing is taken for received', async () => {
  await using storage = await start({ eTag: multipart });
  using _ = await onFlush(async () => Promise.reject(Object.assign(new Error('i/o error'), { code: 'EIO' })));
  await expect(download(storage)).rejects.toMatchObject({ code: 'EIO' });
  expect(readFileSync(finalPath, 'utf8')).toBe('the old file');
  // After a failed flush nobody can tell which bytes reached the disk. The partial file is
  // therefore emptied, or the next download would build on them.
  expect(readFileSync(partialPath)).toHaveLength(0);
});

test('never joins two revisions that have no ETag', async () => {
  const other = randomBytes(small.length);
  await using storage = await start({
    content: small,
    eTag: '',
    misbehave({ index }, response) {
      if (index > 0) return false;
      response.writeHead(200, { 'content-length': small.length });
      response.write(small.subarray(0, 50_000), () => response.destroy());
      // The object changes after 50,000 bytes of the old revision were sent. Both revisions have
      // the same length and there is no ETag to pin, so a joined file would pass the check by
      // size.
      storage.content = other;
      return true;
    },
  });
  await download(storage);
  expect(readFileSync(finalPath).equals(other)).toBe(true);
});

test('goes on without its thread when that has died', async () => {
  const threads = vi.spyOn(Worker.prototype, 'postMessage');
  await using storage = await start({
    misbehave({ index }) {
      // Only threads that receive are sent a message of type `get`. The spy lets calls through and
      // keeps the worker of each call in `contexts`, at the same index as its arguments in
      // `calls`.
      const isReceiver = ([message]: unknown[]) => (message as { type?: string }).type === 'get';
      // Ends the thread at the sixth request, in the middle of the download, which must go on
      // within the same attempt.
      if (index === 5)
        void (threads.mock.contexts[threads.mock.calls.findIndex(isReceiver)] as Worker).terminate();
      return false;
    },
  });
  expect(await download(storage)).toMatchObject({ verification: 'md5', attempts: 1 });
  expect(readFileSync(finalPath).equals(content)).toBe(true);
  threads.mockRestore();
  // A later download must work too, although the thread used before is gone.
  await download(storage);
});

test.skipIf(!existsSync('/dev/full'))('a full disk ends it', async () => {
  await using storage = await start();
  // Linux lets this device be opened but fails each write to it with ENOSPC. The link belongs to
  // the user who runs the test, and is followed, unlike the one in the next test.
  symlinkSync('/dev/full', partialPath);
  await expect(download(storage)).rejects.toMatchObject({ code: 'ENOSPC' });
  expect(readFileSync(finalPath, 'utf8')).toBe('the old file');
});

test.skipIf(process.platform === 'win32')("writes nowhere that somebody else's link leads to", async () => {
  await using storage = await start();
  const elsewhere = join(folder, 'elsewhere');
  symlinkSync(elsewhere, partialPath);
  // The link was made by the real user; with another user id reported, it looks like somebody
  // else's. Windows has no `getuid`, so the test is skipped there.
  const user = vi.spyOn(process, 'getuid').mockReturnValue(process.getuid!() + 1);
  onTestFinished(() => user.mockRestore());
  await expect(download(storage)).rejects.toMatchObject({ code: 'ELOOP' });
  expect(existsSync(elsewhere)).toBe(false);
});

test('a file that cannot be replaced costs no second download', async () => {
  await using storage = await start();
  rmSync(finalPath);
  // A folder with something in it cannot be replaced by a file, so the download fails at its last
  // step, with the partial file complete.
  mkdirSync(join(finalPath, 'in use'), { recursive: true });
  await expect(download(storage)).rejects.toMatchObject({ code: 'DestinationInUse', partialPath });
  rmSync(finalPath, { recursive: true });
  storage.requests.length = 0;
  await download(storage);
  // The partial file was kept whole, so the second download only has to move it.
  expect(storage.requests).toEqual([]);
  expect(readFileSync(finalPath).equals(content)).toBe(true);
});

test('a file that somebody writes meanwhile stays until the download is asked for again', async () => {
  await using storage = await start({
    misbehave() {
      // Written at each request, and so after the download has begun, which makes the file differ
      // from the one that was to be replaced.
      writeFileSync(finalPath, 'the new file');
      return false;
    },
  });
  await expect(download(storage)).rejects.toMatchObject({ code: 'DestinationChanged' });
  expect(readFileSync(finalPath, 'utf8')).toBe('the new file');
  storage.requests.length = 0;
  // Asking again accepts the file that is there now. As this needs no request, `misbehave` does
  // not run and the file stays as it is until it is replaced.
  await download(storage);
  expect(storage.requests).toEqual([]);
  expect(readFileSync(finalPath).equals(content)).toBe(true);
});

test('speaks TLS, and trusts only what it is told to', async () => {
  await using storage = await start();
  const certificate = makeCertificate({ name: 'storage', hosts: ['localhost'] });
  await using server = await startTlsServer(certificate, storage.answer);
  const endpoint = `https://localhost:${server.port}`;
  // The certificate is signed by itself and unknown to the system, so the first download is
  // refused. The second one gets it as `extraCa`, and only that makes the difference.
  await expect(download(storage, { endpoint, maxAttempts: 1 })).rejects.toMatchObject({
    code: 'DEPTH_ZERO_SELF_SIGNED_CERT',
  });
  await download(storage, { endpoint, networkOptions: { sources: [], extraCa: [certificate.cert] } });
  expect(readFileSync(finalPath).equals(content)).toBe(true);
});
