/*
 * Runs real scripts through executeJavaScript, each in a process of its own, and compares what
 * comes back: output, success, error and the closing list of files. The tests share one AWS
 * endpoint with a bucket "photos", started before any of them is registered. Most go through a
 * helper that fills in keys, endpoint and time limit, and a second helper also demands success and
 * cuts off the list of files. The later tests look at the other end as well, at the requests,
 * objects and tunnels that a script left there.
 */
import { once } from 'node:events';
import { existsSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { ListObjectsV2Command, PutObjectCommand } from '@aws-sdk/client-s3';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { makeCertificate } from '../../../../test/support/certificates.ts';
import { startConnectProxy } from '../../../../test/support/connectProxy.ts';
import { passOnTo, startTlsServer } from '../../../../test/support/tlsServers.ts';
import { RunFolder } from '../runFolder.ts';
import { executeJavaScript, type Script } from './executeJavaScript.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
// Each script that ends with an error is also logged by executeJavaScript through console.error,
// which would clutter the results of the tests.
beforeEach(() => void vi.spyOn(console, 'error').mockImplementation(() => {}));
afterEach(() => void vi.restoreAllMocks());

/**
 * The options come last and replace whole values: a test that passes its own network loses the
 * shared endpoint unless it names it again.
 */
async function run(code: string, options: Partial<Script> = {}) {
  // The execution time differs from run to run, so it is checked here and taken out. The rest can
  // then be compared exactly.
  const { executionTime, ...result } = await executeJavaScript({
    code,
    language: 'javascript',
    credentials: { ...aws.credentials, region: aws.region },
    timeout: 60_000,
    network: { AWS_ENDPOINT_URL: aws.endpoint },
    signal: new AbortController().signal,
    ...options,
  });
  expect(executionTime).toBeGreaterThan(0);
  return result;
}

/**
 * It starts with a line break, so a script that printed "begun" gives "begun", an empty line and
 * then the list. It holds as long as the script leaves its folder as it found it.
 */
const listing = `
[sandbox] Files in scratch directory at execution end:
  - file-to-upload (44 bytes) (pre-seeded sample)`;

/** The same without the list of files. */
async function print(code: string): Promise<string> {
  const { output = '', success } = await run(code);
  // On failure the comparison shows the whole output instead of a bare false, so the script's own
  // error can be read in the report.
  expect(output.endsWith(listing) && success ? 'succeeded' : output).toBe('succeeded');
  return output.slice(0, -listing.length);
}

test('a script finds what it is given, and nothing else but the language', async () => {
  // Names that are the language's own are filtered out, but those in ofRuntime are listed even so.
  // URL or WebAssembly would therefore show up if they were left. For the eight bare values the
  // prototype is null, which join turns into nothing, leaving seven commas; one that is not frozen
  // would print "false".
  const printed = await print(`
    const ofLanguage = /^[A-Z]|^(undefined|globalThis|escape|unescape|eval|(is|parse|decode|encode).+)$/;
    const ofRuntime = /^(Buffer|Promise|URL|TextEncoder|Event|WebAssembly)$/;
    const names = Object.getOwnPropertyNames(globalThis);
    console.log(names.filter((name) => !ofLanguage.test(name) || ofRuntime.test(name)).sort().join(' '));
    console.log(JSON.stringify(process), Object.keys(Buffer).join(' '), __filename === __dirname + '/sandbox.js');
    const bare = [globalThis, console, process, Buffer, require, require('fs'), require('fs/promises'), Promise];
    console.log(bare.map((value) => Object.isFrozen(value) && Object.getPrototypeOf(value)).join() === ',,,,,,,');
    console.log(Promise.constructor, Promise.prototype, (async () => {})() instanceof Promise);
  `);
  // The last line shows that the promise of an async function, which the replaced Promise did not
  // make, still counts as an instance of it.
  expect(printed).toBe(`\
Buffer Promise __dirname __filename clearInterval clearTimeout console process require setInterval setTimeout
{"env":{"AWS_REGION":"us-east-1","AWS_DEFAULT_REGION":"us-east-1"}} alloc from concat isBuffer byteLength true
true
undefined undefined true
`);
});

// Names are compared after their path is resolved: "stream/../fs" is the same module as "fs", and
// "./util" loads too. "crypto/../../x" would climb out and gets a message of its own, while
// "util/none" is not refused but simply not found.
test('it loads the listed modules alone', async () => {
  const printed = await print(`
    const fs = require('fs');
    console.log(require('stream/../fs') === fs, require('fs/promises') === fs.promises, !!require('./util').inspect);
    console.log(typeof require('stream/promises').pipeline, typeof require('@aws-sdk/lib-storage').Upload);
    for (const name of ['child_process', 'node:fs', 'fs/constants', 'crypto/../../x', '@aws-sdk/client-s3/../../evil', 'util/none'])
      try {
        require(name);
      } catch ({ message }) {
        console.log(message);
      }
  `);
  expect(printed).toBe(`\
true true true
function function
Module 'child_process' is not whitelisted for execution
Module 'node:fs' is not whitelisted for execution
Module 'fs/constants' is not whitelisted for execution
Module 'crypto/../../x' contains path traversal and is not allowed
Module '@aws-sdk/client-s3/../../evil' is not whitelisted for execution
Cannot find module 'util/none'
`);
});

// Paths from outside are mapped into the folder: "/etc/hosts" ends up as "hosts" and "../../two"
// as "two". A path without a usable name, such as "..", becomes "scratch.bin", whose 5 bytes are
// the word "three".
test('its files all lie in its own folder', async () => {
  const { output } = await run(`
    const fs = require('fs');
    fs.writeFileSync('/etc/hosts', 'one');
    await fs.promises.writeFile('../../two', 'two');
    fs.mkdirSync('a/folder');
    await new Promise((resolve) => fs.createWriteStream('..').end('three', resolve));
    console.log(fs.readFileSync('./hosts', 'utf8'), fs.existsSync('/two'), fs.statSync('scratch.bin').size);
    for (const path of ['', 5, Buffer.from('/etc/hosts')]) await fs.promises.readFile(path).catch(({ message }) => console.log(message));
    try {
      fs.createReadStream('x', { fd: 0 });
    } catch ({ message }) {
      console.log(message);
    }
  `);
  const refusal = 'fs path must be a non-empty string in the sandbox\n';
  // Both sides are sorted, so the order in which the files are listed does not matter. Repeated
  // lines still count, so all three refusals must be there.
  expect(output?.split('\n').sort()).toEqual(
    [
      'one true 5',
      ...refusal.repeat(3).trimEnd().split('\n'),
      'A stream of the sandbox takes neither "fd" nor "fs"',
      ...listing.split('\n'),
      ...['  - hosts (3 bytes)', '  - two (3 bytes)', '  - scratch.bin (5 bytes)'],
    ].sort(),
  );
});

test('all that it prints is kept, without its keys', async () => {
  const keys = {
    accessKeyId: 'AKIARUNRUNRUNRUN',
    secretAccessKey: 'run/run+run/run+run',
    sessionToken: 'token-of-the-run',
  };
  // The keys are printed in several ways: plain, as Base64, in capitals, through the script's
  // console and the runtime's, and as the name of a file. The last shows that the list of files is
  // redacted like the output.
  const { output, success } = await run(
    `
    const circle = {};
    circle.circle = circle;
    console.log([1, { a: null }], circle, undefined, null, 5n, new TypeError('wrong'));
    console.info('some'); console.warn('more');
    require('console').log('${keys.accessKeyId} %s', '${btoa(keys.secretAccessKey)}');
    require('console').warn('${keys.sessionToken.toUpperCase()}');
    new (require('console').Console)(require('console')._stdout).log('${keys.secretAccessKey}');
    console.error('bad', '${keys.secretAccessKey}');
    require('console').error('worse');
    require('fs').unlinkSync('file-to-upload');
    require('fs').writeFileSync('of-${keys.accessKeyId}', '');
  `,
    { credentials: { ...keys, region: aws.region } },
  );
  // Nothing was thrown here. Writing to the error output is enough to make success false, and
  // those lines are gathered under their own heading after the others.
  expect({ output, success }).toEqual({
    success: false,
    output: `\
[
  1,
  {
    "a": null
  }
] [Unserializable object] undefined null 5 TypeError: wrong
[INFO] some
[WARN] more
***REDACTED_ACCESS_KEY*** ***REDACTED_SECRET_KEY_B64***
[WARN] ***REDACTED_SESSION_TOKEN***
***REDACTED_SECRET_KEY***

[ERRORS]
bad ***REDACTED_SECRET_KEY***
worse

[sandbox] Files in scratch directory at execution end:
  - of-***REDACTED_ACCESS_KEY*** (0 bytes)`,
  });
});

test('output beyond the limit gives way to one notice, and the script goes on', async () => {
  // This prints about 30 million characters. The file "end" is written after the loop, so finding
  // it in the list proves that the script was not ended at the limit.
  const { output, success } = await run(`
    for (let count = 0; count < 300; count++) console.log('x'.repeat(100_000));
    require('fs').writeFileSync('end', '');`);
  expect(success).toBe(true);
  // The kept text is removed only if it runs to at least five million characters. With less, the
  // notice would not come first and the match would fail.
  expect(output?.replace(/[x\n]{5000000,}/, '')).toMatch(
    /^\[OUTPUT TRUNCATED - exceeded maximum output size\]\n\n\[sandbox\] Files[\s\S]+- end/,
  );
});

// Timers still pending when the script's body ends are cancelled, so "never" does not appear. A
// thrown error lands in the error output, even when its message speaks of time, and leaves the
// error field unset. Code that does not compile sets that field, and none of it runs, not even the
// first line.
test.each([
  ['', { success: true, output: listing }],
  [
    'setTimeout(() => console.log("never"), 50); setInterval(() => console.log("never"), 1);',
    { success: true, output: listing },
  ],
  [
    'throw new Error("it timed out")',
    { success: false, output: `\n[ERRORS]\nRuntime error: it timed out\n${listing}` },
  ],
  [
    'setTimeout(() => { throw 5 }); await new Promise((done) => setTimeout(done, 50)); Promise.reject(new Error("6"))',
    { success: false, output: `\n[ERRORS]\nRuntime error: 5\nRuntime error: 6\n${listing}` },
  ],
  ['console.log(1);\nconst a = ;', { success: false, output: listing, error: "Unexpected token ';'" }],
])('ends as it should: %s', async (code, result) => {
  expect(await run(code)).toEqual(result);
});

// The message depends on whether the script has waited yet. A loop before any await is cut off by
// the time limit of the script's first run, and an endless wait by a timer in the process. A loop
// after an await keeps that timer from firing, so the process has to be ended from outside; its
// limit there is 2 * 2000 + 20000 = 24000 ms.
test.each([
  ['for (;;);', 'Script execution timed out after 2000ms'],
  ['await new Promise(() => {})', 'Async execution timed out after 2000ms'],
  ['await null; for (;;);', 'Async execution timed out after 2000ms'],
])('its time runs out: %s', async (code, error) => {
  // The word printed first must survive each of these endings, which it does because the console
  // writes at once.
  const result = await run(`console.log('begun'); ${code}`, { timeout: 2000 });
  expect(result).toEqual({ success: false, output: `begun\n${listing}`, error });
});

test('nothing of it is left when it is stopped', async () => {
  const stop = new AbortController();
  await aws.client().send(new PutObjectCommand({ Bucket: 'photos', Key: 'a', Body: '' }));
  const running = run(
    `console.log(__dirname);
    await new (require('@aws-sdk/client-s3').S3)({}).listBuckets({});
    for (;;);`,
    { signal: stop.signal },
  );
  // Once the request has arrived, the folder's name is already printed and the script is running.
  // Stopping it earlier could leave no name to check.
  await expect.poll(() => aws.requests('ListBuckets')).toHaveLength(1);
  stop.abort(new Error('Stopped because you signed out.'));
  const { error, output = '' } = await running;
  expect(error).toBe('Stopped because you signed out.');
  const [folder = ''] = output.split('\n');
  // Without this check an empty name would pass the next one, as no such path exists.
  expect(folder).toContain('mirelo-sandbox-');
  expect(existsSync(folder)).toBe(false);
});

describe('at AWS', () => {
  test('it signs with its own keys, whatever it says', async () => {
    // The script passes other keys to its clients, which must have no effect. The 6,000,000 bytes
    // exceed the 5 MiB that Upload sends as one part, so the upload in several parts is covered
    // too.
    const printed = await print(`
      const { S3Client, S3, PutObjectCommand, GetObjectCommand } = require('@aws-sdk/client-s3');
      const { Upload } = require('@aws-sdk/lib-storage');
      const { getSignedUrl } = require('@aws-sdk/s3-request-presigner');
      const fs = require('fs');
      const other = { accessKeyId: 'AKIAOTHER', secretAccessKey: 'other' };
      const client = new S3Client({ region: 'us-east-1', credentials: other });
      await client.send(new PutObjectCommand({ Bucket: 'photos', Key: 'a', Body: fs.createReadStream('file-to-upload') }));
      await client.send(new PutObjectCommand({ Bucket: 'photos', Key: 'b', Body: new Uint8Array(3), Expires: new Date(0) }));
      await new Upload({ client, params: { Bucket: 'photos', Key: 'c', Body: Buffer.alloc(6_000_000) } }).done();
      const { Body, LastModified } = await new S3({ credentials: other }).getObject({ Bucket: 'photos', Key: 'a' });
      await require('stream/promises').pipeline(Body, fs.createWriteStream('downloaded'));
      console.log(fs.readFileSync('downloaded', 'utf8').length, LastModified instanceof Date);
      fs.unlinkSync('downloaded');
      const error = await client.send(new GetObjectCommand({ Bucket: 'photos', Key: 'none' })).catch((error) => error);
      console.log(error, error instanceof Error);
      console.log(await getSignedUrl(client, new GetObjectCommand({ Bucket: 'photos', Key: 'a' })));
    `);
    const [link] = /http.*/.exec(printed) ?? [];
    expect(printed).toBe(`44 true\nNoSuchKey: The specified key does not exist. true\n${link}\n`);
    // Fetched without any headers of its own, the link works only through the signature in its
    // address.
    expect((await fetch(link!)).status).toBe(200);
    const signers = aws
      .requests()
      .map(({ headers }) => /Credential=(\w+)/.exec(headers.authorization ?? '')?.[1]);
    // Requests without an authorization header, such as the fetch of the link, yield undefined and
    // are filtered out first.
    expect(new Set(signers.filter(Boolean))).toEqual(new Set([aws.credentials.accessKeyId]));
  });

  test('what it does not wait for is done before it ends', async () => {
    // The script's body ends while the request is still under way. By then its timers are
    // cancelled and the time limit no longer holds the process, so it is the request that keeps it
    // alive until "done" is printed.
    const { success, output } = await run(`
      const { S3Client, PutObjectCommand } = require('@aws-sdk/client-s3');
      const put = async () => {
        await new S3Client({}).send(new PutObjectCommand({ Bucket: 'photos', Key: 'late', Body: 'x' }));
        console.log('done');
      };
      put();`);
    expect({ success, output }).toEqual({ success: true, output: `done\n${listing}` });
    const { Contents } = await aws.client().send(new ListObjectsV2Command({ Bucket: 'photos' }));
    expect(Contents?.map(({ Key }) => Key)).toEqual(['late']);
  });
  test('an answer that it does not read does not hold it up', async () => {
    // With 0 the server never closes an idle connection by itself, so the script's process must
    // let go of it to end.
    const server = createServer({ keepAliveTimeout: 0 }, (_, response) => response.end('x'));
    await once(server.listen(0, '127.0.0.1'), 'listening');
    const { port } = server.address() as AddressInfo;
    const { success, output } = await run(
      `const { S3Client, GetObjectCommand } = require('@aws-sdk/client-s3');
      const { Body } = await new S3Client({}).send(new GetObjectCommand({ Bucket: 'photos', Key: 'a' }));
      console.log(typeof Body);`,
      { network: { AWS_ENDPOINT_URL: `http://127.0.0.1:${port}` } },
    );
    // The connections are dropped as well, since one that stays open would keep the server from
    // closing.
    server.close().closeAllConnections();
    expect({ success, output }).toEqual({ success: true, output: `object\n${listing}` });
  });
  test('it goes through the proxy, and trusts the certificates that are added', async () => {
    // The server's certificate is issued by an authority made here, so the script can trust it
    // only through the bundle passed as AWS_CA_BUNDLE.
    const company = makeCertificate({ name: 'Company CA', ca: true });
    const ofServer = makeCertificate({ name: 'server', hosts: ['localhost'], issuer: company });
    await using server = await startTlsServer(ofServer, passOnTo(aws.endpoint));
    await using proxy = await startConnectProxy();
    await using folder = await RunFolder.create('certificates-');
    const bundle = join(folder.path, 'company.pem');
    writeFileSync(bundle, company.cert);
    const host = `localhost:${server.port}`;
    const { output } = await run(
      `const { Buckets } = await new (require('@aws-sdk/client-s3').S3)({}).listBuckets({});
      console.log(Buckets.map(({ Name }) => Name).join());`,
      { network: { AWS_ENDPOINT_URL: `https://${host}`, HTTPS_PROXY: proxy.url, AWS_CA_BUNDLE: bundle } },
    );
    expect(output).toBe(`photos\n${listing}`);
    // The listing of buckets would look the same over a direct connection. The recorded tunnel
    // shows that it went through the proxy, and just once.
    expect(proxy.tunnels).toEqual([host]);
  });
});
