/*
 * Tests the drive protocol as a component meets it, over streams in memory and once over a real
 * Unix socket. The tests share one bucket and one launch token, while each makes its own
 * TestDrives, disposed of when the test ends. Requests go through a small client that numbers
 * them, matches the answers by id, and records each message so that unasked ones can be checked
 * too.
 */
import { mkdtempSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { connect } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { PassThrough } from 'node:stream';
import { expect, test } from 'vitest';
import { startAwsForTests } from '../../../../test/support/awsForTests.ts';
import { testBucket } from '../../testing/testBucket.ts';
import { TestDrives } from '../testDrives.ts';
import { DriveRpcServer, listenUnixSocket } from './driveRpcServer.ts';
import { driveScopedToken, newDriveToken, writeTokenFile } from './tokens.ts';

const aws = await startAwsForTests({ bucket: { Bucket: 'photos' } });
const { objects, put, remove } = testBucket(aws);
const launchToken = newDriveToken();
const token = driveScopedToken(launchToken, 'drive');

/**
 * Covers an answer with a result, an answer with an error, and a message that has a method and
 * params but no id.
 */
interface Message {
  id?: unknown;
  method?: string;
  // biome-ignore lint/suspicious/noExplicitAny: tests look into whatever comes.
  result?: any;
  error?: { code: string; message: string };
  params?: object;
}

/** A component that speaks to the drive. */
function connectTo(drives: TestDrives) {
  const server = new DriveRpcServer({
    engine: drives.engine,
    getLaunchToken: () => launchToken,
    onHello() {},
  });
  // The server reads requests from the first stream and writes its messages to the second.
  const [input, output] = [new PassThrough(), new PassThrough()];
  server.attach(input, output);
  const told: Message[] = [];
  const waiting = new Map<unknown, (answer: Message) => void>();
  createInterface({ input: output }).on('line', (line) => {
    const message = JSON.parse(line) as Message;
    // Recorded even if no request waits for it, as with progress, changes and refusals whose id is
    // null.
    told.push(message);
    waiting.get(message.id)?.(message);
  });
  let count = 0;
  const ask = (method: string, params: object = {}) =>
    new Promise<Message>((resolve) => {
      const id = ++count;
      // Stored before the line is written, so that the answer finds its resolver.
      waiting.set(id, resolve);
      // The line ends with a carriage return too, which the server leaves on the line and
      // JSON.parse skips as white space.
      input.write(`${JSON.stringify({ id, method, params })}\r\n`);
    });
  // The extra fields come last, so a test can replace the token or the drive.
  const hello = (client = 'cloudfiles', more = {}) =>
    ask('hello', { token, driveId: 'drive', client, ...more });
  return { server, input, told, ask, hello };
}

test('only a component that has the token of its drive is served', async () => {
  using drives = new TestDrives(aws.credentials);
  const { ask, hello } = connectTo(drives);
  const refused = { error: { code: 'NOT_AUTHENTICATED' } };
  expect(await ask('drive.list', { containerId: 'root' })).toMatchObject(refused);
  // The bare launch token is among the wrong ones because cloudfiles has to show the token derived
  // for its drive. One derived for another drive fails as well.
  for (const wrong of ['', 'x', launchToken, driveScopedToken(launchToken, 'other')])
    expect(await hello('cloudfiles', { token: wrong })).toMatchObject(refused);
  expect(await hello('browser')).toMatchObject({ error: { message: 'Unknown client.' } });
  // One character more than a driveId may have.
  expect(await hello('test', { driveId: 'x'.repeat(65) })).toMatchObject({
    error: { message: 'driveId is invalid.' },
  });
  // The token is accepted from this client, so it is the engine that refuses, as it has no such
  // drive.
  expect(await hello('test', { token: launchToken, driveId: 'gone' })).toMatchObject({
    error: { code: 'NOT_FOUND' },
  });
  // None of the failed hellos may have bound the connection.
  expect(await ask('drive.list', { containerId: 'root' })).toMatchObject(refused);
  const { result } = await hello('fileprovider', { token: launchToken });
  expect(result).toMatchObject({ protocol: 1, displayName: 'Photos', readOnly: false });
});

test('what is no request disturbs nobody', async () => {
  using drives = new TestDrives(aws.credentials);
  const { input, told, ask, hello } = connectTo(drives);
  await hello();
  // Only the last of these four lines is answered. The first has an id that is neither text nor
  // number, null and [1] are no requests, and the broken JSON is refused with a null id.
  input.write('{"id":true,"method":"drive.anchor"}\nnull\n[1]\n{nonsense\n');
  const answer = await ask('drive.nothing');
  expect(answer.error).toEqual({ code: 'BAD_REQUEST', message: 'Unknown method drive.nothing.' });
  expect(told.filter(({ id }) => id === null)).toMatchObject([{ error: { message: 'Invalid JSON.' } }]);
  expect(await ask('drive.create', { kind: 'link' })).toMatchObject({ error: { code: 'BAD_REQUEST' } });
  expect(await ask('constructor')).toMatchObject({ error: { code: 'BAD_REQUEST' } });
  // One character over the limit and without a line feed, so the text stays in the buffer, where
  // its length is checked.
  input.write('x'.repeat(1024 ** 2 + 1));
  await expect.poll(() => told.at(-1)?.error?.message).toBe('Message too large.');
  await expect.poll(() => input.destroyed).toBe(true);
});

test('Explorer reads and changes a drive by the paths in it, and hears of what others do', async () => {
  using drives = new TestDrives(aws.credentials);
  const { told, ask, hello } = connectTo(drives);
  await hello();
  await put('a', 'x');
  const { result: page } = await ask('drive.list', { containerId: 'root' });
  expect(page).toMatchObject({ items: [{ id: 'f:a' }], hidden: [] });
  // Holds the anchor of this moment and is sent as the params of drive.changes further down.
  const { result: before } = await ask('drive.subscribe');
  const order = { id: 'f:a', sourcePath: drives.stage('mine'), baseEtag: page.items[0].etag };
  // The size is that of the staged text, which has four letters.
  expect((await ask('drive.write', order)).result.item).toMatchObject({ id: 'f:a', size: 4 });
  expect((await ask('drive.move', { id: 'f:a', parentId: 'root', name: 'b' })).result).toMatchObject({
    id: 'f:b',
  });
  await put('new', 'x');
  await drives.engine.refresh('drive');
  // The write and the move came from the drive itself and are not told, so the refresh accounts
  // for the single message.
  await expect.poll(() => told.filter(({ method }) => method === 'drive.changed')).toHaveLength(1);
  // The drive's own changes still stand in its history: the move shows as a deletion of f:a and an
  // update of f:b.
  const { result: since } = await ask('drive.changes', before);
  expect(since.changes).toMatchObject([
    { type: 'delete', id: 'f:a' },
    { item: { id: 'f:b' } },
    { item: { id: 'f:new' } },
  ]);
  await ask('drive.delete', { id: 'f:new' });
  expect(await objects()).toEqual({ b: 'mine' });
});

test('Finder keeps the identifier of an item that moves, and hears once more of one that was deleted', async () => {
  using drives = new TestDrives(aws.credentials);
  const { told, ask, hello } = connectTo(drives);
  // Taken before anything was listed, and used again at the end to ask for all that came after.
  const { anchor } = (await hello('fileprovider')).result;
  for (const name of ['a', 'b']) await put(`docs/${name}`, 'x');
  const [docs] = (await ask('drive.list', { containerId: 'root' })).result.items;
  const [a] = (await ask('drive.list', { containerId: docs.id })).result.items;
  expect(a.parentId).toBe(docs.id);
  const moved = await ask('drive.move', { id: docs.id, parentId: 'root', name: 'texts' });
  expect(moved.result).toMatchObject({ id: docs.id, name: 'texts' });
  // The move named only the folder, yet the identifier of the file in it has to lead to the new
  // path.
  expect((await ask('drive.stat', { id: a.id })).result).toMatchObject({ id: a.id, name: 'a' });

  await ask('drive.write', { id: a.id, sourcePath: drives.stage('xy'), baseEtag: a.etag });
  // The staged text is two bytes long, so the last progress must say 2 of 2.
  expect(told.filter(({ method }) => method === 'drive.progress').at(-1)?.params).toMatchObject({
    uploaded: 2,
    total: 2,
  });

  await ask('drive.list', { containerId: docs.id });
  // Removed directly in the bucket and at its new path, so the drive learns of it only by the
  // refresh.
  await remove('texts/a');
  await drives.engine.refresh('drive');
  // Asking again from the same anchor must tell of the deletion again, under the same identifier.
  for (let times = 0; times < 2; times++) {
    const { result } = await ask('drive.changes', { anchor });
    expect(result.changes).toContainEqual({ type: 'delete', id: a.id });
  }
  expect(await ask('drive.stat', { id: a.id })).toMatchObject({ error: { code: 'NOT_FOUND' } });
  // Without the part after the tilde the anchor has no generation, so it cannot match that of the
  // item map.
  expect(await ask('drive.changes', { anchor: anchor.split('~')[0] })).toMatchObject({
    error: { code: 'ANCHOR_EXPIRED' },
  });
});

test("what a drive refuses stands on its card, in the file's own name", async () => {
  using drives = new TestDrives(aws.credentials);
  const { ask, hello } = connectTo(drives);
  await hello('fileprovider');
  // Objects in this storage class cannot be read until they are restored, so the fetch below is
  // refused.
  await put('old.txt', 'x', { StorageClass: 'GLACIER' });
  const [old] = (await ask('drive.list', { containerId: 'root' })).result.items;
  await ask('drive.fetch', { id: old.id });
  // The slash makes the name invalid. The request has no id, so the card takes the name from the
  // params.
  await ask('drive.create', { kind: 'file', parentId: 'root', name: 'a/b', sourcePath: '/' });
  // Leaves no entry on the card: the two expected below are the earlier refusals, the newer one
  // first.
  await ask('drive.fetch', { id: 'unknown' });
  expect(drives.engine.counters('drive').issues).toMatchObject([
    { action: 'Add', name: 'a/b', code: 'INVALID_NAME' },
    { action: 'Open', name: 'old.txt', code: 'ARCHIVED' },
  ]);
});

test("a drive's socket and token are for the user's own programs", async () => {
  using drives = new TestDrives(aws.credentials);
  const folder = mkdtempSync(join(tmpdir(), 'corvane-socket-'));
  const path = join(folder, 's');
  // A file at this path would keep the socket from being bound, so listenUnixSocket has to remove
  // it first.
  writeFileSync(path, 'left by an earlier run');
  const { server } = connectTo(drives);
  const listener = await listenUnixSocket(path, server);
  writeTokenFile(join(folder, 't'), token);
  // The mask leaves only the permission bits, and 0o600 lets the owner alone read and write.
  expect([path, join(folder, 't')].map((each) => statSync(each).mode & 0o777)).toEqual([0o600, 0o600]);
  const socket = connect(path);
  socket.write(`{"id":1,"method":"hello","params":{"token":"${token}","driveId":"drive","client":"test"}}\n`);
  // Takes the first chunk, which is expected to hold the whole short answer.
  const [answer] = (await socket.take(1).toArray()) as Buffer[];
  expect(JSON.parse(String(answer))).toMatchObject({ id: 1, result: { protocol: 1 } });
  socket.destroy();
  listener.close();
  rmSync(folder, { recursive: true });
});
