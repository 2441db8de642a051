/*
 * Runs fetchUrlStream against a local web server that each test starts for itself. A test queues
 * faults or redirects in `web.next`, one for each coming request, asks through the `get` helper,
 * and checks the answer or error, often together with the requests that the server noted. This way
 * redirects, headers and credentials are judged by what really went out.
 */
import { text } from 'node:stream/consumers';
import { expect, it } from 'vitest';
import { startWebServer, type WebFault } from '../../../../test/support/webServer.ts';
import { fetchUrlStream } from './fetchUrlStream.ts';

/**
 * No proxy and no extra certificates: sourceAgent takes `undefined` for empty settings.
 */
const network = { networkOptionsSnapshot: () => undefined };

function get(address: string, headers?: Record<string, string>, signal = new AbortController().signal) {
  return fetchUrlStream(address, { headers, network, signal });
}

it('answers the body and what the server says of it', async () => {
  const lastModified = 'Thu, 01 Jan 2026 00:00:00 GMT';
  const web = await startWebServer({
    content: 'hello',
    etag: '"1"',
    lastModified,
    contentType: 'text/plain',
  });
  // The query reaches the server, the fragment `#there` does not. The lower-case `accept` must
  // replace the default `Accept`, which works because hasHeader ignores letter case.
  const { body, ...answer } = await get(`${web.origin}/a?key=1#there`, { accept: 'text/*' });
  expect(await text(body)).toBe('hello');
  expect(answer).toEqual({
    statusCode: 200,
    contentLength: 5,
    contentType: 'text/plain',
    contentEncoding: undefined,
    contentRange: undefined,
    etag: '"1"',
    lastModified,
  });
  expect(web.requests).toEqual([
    {
      path: '/a?key=1',
      headers: {
        host: new URL(web.origin).host,
        connection: 'close',
        accept: 'text/*',
        'accept-encoding': 'identity',
        'user-agent': 'OndrithCorvane-UrlUpload/1.0',
      },
    },
  ]);
});

it('gives what may be a key to the first server only, also when another one leads back', async () => {
  const web = await startWebServer({ content: 'hello' });
  // Four requests follow: `/`, `/b`, `/c` at the other origin, and `/d` back at the first. The
  // headers are filtered before `/c`, and the loop goes on with the filtered ones, so nothing
  // brings the key back for `/d`.
  web.next.push(
    { redirectTo: '/b' },
    { redirectTo: `${web.otherOrigin}/c` },
    { redirectTo: `${web.origin}/d` },
  );
  const { body } = await get(web.origin.replace('//', '//me%40home:pass@'), {
    'X-Key': 'secret',
    RANGE: 'bytes=1-',
  });
  // `RANGE` survives the filter, which compares names in lower case. From byte 1 on, `hello` is
  // `ello`.
  expect(await text(body)).toBe('ello');
  // The `%40` of the address must be decoded before the encoding as Base64.
  const basic = `Basic ${btoa('me@home:pass')}`;
  expect(web.requests.map(({ headers }) => [headers.authorization, headers['x-key'], headers.range])).toEqual(
    [
      [basic, 'secret', 'bytes=1-'],
      [basic, 'secret', 'bytes=1-'],
      [undefined, undefined, 'bytes=1-'],
      [undefined, undefined, 'bytes=1-'],
    ],
  );
});

it('prefers the Authorization that the user has typed to that of the address', async () => {
  const web = await startWebServer({ content: 'hello' });
  await get(web.origin.replace('//', '//me@'), { authorization: 'Bearer token' });
  expect(web.requests[0]!.headers.authorization).toBe('Bearer token');
});

it('follows five redirects, and no sixth', async () => {
  const web = await startWebServer({ content: 'hello' });
  const redirect = { redirectTo: '/' };
  web.next.push(redirect, redirect, redirect, redirect, redirect);
  expect((await get(web.origin)).statusCode).toBe(200);
  web.always = redirect;
  await expect(get(web.origin)).rejects.toThrow('Too many redirects (>5)');
  // Six requests for the first call, five redirects and the file, and six for the second, whose
  // sixth answer is a redirect too many.
  expect(web.requests).toHaveLength(12);
});

const expired =
  'The link has expired. Get a fresh link to the same file and retry with it: the upload goes on from where it stopped.';
const denied = 'The source server denied access. Check the URL and any required request headers.';
const notFound = 'The source file was not found. Check the URL and start a new upload with a working link.';
const other = 'The source server could not provide the file. Check the URL or try again later.';

// Only the named properties are compared. A 302 without a Location counts as a refusal. The
// million spaces push the telling words beyond the 4096 characters after which reading stops, so
// the advice is the one for a plain 403. The last two rows fail in checkAddress, before a second
// request.
it.each<[WebFault, object]>([
  [{ status: 404 }, { message: `HTTP 404 Not Found: ${notFound}`, statusCode: 404, needsLink: true }],
  [{ status: 410 }, { message: `HTTP 410 Gone: ${notFound}`, needsLink: true }],
  [{ status: 403 }, { message: `HTTP 403 Forbidden: ${denied}`, needsLink: true }],
  [{ status: 500 }, { message: `HTTP 500 Internal Server Error: ${other}`, needsLink: false }],
  [{ status: 302 }, { message: `HTTP 302 Found: ${other}`, needsLink: false }],
  // Amazon S3, Azure and Google.
  [
    { status: 403, text: '<Error><Code>AccessDenied</Code><Message>Request has expired</Message>' },
    { message: `HTTP 403 Forbidden: ${expired}`, statusCode: 403, needsLink: true },
  ],
  [
    { status: 403, text: 'Signature not valid in the specified time frame: Start […]' },
    { message: `HTTP 403 Forbidden: ${expired}` },
  ],
  [
    { status: 400, text: '<Code>ExpiredToken</Code><Message>Invalid argument.</Message>' },
    { message: `HTTP 400 Bad Request: ${expired}`, needsLink: true },
  ],
  [
    { status: 403, text: `${' '.repeat(1_000_000)}Request has expired` },
    { message: `HTTP 403 Forbidden: ${denied}` },
  ],
  [
    { raw: 'HTTP/1.1 101 Switching Protocols\r\nConnection: upgrade\r\nUpgrade: h2c\r\n\r\n' },
    { message: 'The source server has given no answer.' },
  ],
  [{ redirectTo: 'ftp://host/file' }, { message: 'Unsupported URL scheme: ftp:' }],
  [{ redirectTo: 'http://[' }, { message: 'The source leads to an address that cannot be read.' }],
])('says what a server refuses, and what to do then: %j', async (fault, failure) => {
  const web = await startWebServer({ content: 'hello' });
  web.next.push(fault);
  await expect(get(web.origin)).rejects.toMatchObject(failure);
});

// The first fault stops the wait for an answer, which the request's signal must end; the second
// stops within the body, which needs addAbortSignal.
it.each([{ isSilent: true }, { holdAfter: 2 }])(
  'can be stopped while the server is silent: %j',
  async (fault) => {
    const web = await startWebServer({ content: 'hello' });
    web.next.push(fault);
    const stop = new AbortController();
    const reading = get(web.origin, {}, stop.signal).then(({ body }) => text(body));
    await web.held();
    stop.abort();
    await expect(reading).rejects.toThrow('aborted');
  },
);
