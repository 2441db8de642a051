/*
 * Tests the object proxy from outside: a session registers its handlers, a client starts a proxy
 * through them as the window would, and plain HTTP requests read from the address it gets. Behind
 * the proxy is a test S3 server that can be told to be slow, to fail or to break off, and that
 * records the requests it gets. So a test can compare what a reader sees with what S3 was asked.
 * The server is shared by the whole file, while each test has a session of its own, which ends
 * what it has started.
 */
import { once } from 'node:events';
import { type IncomingMessage, type RequestOptions, request } from 'node:http';
import { buffer } from 'node:stream/consumers';
import { gzipSync } from 'node:zlib';
import { HeadObjectCommand, PutObjectCommand, type PutObjectCommandInput } from '@aws-sdk/client-s3';
import { objectProxyRequests, type ProxyRequest } from '@corvane/bridge/edit-in-place/objectProxy.ts';
import { expect, test, vi } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { clientOf } from '../../testing/testClient.ts';
import { TestSession } from '../../testing/testSession.ts';
import { registerLocalObjectProxy } from './registerLocalObjectProxy.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'films' } });

class TestProxies extends TestSession {
  /** The window's document. */
  readonly frame = { parent: null, detached: false };
  /**
   * The proxy keeps this very frame, so a test that sets `detached` on it makes the proxy's next
   * check find the window gone. Field initializers run once `super()` has returned, so the
   * registry is there already.
   */
  readonly api = clientOf(this.registry, objectProxyRequests, undefined, this.frame);

  constructor() {
    super(aws.credentials);
    registerLocalObjectProxy(this.registry, this);
  }

  /** Starts one; answers its id, and how to read through it. */
  async serve(options: Partial<ProxyRequest> = {}) {
    const reply = await this.api.localObjectProxyStart({
      bucket: 'films',
      key: 'a',
      confirm: true,
      ...options,
    });
    // A refused start ends the test here, with its reason, rather than later with an address that
    // is undefined.
    if (!reply.success) throw new Error(reply.error);
    const { proxyId, url } = reply;
    // `read` waits for the whole content, `begin` only for the headers, which leaves the download
    // under way.
    return { proxyId, url, read: (of?: Reading) => readAt(url, of), begin: (of?: Reading) => begin(url, of) };
  }

  override [Symbol.dispose](): void {
    super[Symbol.dispose]();
    // Disposal is synchronous and cannot wait, so the end of the work is only set going here.
    void this.work.stop();
  }
}

type Reading = Pick<RequestOptions, 'method' | 'headers'>;

/**
 * Without an agent each request has a connection of its own, so none is left open for the next
 * one. `once` rejects on an error event, which is how a closed port gets to the tests as
 * ECONNREFUSED.
 */
async function begin(url: string, of: Reading = {}): Promise<IncomingMessage> {
  const [response] = await once(request(url, { ...of, agent: false }).end(), 'response');
  return response as IncomingMessage;
}

/**
 * Rejects when the connection breaks before the content is complete, so a cut reply cannot pass
 * for a short one.
 */
async function readAt(url: string, of?: Reading) {
  const response = await begin(url, of);
  const content = await buffer(response);
  return { status: response.statusCode, headers: response.headers, content, text: content.toString() };
}

/**
 * What is in `more` comes last, so it can replace the key too.
 */
const put = (Body: string | Buffer, more: Partial<PutObjectCommandInput> = {}) =>
  aws.client().send(new PutObjectCommand({ Bucket: 'films', Key: 'a', Body, ...more }));

const from = (range: string, headers: object = {}) => ({ headers: { range, ...headers } });

// The client does not unpack gzip, so equal bytes show that the proxy passes on what is stored,
// together with its encoding.
test('serves the object as S3 does, with nothing that a browser would keep or run', async () => {
  using session = new TestProxies();
  const Body = gzipSync('Hello');
  const { ETag } = await put(Body, { ContentEncoding: 'gzip', ContentType: 'text/html' });
  const { read } = await session.serve();
  const { headers, content, status } = await read();
  expect([status, content.equals(Body)]).toEqual([200, true]);
  // Compares the whole set of headers: one more that gets through from S3 would fail here.
  expect(headers).toEqual({
    'accept-ranges': 'bytes',
    'cache-control': 'private, no-store',
    connection: 'close',
    'content-encoding': 'gzip',
    'content-length': `${Body.length}`,
    'content-security-policy': "default-src 'none'; sandbox",
    'content-type': 'text/html',
    date: expect.any(String),
    etag: ETag,
    'last-modified': expect.stringMatching(/GMT$/),
    'referrer-policy': 'no-referrer',
    'x-content-type-options': 'nosniff',
  });
  expect(await read({ method: 'HEAD' })).toMatchObject({
    status,
    headers: { ...headers, date: /./ },
    text: '',
  });
  // A HEAD request becomes a HeadObject, so S3 sends no content for it.
  expect(aws.requests().map(({ operation }) => operation)).toEqual(['GetObject', 'HeadObject']);
});

// The second type only begins like a film's, and has to get the sandbox of all that is not one.
test.each([
  ['video/webm', "default-src 'none'; media-src 'self'"],
  ['video/webm, text/html', "default-src 'none'; sandbox"],
])('lets a browser play a film, but run nothing that calls itself %j', async (ContentType, policy) => {
  using session = new TestProxies();
  await put('Hello', { ContentType });
  const { read } = await session.serve();
  expect(await read()).toMatchObject({ headers: { 'content-security-policy': policy } });
});

const whole = { status: 200, text: '0123456789' };
const refused = (status: number, text: string) => ({ status, text });
const fetched = (text: string, range: string) => ({ status: 206, text, headers: { 'content-range': range } });

// Ranges count from 0 and include their end, so 2-4 of the ten bytes is "234", while -2 means the
// last two. A range that the proxy does not serve gives the whole object with status 200, which
// HTTP allows. One that begins at 10, just behind the last byte, is an error of S3 and becomes
// 502.
test.each<[what: string, reading: Reading, answer: object]>([
  ['a part', from('bytes=2-4'), fetched('234', 'bytes 2-4/10')],
  ['all from a byte on', from('bytes=7-'), fetched('789', 'bytes 7-9/10')],
  ['the end', from('bytes=-2'), fetched('89', 'bytes 8-9/10')],
  ['two parts', from('bytes=0-1,4-5'), whole],
  ['what is not counted in bytes', from('items=0-1'), whole],
  ['the rest of another revision', from('bytes=7-', { 'if-range': '"another"' }), whole],
  ['what lies behind the end', from('bytes=10-'), refused(502, 'Upstream object request failed')],
  ['to be allowed to read', { method: 'OPTIONS' }, refused(405, 'Method not allowed')],
  ['to write', { method: 'PUT' }, { ...refused(405, 'Method not allowed'), headers: { allow: 'GET, HEAD' } }],
  ['it by the name of this computer', { headers: { host: 'localhost:1' } }, whole],
  ['it by a name that leads here', { headers: { host: 'example.test' } }, refused(404, 'Not found')],
])('who asks for %s', async (_, reading, answer) => {
  using session = new TestProxies();
  await put('0123456789');
  const { read } = await session.serve();
  expect(await read(reading)).toMatchObject(answer);
});

// The preflight comes as OPTIONS, which is refused with 405 unless the proxy was started with
// `allowCors`. The reply to the read itself needs the origin header as well, or the browser would
// keep the content from the page.
test('web pages may read it when they are allowed to', async () => {
  using session = new TestProxies();
  await put('Hello');
  const { read } = await session.serve({ allowCors: true });
  const origin = { 'access-control-allow-origin': '*' };
  expect(await read({ method: 'OPTIONS' })).toMatchObject({
    status: 204,
    headers: {
      ...origin,
      'access-control-allow-methods': 'GET, HEAD, OPTIONS',
      'access-control-allow-headers': 'Range',
    },
  });
  expect(await read()).toMatchObject({ text: 'Hello', headers: origin });
});

// The keys hold what a URL would change: escapes, a query mark, empty and ".." folders, a line
// break. None of it is in the proxy's address, which is only a random part and "/object".
test.each(['a b+c%2F?#&.txt', '/a//b/../ ', 'é\u{1f3ac}\n'])(
  'finds %j, and nobody without its address',
  async (Key) => {
    using session = new TestProxies();
    await put('Hello', { Key });
    // Spaces around the bucket's name are dropped, but those of a key belong to it: the second key
    // ends in one and is still found.
    const { read, url } = await session.serve({ key: Key, bucket: ' films ' });
    expect(await read()).toMatchObject({ status: 200, text: 'Hello' });
    const { origin, pathname } = new URL(url);
    // What follows the question mark is not compared with the address.
    expect(await readAt(`${url}?title=a`)).toMatchObject({ text: 'Hello' });
    // Forgets the reads so far, so that the check at the end counts only those with a wrong
    // address.
    aws.reset();
    // The path with another beginning is as long as the right one, so it gets past the comparison
    // of lengths to that of the bytes. The others are too short or too long.
    for (const path of [
      '/',
      '/object',
      pathname.slice(0, -1),
      pathname.replace(/^...../, '/AAAA'),
      `${pathname}é`,
    ]) {
      expect(await readAt(origin + path)).toMatchObject({ status: 404, text: 'Not found' });
    }
    // A wrong address is refused before S3 is asked for anything.
    expect(aws.requests()).toEqual([]);
  },
);

// An empty object has no byte 0, so by the rules of HTTP "bytes=0-" cannot be satisfied. The proxy
// has to answer 200 with a length of 0 all the same, for GET and for HEAD.
test('an empty object is empty, also for players, which begin with its first byte', async () => {
  using session = new TestProxies();
  await put('');
  const { read } = await session.serve();
  for (const reading of [{}, from('bytes=0-'), { method: 'HEAD' }, { method: 'HEAD', ...from('bytes=0-') }]) {
    expect(await read(reading)).toMatchObject({ status: 200, text: '', headers: { 'content-length': '0' } });
  }
});

/** A film whose content comes slowly. */
async function beginFilm(session: TestProxies) {
  // One MiB, slowed down, is still on its way when the test does something to the proxy.
  await put(Buffer.alloc(2 ** 20));
  aws.throttle(100_000);
  const proxy = await session.serve({ ttlMinutes: 1 });
  const response = await proxy.begin();
  // Once there is something to read, the download from S3 has surely begun.
  await once(response, 'readable');
  return { ...proxy, response };
}

/** The download from S3 is over, and has not got through. */
const untilBrokenOff = () =>
  expect
    .poll(() => aws.requests().map(({ endedAt, status }) => [endedAt !== undefined, status]))
    .toEqual([[true, undefined]]);

test('a reader that leaves ends the download from S3, also before that has begun to answer', async () => {
  using session = new TestProxies();
  const { response, url } = await beginFilm(session);
  response.destroy();
  await untilBrokenOff();

  aws.reset();
  // This promise never settles, so S3 has the request but does not begin to answer.
  aws.fault('GetObject', { delay: new Promise(() => {}) });
  // Destroying a request that waits for its response emits an error, which would be thrown if
  // nobody listened.
  const waiting = request(url).on('error', () => {});
  waiting.end();
  // Leaving before the proxy has asked S3 would leave no download to break off.
  await expect.poll(() => aws.requests().length).toBe(1);
  waiting.destroy();
  await untilBrokenOff();
  // A reader that leaves says nothing about the object, so no failure is kept.
  expect(await session.api.localObjectProxyStatus()).toMatchObject({ proxies: [{ failure: undefined }] });
});

// The proxy takes 20 connections, and the server drops the other 40 of the 60. Without that limit
// the readers could fill all fifty connections to S3, and the window's own request below would
// wait for ever.
test('programs that read no further leave S3 to the window', async () => {
  using session = new TestProxies();
  await put('Hello');
  const { read } = await session.serve();
  aws.fault('GetObject', { delay: new Promise(() => {}) });
  const refuse = vi.fn();
  const readers = Array.from({ length: 60 }, () => read().catch(refuse));
  await expect.poll(() => [aws.requests('GetObject').length, refuse.mock.calls.length]).toEqual([20, 40]);
  await session.clients.getClient().send(new HeadObjectCommand({ Bucket: 'films', Key: 'a' }));
  // Ends the 20 that still hang. Their rejections are caught as well, so waiting for all the
  // readers comes to an end.
  await session.work.stop();
  await Promise.all(readers);
});

// Setting the system time changes only the date, while timers stay real. The proxy's check, once a
// second, then finds that its one minute is over.
test.each<[what: string, end: (session: TestProxies, proxyId: string) => unknown]>([
  ['it is stopped', ({ api }, proxyId) => api.localObjectProxyStop({ proxyId, confirm: true })],
  ['its time is over', () => vi.setSystemTime(Date.now() + 60_000)],
  ['the user signs out', (session) => session.logOut()],
  ['the sign-in ends', (session) => session.signOut()],
  ['somebody else signs in', (session) => session.signIn({ ...aws.credentials, accessKeyId: 'another' })],
  [
    'the window is loaded anew',
    ({ frame }) => {
      frame.detached = true;
    },
  ],
  ['the program ends', ({ work }) => work.suspend()],
])('is gone when %s, with what is being read', async (_, end) => {
  using session = new TestProxies();
  const { response, proxyId, read } = await beginFilm(session);
  expect(session.work.describeWork()).toMatchObject([{ phrase: 'a local object proxy' }]);
  // Reading starts before the proxy is ended, so the break meets a read that is under way.
  const content = buffer(response);
  try {
    await end(session, proxyId);
    await expect(content).rejects.toThrow('aborted');
  } finally {
    // Otherwise the tests that follow would run with the clock a minute ahead.
    vi.useRealTimers();
  }
  await untilBrokenOff();
  // Not even a refusal comes back: the port itself is closed.
  await expect(read()).rejects.toMatchObject({ code: 'ECONNREFUSED' });
  expect(session.work.describeWork()).toEqual([]);
});

test('is listed without its address until it is stopped, which can be done again', async () => {
  using session = new TestProxies();
  const { proxyId } = await session.serve();
  const status = () => session.api.localObjectProxyStatus();
  // `toEqual` allows no further property with a value, so an address in the list would fail here.
  // A `failure` that is undefined counts as absent.
  expect(await status()).toEqual({
    success: true,
    proxies: [
      {
        proxyId,
        bucket: 'films',
        key: 'a',
        region: 'us-east-1',
        expiresAt: expect.any(String),
        allowCors: false,
        bindAddress: '127.0.0.1',
      },
    ],
  });
  const unasked = { success: false, error: 'Explicit confirmation and proxy ID are required' };
  expect(await session.api.localObjectProxyStop({ proxyId, confirm: false })).toEqual(unasked);
  // The second time there is no such proxy any more, which counts as success too.
  for (let time = 0; time < 2; time++) {
    expect(await session.api.localObjectProxyStop({ proxyId, confirm: true })).toEqual({ success: true });
  }
  expect(await status()).toEqual({ success: true, proxies: [] });
});

test('goes on with the renewed keys of its sign-in, and has expired ones renewed', async () => {
  const renewed = { accessKeyId: 'AKIARENEWED', secretAccessKey: 'renewed' };
  using session = new TestProxies();
  await put('Hello');
  const { read } = await session.serve();
  // Renewed keys belong to the same owner, so the proxy goes on. It asks for the client at each
  // read, and so gets the new keys.
  session.renew(renewed);
  await read();
  const { clients } = session;
  // These keys expire at this very moment, and nothing can renew them until the callback is set
  // below. The read between the two therefore fails with 502.
  clients.setCredentials({ ...aws.credentials, region: 'us-east-1' }, 'accessKey', 'work', Date.now());
  expect(await read()).toMatchObject({ status: 502 });
  clients.setRefreshCallback(async () => session.renew(renewed));
  await read();
  // There are exactly two requests, both with the renewed keys: the read that failed never got to
  // S3.
  expect(aws.requests()).toMatchObject([renewed, renewed].map(({ accessKeyId }) => ({ accessKeyId })));
});

// When the server ignores conditions, it sends the new content as if nothing had changed, and the
// proxy has to notice that by itself.
test.each([false, true])(
  'parts are those of one revision (server without conditions: %s)',
  async (ignoreConditions) => {
    using session = new TestProxies();
    await put('old film');
    const { read } = await session.serve();
    // The first read settles which revision the parts belong to.
    expect(await read(from('bytes=0-2'))).toMatchObject({ text: 'old' });
    await put('new film');
    aws.fault('GetObject', { ignoreConditions });
    const text = 'The object has been replaced. Start a new proxy for its new content.';
    // From byte 4 on, both revisions read "film", so the content could not show the difference;
    // the status does.
    expect(await read(from('bytes=4-'))).toMatchObject({ status: 410, text });
    expect(await session.api.localObjectProxyStatus()).toMatchObject({ proxies: [{ failure: text }] });
    expect(await read()).toMatchObject({ text: 'new film' });
    // Reading the whole new object does not move the proxy to that revision: parts of it are
    // refused even afterwards.
    expect(await read(from('bytes=4-'))).toMatchObject({ status: 410 });
  },
);

test('nobody takes a part for the whole when S3 breaks off', async () => {
  using session = new TestProxies();
  await put('0123456789');
  const { read } = await session.serve();
  aws.fault('GetObject', { cutReplyAfter: 5 });
  // Five of the ten bytes arrive, and then the proxy has to break its own connection too.
  await expect(read()).rejects.toThrow('aborted');
});

// Each case is arranged before the proxy starts, and the start succeeds nevertheless: only a read
// finds out that the object cannot be had. The reader gets a general answer, while the reason is
// in the status for the window.
test.each<[what: string, arrange: () => unknown, answer: object, failure: string]>([
  ['is missing', () => {}, refused(404, 'Object not found'), 'The last attempt failed: NoSuchKey'],
  [
    'is archived',
    () => put('Hello', { StorageClass: 'GLACIER' }),
    refused(502, 'Upstream object request failed'),
    'The object is archived. Restore it first.',
  ],
  [
    'is not for the user',
    () => aws.fault('GetObject', { status: 403, code: 'AccessDenied' }),
    refused(502, 'Upstream object request failed'),
    'The last attempt failed: AccessDenied.',
  ],
])('says why an object that %s cannot be read, until it can', async (_, arrange, answer, failure) => {
  using session = new TestProxies();
  const status = async () => (await session.api.localObjectProxyStatus()).proxies[0]?.failure;
  await arrange();
  const { read } = await session.serve();
  expect(await read()).toMatchObject(answer);
  expect(await status()).toContain(failure);
  aws.reset();
  await put('Hello');
  expect(await read()).toMatchObject({ text: 'Hello' });
  // A read that succeeds clears the failure of the one before.
  expect(await status()).toBeUndefined();
});

const lifetime = 'Local proxy lifetime must be between 1 and 60 minutes';
const names = 'Bucket, object key, and Region are required';

// Each input replaces one field of a request that is otherwise valid, so only that field can be
// the cause. `undefined` stands for no input at all. Confirmation has to be `true` itself, and the
// lifetime a whole number: neither "yes" nor "15" will do.
test.each<[input: object | undefined, error: string]>([
  [undefined, 'Explicit confirmation is required'],
  [{ confirm: 'yes' }, 'Explicit confirmation is required'],
  [{ ttlMinutes: 0 }, lifetime],
  [{ ttlMinutes: 61 }, lifetime],
  [{ ttlMinutes: 1.5 }, lifetime],
  [{ ttlMinutes: '15' }, lifetime],
  [{ bucket: ' ' }, names],
  [{ bucket: 'a\nb' }, names],
  [{ key: '' }, names],
  [{ key: 'a\0' }, names],
])('refuses %j', async (input, error) => {
  using session = new TestProxies();
  const sent = input && { bucket: 'films', key: 'a', confirm: true, ...input };
  expect(await session.api.localObjectProxyStart(sent as never)).toMatchObject({ success: false, error });
  // A refused request leaves no proxy running.
  expect(session.work.describeWork()).toEqual([]);
});

test('lasts a quarter of an hour unless the user wants less or more, and needs somebody who is signed in', async () => {
  using session = new TestProxies();
  const minutes = async (ttlMinutes?: number) => {
    const reply = await session.api.localObjectProxyStart({
      bucket: 'films',
      key: 'a',
      ttlMinutes,
      confirm: true,
    });
    // Gives the minutes that are left, or `false` when the start was refused. With 0 digits
    // `toBeCloseTo` allows half a minute either way, so the time the call takes does not matter.
    return reply.success && (Date.parse(reply.expiresAt) - Date.now()) / 60_000;
  };
  expect(await minutes()).toBeCloseTo(15, 0);
  expect(await minutes(60)).toBeCloseTo(60, 0);
  session.signOut();
  expect(await minutes()).toBe(false);
});
