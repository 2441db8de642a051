/*
 * Runs the upload page in a real Chromium, opened from the disk, against a local AWS. openPage
 * makes a zone, saves its page through the stubbed dialog, optionally tampers with it and opens
 * it; choose then hands it files, and uploads asks the session what has arrived. Session, browser
 * and bucket are shared by the tests, and the helpers take the last zone listed for the current
 * one, so the tests have to run one after another.
 */
import { once } from 'node:events';
import { readFileSync, truncateSync, writeFileSync } from 'node:fs';
import http, { type RequestListener } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { PutObjectCommand } from '@aws-sdk/client-s3';
import type { NewDropZone } from '@corvane/bridge/delivery/dropZones.ts';
import { findBrowser } from '@corvane/shell/browser/findBrowser.ts';
import { type Browser, chromium, type Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { TestDropZones } from './testDropZones.ts';

const Bucket = 'inbox';
const aws = await startAwsForTests({ bucket: { Bucket } });
let session: TestDropZones;
let browser: Browser;
beforeAll(async () => {
  session = new TestDropZones(aws.credentials);
  // Chromium doesn't start with its sandbox when run by root, as is common in containers. Windows
  // has no getuid, hence the optional call.
  browser = await chromium.launch({
    executablePath: findBrowser(),
    args: process.getuid?.() === 0 ? ['--no-sandbox'] : [],
  });
});
afterAll(async () => {
  await browser.close();
  session[Symbol.dispose]();
});
beforeEach(async () => {
  await session.api.dropZonesApplyCors({ bucketName: Bucket });
});

interface Changes {
  /** Fields that somebody has put into the form in place of the page's own. */
  fields?: Record<string, string>;
  /** What somebody has changed in the file of the page. */
  edit?: (html: string) => string;
}

/** Opens the page of a new zone from the disk, as whoever got it by mail. */
async function openPage(zone: Partial<NewDropZone> = {}, { fields = {}, edit }: Changes = {}): Promise<Page> {
  // The spread comes last, so a test's own values win. With 20 bytes as the limit, the 10 bytes
  // that choose sends by default fit, and 21 are the first too many.
  const made = await session.api.dropZonesCreate({
    name: 'Photos',
    bucketName: Bucket,
    prefix: 'incoming/',
    region: 'us-east-1',
    expiresInSeconds: 3600,
    maxSizeBytes: 20,
    maxFiles: null,
    allowedContentTypes: ['image/'],
    template: 'minimal',
    ...zone,
  });
  if (!made.success) throw new Error(made.error);
  // Has to be set before the save, since the stubbed dialog answers with it.
  session.savePath = join(session.folder, `${made.zone.id}.html`);
  await session.api.dropZonesSaveHTMLToDisk(made.zone);
  if (edit) writeFileSync(session.savePath, edit(readFileSync(session.savePath, 'utf8')));
  const page = await browser.newPage();
  // Runs before the page's own scripts, so whatever they append later passes through here. The
  // function is sent to the browser as text and can't see variables of this file, which is why the
  // fields come in as an argument.
  await page.addInitScript((changed) => {
    const { append } = FormData.prototype;
    FormData.prototype.append = function (this: FormData, name: string, value: string) {
      append.call(this, name, changed[name] ?? value);
    } as typeof append;
  }, fields);
  await page.goto(`file://${session.savePath}`);
  return page;
}

const choose = (page: Page, name: string, size = 10, mimeType = '') =>
  page.locator('#choose').setInputFiles({ name, mimeType, buffer: Buffer.alloc(size) });
const newestZone = async () => {
  const reply = await session.api.dropZonesList();
  if (!reply.success) throw new Error(reply.error);
  return reply.zones.at(-1)!;
};
/**
 * Cuts off the zone's prefix, which leaves the part of each key that the page itself has chosen.
 */
const uploads = async () => {
  const zone = await newestZone();
  const reply = await session.api.dropZonesListUploads(zone);
  return reply.success ? reply.uploads.map(({ key }) => key.slice(zone.keyPrefix.length)) : [];
};

test('sends each file once, also when the connection broke or only the answer got lost', async () => {
  const page = await openPage();
  // Two faults, each for one request: a reply cut off at its first byte, and a 503. The page has
  // to try again after both.
  aws.fault('PostObject', { times: 1, cutReplyAfter: 0 });
  aws.fault('PostObject', { times: 1, status: 503, code: 'SlowDown' });
  // No browser knows this type.
  await choose(page, 'DSC_1.dng');
  await choose(page, 'b.png', 10, 'image/png');
  await page.getByText('All files have arrived.').waitFor();
  // Ten word characters and a dash stand before each file name and are taken off here. A file
  // stored twice under different keys would still show as a third entry. Sorting makes the order
  // of arrival irrelevant.
  expect((await uploads()).map((key) => key.replace(/^\w{10}-/, '')).sort()).toEqual(['DSC_1.dng', 'b.png']);
  await page.close();
});

test('refuses by itself what the storage would not take, and says so', async () => {
  const page = await openPage({ maxFiles: 1 });
  const notice = page.getByRole('alert');
  await choose(page, 'big.png', 21);
  await expect.poll(() => notice.innerText()).toBe('“big.png” is too large: 20 bytes is the most.');
  await choose(page, 'a.txt', 1, 'text/plain');
  await expect.poll(() => notice.innerText()).toContain('“a.txt” is not one of the file types');
  // Takes the only place there is. The two files refused before must not have used it up, or this
  // one would never arrive.
  await choose(page, 'a.png');
  await choose(page, 'b.png');
  await expect.poll(() => notice.innerText()).toBe('No more than 1 file can be sent from here.');
  await page.getByText('All files have arrived.').waitFor();
  await page.close();
});

const withdrawn = /^The storage no longer accepts files from this page/;
// Each case gets around the page's own checks, so that the refusal comes from the storage. With
// the page's limit raised to 99, it sends 21 bytes, which the signed limit of 20 forbids. In the
// last case only the year of endsAt is replaced, as the digits stop at the first dash: the page
// believes it is open until 2999, while the signature ended after one second.
test.each<[string, RegExp, Changes & { size?: number; zone?: Partial<NewDropZone> }]>([
  [
    'a file that is too large',
    /^This file is too large/,
    { size: 21, edit: (html) => html.replace('"maxSizeBytes":20', '"maxSizeBytes":99') },
  ],
  ['another type', /^Files of this type are not accepted/, { fields: { 'Content-Type': 'text/html' } }],
  ['another prefix', /accepts no file under this name/, { fields: { key: 'elsewhere/a.png' } }],
  ['the name of a file', /accepts no file under this name/, { fields: { key: 'incoming/contract.pdf' } }],
  ['a forged form', withdrawn, { fields: { 'x-amz-signature': '0'.repeat(64) } }],
  [
    'a page that has ended',
    /^This page has expired/,
    { zone: { expiresInSeconds: 1 }, edit: (html) => html.replace(/"endsAt":"\d+/, '"endsAt":"2999') },
  ],
])('says why the storage refuses %s', async (_case, reason, { size, zone, ...changes }) => {
  // The file that one case tries to overwrite. It lies outside the zone's prefix, so it isn't
  // among the uploads expected to be empty below.
  await aws.client().send(new PutObjectCommand({ Bucket, Key: 'incoming/contract.pdf', Body: 'signed' }));
  const page = await openPage(zone, changes);
  // Only the case of the ended page brings a zone, and it must have expired before a file is
  // chosen.
  if (zone) await expect.poll(async () => (await newestZone()).expired).toBe(true);
  await choose(page, 'a.png', size);
  await expect.poll(() => page.locator('.failed .status').innerText()).toMatch(reason);
  expect(await uploads()).toEqual([]);
  await page.close();
});

test('says when it has ended, and takes a name for nothing but text', async () => {
  // Would close a script element and add an image if it were written into the page unescaped. As
  // the heading it must come back letter for letter.
  const name = '</script><img src=x onerror=alert(1)>';
  const page = await openPage({ name, note: name, template: 'branded', expiresInSeconds: 2 });
  expect(await page.getByRole('heading', { level: 1 }).innerText()).toBe(name);
  expect(await page.locator('img').count()).toBe(0);
  await page.getByRole('heading', { name: 'This page has expired' }).waitFor();
  expect(await page.locator('#drop').isVisible()).toBe(false);
  await page.close();
});

// memoryOf reads /proc, which only Linux has in this form.
test.skipIf(process.platform !== 'linux')('sends a large file straight from the disk', async () => {
  const size = 2 ** 29;
  const file = join(session.folder, 'film.mov');
  writeFileSync(file, 'x');
  // Lengthens the file from one byte to 512 MiB without writing them; most file systems store such
  // a gap as a hole.
  truncateSync(file, size);
  let arrived = 0;
  // The local AWS would keep it in its memory.
  await using server = await startServer(async (request, response) => {
    // A page from the disk has a foreign origin, so the browser needs these headers to let it send
    // and to show it the answer.
    const cors = { 'Access-Control-Allow-Origin': '*', 'Access-Control-Allow-Headers': '*' };
    if (request.method === 'POST') for await (const chunk of request) arrived += chunk.length;
    response.writeHead(204, cors).end();
  });
  // Replaces the address throughout the file, also in the page's content security policy, which
  // would otherwise block the connection to this server.
  const page = await openPage(
    { allowedContentTypes: [], maxSizeBytes: size },
    { edit: (html) => html.replaceAll(aws.endpoint, server.origin) },
  );
  const before = await memoryOf(browser);
  await page.locator('#choose').setInputFiles(file);
  await expect.poll(() => arrived).toBeGreaterThan(size / 2);
  // Measured once more than 256 MiB have arrived. A browser that kept what it has read would have
  // grown by about that much, and 128 MiB is the most allowed.
  expect((await memoryOf(browser)) - before).toBeLessThan(size / 4);
  await page.getByText('All files have arrived.').waitFor({ timeout: 200_000 });
  // More than the file's size, because the form's other fields and the boundaries between them
  // count too.
  expect(arrived).toBeGreaterThan(size);
  await page.close();
});

async function startServer(answer: RequestListener): Promise<{ origin: string } & AsyncDisposable> {
  // Zero turns off Node's time limit for receiving a whole request, which a slow upload could
  // exceed.
  const server = http.createServer({ requestTimeout: 0 }, answer);
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const { port } = server.address() as AddressInfo;
  return {
    origin: `http://127.0.0.1:${port}`,
    async [Symbol.asyncDispose]() {
      // close waits for open connections, and the browser may keep some alive, so they are ended
      // first.
      server.closeAllConnections();
      await new Promise((resolve) => server.close(resolve));
    },
  };
}

/** What all processes of a browser have in memory for themselves, in bytes. */
async function memoryOf(of: Browser): Promise<number> {
  const session = await of.newBrowserCDPSession();
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  // RssAnon leaves out mapped files and shared memory. The kernel gives it in units of 1024 bytes,
  // so 2048 there means 2,097,152 bytes; a process without that line counts as 0.
  const kilobytes = processInfo.map(({ id }) =>
    Number(/RssAnon:\s+(\d+)/.exec(readFileSync(`/proc/${id}/status`, 'utf8'))?.[1] ?? 0),
  );
  await session.detach();
  return kilobytes.reduce((sum, each) => sum + each, 0) * 1024;
}
