/*
 * Runs agent access end to end: an MCP client starts the launcher as a process of its own, which
 * passes tool calls to the program set up by `start`, which in turn works on an S3 service for
 * tests. Each test begins with a new data folder, three objects in `films` and one open folder; it
 * calls tools through `call` and plays the user through `waiting` and `respond`. `data`,
 * `session`, `api` and `assistant` are shared and replaced on the way, so the tests have to run
 * one after the other.
 */
import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { connect } from 'node:net';
import { join } from 'node:path';
import { CreateBucketCommand, GetObjectCommand, PutObjectCommand } from '@aws-sdk/client-s3';
import { type AgentApproval, type AgentSettings, agentRequests } from '@corvane/bridge/agents/requests.ts';
import type { SavedAccount } from '@corvane/bridge/connections/savedCredentials.ts';
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { StdioClientTransport } from '@modelcontextprotocol/sdk/client/stdio.js';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { type BenchServer, startBenchServer } from '../../../test/bench/s3Server.ts';
import { startAwsForTests } from '../../../test/support/awsForTests.ts';
import { temporaryFolder } from '../../../test/support/temporaryFolder.ts';
import { AccountClients } from '../connections/index.ts';
import { InventoryDb } from '../local-index/index.ts';
import { clientOf } from '../testing/testClient.ts';
import { TestSession } from '../testing/testSession.ts';
import { storesIn } from '../testing/testStores.ts';
import { createSavedProfileGuard, createWorkbench } from '../workbench/index.ts';
import { registerAgents } from './registerAgents.ts';

const ada = { accessKeyId: 'AKIAADA', secretAccessKey: 'secret of Ada', account: '111122223333' };
const aws = await startAwsForTests({ accessKeys: [ada], bucket: { Bucket: 'of-the-session' } });
const s3 = aws.client({ credentials: ada });
/**
 * Has no `endpointUrl`, unlike the account `nas` further down; the tools use the local index only
 * for accounts without one.
 */
const account: SavedAccount = {
  id: 'ada',
  label: 'Ada',
  authMethod: 'accessKey',
  region: 'us-east-1',
  ...ada,
};
/**
 * A place is a bucket and a folder with a slash at the end, and that slash counts: `films/docs/`
 * lets in `docs/a.txt`, but not `docs-old/b.txt`.
 */
const open = { accountId: 'ada', mayChange: true, places: ['films/docs/'] };

/**
 * Has to be set before `start` runs, which takes its stores, its index and its user data folder
 * from here.
 */
let data: string;
let session: TestSession;
let api: ReturnType<typeof start>;
let assistant: Client;

/** The program; it finds the data of the one before. */
function start(more: SavedAccount[] = []) {
  // Goes into the shared variable, because tests and hooks later sign out, suspend or dispose
  // whichever session runs at that moment.
  session = new TestSession(aws.credentials);
  const accounts = [account, ...more];
  const saved = {
    unlock: async () => {},
    getStoredAccount: (id: string) => accounts.find((each) => each.id === id) ?? null,
    listStoredAccounts: () => accounts,
  };
  const accountClients = new AccountClients({ saved, sso: {} as never, network: session.network });
  const shell = { ...storesIn(data), userDataFolder: data, app: {} as never };
  const workbench = createWorkbench(shell, () => 'work');
  registerAgents(session.registry, {
    ...session,
    shell,
    saved,
    accountClients,
    workbench,
    inventoryDb: new InventoryDb(data),
    assertSavedProfileMutationsAllowed: createSavedProfileGuard(workbench, saved),
    getMainWindow: () => session.window as never,
  });
  // The workbench is handed out as well, since one test looks into its audit list.
  return { ...clientOf(session.registry, agentRequests), workbench };
}

/** As an assistant does it: with the command that the program shows, and hardly any environment. */
async function startAssistant(): Promise<Client> {
  // The command comes with the status even while access is off, so this does not depend on an open
  // door.
  const status = await api.mcpGetStatus();
  if (!status.success) throw new Error(status.error);
  const { program, args } = status.command;
  const client = new Client({ name: 'Test assistant', version: '1' });
  await client.connect(new StdioClientTransport({ command: program, args, stderr: 'inherit' }));
  return client;
}

// The folder comes first because `start` reads it.
beforeEach(async () => {
  data = temporaryFolder();
  await s3.send(new CreateBucketCommand({ Bucket: 'films' }));
  // Puts all three back to their first text, as an earlier test may have written or deleted them.
  for (const Key of ['docs/a.txt', 'docs-old/b.txt', 'secret.txt'])
    await s3.send(new PutObjectCommand({ Bucket: 'films', Key, Body: `text of ${Key}` }));
  api = start();
  await configure({ enabled: true, accounts: [open] });
  assistant = await startAssistant();
});
afterEach(async () => {
  // The assistant goes before the program it talks to. Turning access off may fail when a test has
  // already ended the session; the error is dropped so that the session is still disposed of.
  await assistant.close();
  await api.mcpConfigure({ enabled: false, accounts: [] }).catch(() => {});
  session[Symbol.dispose]();
});

/**
 * Looks at `problem` too: `mcpConfigure` reports success once the settings are saved, even if the
 * door could not be opened.
 */
const configure = async (settings: AgentSettings) =>
  expect(await api.mcpConfigure(settings)).toMatchObject({ success: true, problem: undefined });

/**
 * Asks about `ada` and `films` unless `input` names others, as its fields are spread last. An
 * answer with `isError` becomes `{ error }`, and any other is parsed from its JSON.
 */
async function call(name: string, input: object = {}) {
  const { content, isError } = await assistant.callTool({
    name,
    arguments: { account: 'ada', bucket: 'films', ...input },
  });
  const [{ text }] = content as [{ text: string }];
  return isError ? { error: text } : JSON.parse(text);
}
/**
 * Goes straight to S3 and past the gateway, so it shows what is really stored. Any failure gives
 * undefined.
 */
const read = async (Key: string) => {
  const found = await s3.send(new GetObjectCommand({ Bucket: 'films', Key })).catch(() => undefined);
  return found && (await found.Body!.transformToString());
};
/** What waits for the user once the assistant has asked. */
async function waiting(): Promise<AgentApproval> {
  // Polls, because the call passes through another process before it is listed. It wants exactly
  // one, so a test has to settle a request before it makes the next.
  await expect.poll(async () => (await api.mcpListPendingApprovals()).approvals.length).toBe(1);
  return (await api.mcpListPendingApprovals()).approvals[0]!;
}
/**
 * Waits for the request by itself, so it can follow directly on a `call` that is not awaited yet.
 */
const respond = async (approved: boolean) => api.mcpRespondApproval({ id: (await waiting()).id, approved });

test('an assistant looks around in what is open, and nowhere else', async () => {
  expect((await assistant.listTools()).tools.map(({ name }) => name)).toContain('write_text');
  expect(await call('list_accounts')).toMatchObject({ accounts: [{ id: 'ada', open: ['films/docs/'] }] });
  expect(await call('list_buckets')).toEqual({ buckets: ['films'] });
  // The root is not open, but `docs/` below it is. So only the way there is shown, and neither
  // `docs-old/` nor `secret.txt`.
  expect(await call('list_objects')).toEqual({ folders: ['docs/'], objects: [] });
  expect(await call('list_objects', { prefix: 'docs/' })).toMatchObject({ objects: [{ key: 'docs/a.txt' }] });
  // All three keys contain "txt", yet only the one in the open folder is found. Upper case in the
  // search finds lower case in the key.
  expect(await call('search_objects', { text: 'TXT' })).toMatchObject({
    objects: [{ key: 'docs/a.txt' }],
    isComplete: true,
  });
  expect(await call('read_text', { key: 'docs/a.txt' })).toEqual({
    text: 'text of docs/a.txt',
    isWhole: true,
  });

  // Near misses of the open folder: a key beside it, a folder with the same beginning, other case,
  // a way out through `..`, a bucket written as an address, another bucket and an unknown account.
  // `constructor` is no tool, but every plain object inherits something by that name.
  const refused: [string, object][] = [
    ['read_text', { key: 'secret.txt' }],
    ['read_text', { key: 'docs-old/b.txt' }],
    ['read_text', { key: 'Docs/a.txt' }],
    ['read_text', { key: 'docs/../secret.txt' }],
    ['read_text', { bucket: 's3://films/docs', key: 'a.txt' }],
    ['read_text', { bucket: 'of-the-session', key: 'a' }],
    ['read_text', { account: 'other', key: 'docs/a.txt' }],
    ['list_objects', { prefix: 'docs-old/' }],
    ['list_objects', { prefix: 'docs' }],
    ['summarize_bucket', {}],
    ['constructor', {}],
  ];
  // The prefix `docs` without its slash is the exception: the open folder `docs/` begins with it,
  // so the answer is the way there and no objects. Tool and input are merged in so that a mismatch
  // shows which case it was.
  for (const [tool, input] of refused)
    expect({ tool, input, ...(await call(tool, input)) }).toMatchObject(
      'prefix' in input && input.prefix === 'docs' ? { objects: [] } : { error: expect.any(String) },
    );

  // Counts from the next call on, though the assistant stays connected, because the gateway reads
  // the settings each time.
  await configure({ enabled: true, accounts: [] });
  expect(await call('read_text', { key: 'docs/a.txt' })).toHaveProperty('error');
});

test('an assistant writes and deletes only after a yes, and just what was shown', async () => {
  // Not awaited here: the call settles only after the user has answered, and awaiting it would
  // hang the test.
  const written = call('write_text', { key: 'docs/a.txt', content: 'new text' });
  expect(await waiting()).toMatchObject({
    agent: 'Test assistant',
    accountLabel: 'Ada',
    before: 'text of docs/a.txt',
    after: 'new text',
    keepsVersions: false,
  });
  // While the request waits, the object still has its old text.
  expect(await read('docs/a.txt')).toBe('text of docs/a.txt');
  await respond(true);
  expect(await written).toEqual({ written: 'docs/a.txt' });
  expect(await read('docs/a.txt')).toBe('new text');

  const denied = call('delete_object', { key: 'docs/a.txt' });
  await respond(false);
  expect(await denied).toEqual({ error: expect.stringContaining('said no') });

  const late = call('delete_object', { key: 'docs/a.txt' });
  const { id } = await waiting();
  // Changes the object between the look before the question and the yes, so its ETag is no longer
  // the one the user was asked about.
  await s3.send(new PutObjectCommand({ Bucket: 'films', Key: 'docs/a.txt', Body: 'a colleague was faster' }));
  await api.mcpRespondApproval({ id, approved: true });
  expect(await late).toEqual({ error: expect.stringContaining('left as it is') });
  expect(await read('docs/a.txt')).toBe('a colleague was faster');

  // What holds once does not hold again.
  expect(await api.mcpRespondApproval({ id, approved: true })).toMatchObject({ success: false });
  const { activity } = await api.mcpGetActivity();
  // The newest comes first: the late delete failed because the object had changed, the denied one
  // was blocked, and the write went through.
  expect(activity.map(({ outcome }) => outcome)).toEqual(['failed', 'blocked', 'success']);
  // Neither the text that was written nor the one that stood in the way may turn up in the
  // records.
  expect(JSON.stringify([activity, api.workbench.audit.list()])).not.toMatch(/new text|colleague was/);
});

test('a server that ignores conditions loses nothing either', async () => {
  const nas: BenchServer = await startBenchServer({
    region: 'garage',
    buckets: { films: { 'a.txt': 'mine' } },
  });
  try {
    session[Symbol.dispose]();
    // Closes the first program's door before a second one opens in the same folder.
    await api.mcpConfigure({ enabled: false, accounts: [] });
    api = start([
      {
        id: 'nas',
        label: 'NAS',
        authMethod: 'accessKey',
        region: 'garage',
        endpointUrl: nas.endpoint,
        ...nas.credentials,
      },
    ]);
    // An empty list of places opens every bucket of the account.
    await configure({ enabled: true, accounts: [{ accountId: 'nas', mayChange: true, places: [] }] });
    // After the yes, `removeUnchanged` compares ETag and version in the program itself, so that
    // check does not need a server that honours conditions.
    const deleted = call('delete_object', { account: 'nas', key: 'a.txt' });
    await respond(true);
    expect(await deleted).toEqual({ deleted: 'a.txt' });
    expect(await call('read_text', { account: 'nas', key: 'a.txt' })).toHaveProperty('error');
  } finally {
    // Runs even when an expectation fails, so the server does not outlive the test.
    await nas.stop();
  }
});

// The ways differ: a new token and access turned off refuse from their request handlers, sign-out
// and the end of the program through what is registered with `work`, and the last comes from the
// assistant's own side.
test.each<[string, () => unknown]>([
  ['somebody signs out', () => session.signOut()],
  ['a new token is made', () => api.mcpRotateToken()],
  ['access is turned off', () => api.mcpConfigure({ enabled: false, accounts: [open] })],
  ['the program ends', () => session.work.suspend()],
  ['the assistant gives up', () => assistant.close()],
])('nothing is written when %s', async (_, happen) => {
  // Caught at once, since closing the assistant rejects the call itself instead of bringing an
  // answer with `isError`. Both forms end up with an `error`.
  const asked = call('write_text', { key: 'docs/a.txt', content: 'new' }).catch((error) => ({ error }));
  // The id is taken while the request still waits, for the late answer below.
  const { id } = await waiting();
  await happen();
  expect(await asked).toHaveProperty('error');
  // A late click, which the end of the program does not even hear.
  await api.mcpRespondApproval({ id, approved: true }).catch(() => {});
  expect(await read('docs/a.txt')).toBe('text of docs/a.txt');
});

test('an assistant that was there first finds the program after a restart, with its new token', async () => {
  await api.mcpConfigure({ enabled: false, accounts: [open] });
  // With the door closed the call does not get to the gateway; the launcher gives this answer by
  // itself.
  expect(await call('list_accounts')).toEqual({ error: expect.stringContaining('does not run') });
  session[Symbol.dispose]();
  api = start();
  await configure({ enabled: true, accounts: [open] });
  // The same launcher process goes on: it reads address and token from the folder at each call, so
  // it needs no restart here or after the new token below.
  expect(await call('list_buckets')).toEqual({ buckets: ['films'] });
  await api.mcpRotateToken();
  expect(await call('list_buckets')).toEqual({ buckets: ['films'] });
  // Signing out leaves the door open, so this refusal comes from the gateway.
  session.signOut();
  expect(await call('list_accounts')).toEqual({ error: expect.stringContaining('Nobody is signed in') });
});

test('whoever does not know the token hears nothing, and the files are for the user alone', async () => {
  const folder = join(data, 'mcp');
  const address = readFileSync(join(folder, 'address'), 'utf8');
  // Resolves with all that was heard once the other side closes the connection; if it stayed open,
  // the promise would not settle.
  const say = (text: string) =>
    new Promise<string>((resolve) => {
      let heard = '';
      const socket = connect(address, () => socket.write(text));
      socket.on('data', (chunk) => {
        heard += chunk;
      });
      socket.on('close', () => resolve(heard));
    });
  // The empty string means that the connection was closed without even an error message.
  expect(await say(`${JSON.stringify({ token: 'wrong', tool: 'list_accounts' })}\n`)).toBe('');
  expect(await say('not even JSON\n')).toBe('');
  // The empty name gives the folder itself. `0o077` keeps the bits of group and others: a mode of
  // 0o600 leaves 0, while 0o644 would leave 0o044 and fail.
  for (const name of ['', ...readdirSync(folder)])
    expect([name, statSync(join(folder, name)).mode & 0o077]).toEqual([name, 0]);
  await api.mcpConfigure({ enabled: false, accounts: [] });
  // Without this file the launcher answers that nobody is let in, and does not try to connect.
  expect(existsSync(join(folder, 'token'))).toBe(false);
});
