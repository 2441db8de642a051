/*
 * Runs the vault handlers end to end against an S3 test server, with stubbed dialogs and real
 * files in temporary folders. `start` builds a program with its own session and stores, and `open`
 * and `add` go through its client as the window would. `listed` and `read` look into the bucket
 * directly, so a test can compare what the program says with what the server holds. `aws.fault`
 * makes server operations fail, or lets something happen in the middle of one.
 */
import { spawnSync } from 'node:child_process';
import { appendFileSync, existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import {
  DeleteObjectCommand,
  GetObjectCommand,
  ListObjectsV2Command,
  PutObjectCommand,
} from '@aws-sdk/client-s3';
import { vaultRequests } from '@corvane/bridge/vault/requests.ts';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startAwsForTests } from '../../../test/support/awsForTests.ts';
import { temporaryFolder } from '../../../test/support/temporaryFolder.ts';
import { clientOf } from '../testing/testClient.ts';
import { TestSession } from '../testing/testSession.ts';
import { storesIn, TestKeyring } from '../testing/testStores.ts';
import { endThreads } from '../testing/testThreads.ts';
import { testTransfers } from '../testing/testTransfers.ts';
import { TransferJournal } from '../transfers/index.ts';
import { createWorkbench } from '../workbench/index.ts';
import { registerVault } from './registerVault.ts';

const bucketName = 'papers';
const place = { bucketName, prefix: 'private/' };
const password = 'correct horse battery';
const aws = await startAwsForTests({ bucket: { Bucket: bucketName } });
let folder: string;
let session: TestSession;
beforeEach(() => {
  folder = temporaryFolder();
});
afterEach(async () => {
  session[Symbol.dispose]();
  await endThreads();
});

/** The program, in which the user chooses `source` to add and `saved` to save to. */
function start() {
  // Replaces the shared `session`, the one that `afterEach` disposes; a test that starts two
  // programs has to dispose the first itself.
  session = new TestSession(aws.credentials);
  const data = temporaryFolder();
  const dialogs = {
    showOpenDialog: async () => ({ canceled: false as const, paths: [join(folder, 'Taxes 2026 ü.txt')] }),
    showSaveDialog: async () => ({ canceled: false as const, path: join(folder, 'saved.txt') }),
  };
  const shell = { ...storesIn(data), userDataFolder: data, secureStorage: new TestKeyring(), dialogs };
  const workbench = createWorkbench(shell, () => 'work');
  const services = { ...session, shell, workbench, getMainWindow: () => null };
  const transferJournal = new TransferJournal(shell);
  const transfers = testTransfers({ ...services, transferJournal } as never, aws.credentials);
  registerVault(session.registry, { ...services, transfers, dialogs });
  return { ...clientOf(session.registry, vaultRequests), workbench };
}
type Api = ReturnType<typeof start>;

async function open(api: Api, given = password) {
  const vault = await api.zavuVaultOpen({ ...place, password: given });
  if (!vault.success) throw new Error(vault.error);
  return vault;
}
async function add(api: Api, vaultId: string, content: string) {
  // Written before choosing, because the handler reads the file's size when it is chosen. A
  // further add overwrites the same file.
  writeFileSync(join(folder, 'Taxes 2026 ü.txt'), content);
  const chosen = await api.zavuVaultChooseFile();
  if (!chosen.success) throw new Error('Nothing was chosen');
  return await api.zavuVaultAddFile({ vaultId, fileId: chosen.fileId, runId: 'run' });
}
const listed = async () => {
  const { Contents = [] } = await aws.client().send(new ListObjectsV2Command({ Bucket: bucketName }));
  return Contents.map(({ Key = '' }) => Key);
};
const read = async (Key: string) => {
  const { Body } = await aws.client().send(new GetObjectCommand({ Bucket: bucketName, Key }));
  return Buffer.from(await Body!.transformToByteArray());
};

test('a file in a vault opens with its password, here and with age alone, and the server sees none of it', async () => {
  const api = start();
  // There is no vault yet, and the five letters of 'short' are below the minimum of eight; both
  // requests must fail before the real set-up.
  expect(await api.zavuVaultOpen({ ...place, password })).toMatchObject({ code: 'NoVault' });
  expect(await api.zavuVaultInitialize({ ...place, password: 'short' })).toMatchObject({ success: false });
  const made = await api.zavuVaultInitialize({ ...place, password });
  if (!made.success) throw new Error(made.error);
  // 24 characters times 5,000 make 120,000 bytes, which is more than one 64 KiB chunk. Encrypted
  // that is 120,216 bytes, with 184 for the header and 16 for each of two chunks, and `plainSize`
  // turns it back into 120,000.
  const content = 'Nobody else reads this. '.repeat(5000);
  const name = 'Taxes 2026 ü.txt';
  expect(await add(api, made.vaultId, content)).toMatchObject({ file: { name, size: content.length } });

  for (const key of await listed()) {
    expect(key).not.toMatch(/tax/i);
    expect((await read(key)).includes('Nobody')).toBe(false);
  }
  // Looks at the request paths too, since a name could show up there without being in a stored
  // key.
  expect(aws.requests().some(({ path }) => /tax/i.test(path))).toBe(false);

  const vault = await open(api);
  expect(vault).toMatchObject({ unreadable: 0, files: [{ name, size: content.length }] });
  const { key } = vault.files[0]!;
  const saved = await api.zavuVaultDownloadFile({ vaultId: vault.vaultId, key, runId: 'run' });
  expect(saved).toEqual({ success: true, filePath: join(folder, 'saved.txt') });
  expect(readFileSync(join(folder, 'saved.txt'), 'utf8')).toBe(content);

  const keyFile = (await listed()).find((each) => each.includes('vault-key-'))!;
  writeFileSync(join(folder, 'key.age'), await read(keyFile));
  writeFileSync(join(folder, 'file.age'), await read(key));
  // It asks for the password on a terminal only.
  const script = `
import os, pty, sys
pid, terminal = pty.fork()
if pid == 0: os.execvp('age', ['age', '-d', '-i', 'key.age', '-o', 'plain.txt', 'file.age'])
seen = b''
while b':' not in seen: seen += os.read(terminal, 100)
os.write(terminal, sys.argv[1].encode() + b'\\n')
try:
  while os.read(terminal, 1000): pass
except OSError: pass
sys.exit(os.waitstatus_to_exitcode(os.waitpid(pid, 0)[1]))`;
  // Needs `python3` and `age` on the machine. The script gives age a pseudo-terminal, waits for
  // the colon of its prompt before it writes the password, drains the output until the terminal
  // closes, and exits with age's status, so 0 means that it decrypted the file.
  const opened = spawnSync('python3', ['-c', script, password], { cwd: folder, encoding: 'utf8' });
  expect(opened).toMatchObject({ status: 0 });
  expect(readFileSync(join(folder, 'plain.txt'), 'utf8')).toBe(content);
});

test('a second set-up, a wrong password and a failed upload leave a vault as it was', async () => {
  const api = start();
  const made = await api.zavuVaultInitialize({ ...place, password });
  if (!made.success) throw new Error(made.error);
  await add(api, made.vaultId, 'text');
  const before = await listed();
  expect(await api.zavuVaultInitialize({ ...place, password: 'another password' })).toMatchObject({
    code: 'VaultExists',
  });
  expect(await api.zavuVaultOpen({ ...place, password: 'another password' })).toMatchObject({
    code: 'WrongPassword',
  });
  aws.fault('PutObject', { status: 403, code: 'AccessDenied' });
  expect(await add(api, made.vaultId, 'more')).toMatchObject({ success: false });
  expect(await listed()).toEqual(before);
  expect(await open(api)).toMatchObject({ files: [{ size: 4 }] });
});

test('a file that somebody still writes is not taken for a whole one', async () => {
  const api = start();
  const made = await api.zavuVaultInitialize({ ...place, password });
  if (!made.success) throw new Error(made.error);
  const path = join(folder, 'Taxes 2026 ü.txt');
  const writing = setInterval(() => appendFileSync(path, 'more'), 1);
  // 50,000,000 bytes take long enough to encrypt for appends to fall in between. `encryptFile`
  // compares size and modification time before and after, and the error expected below is the one
  // it throws on a difference.
  const answer = await add(api, made.vaultId, 'text '.repeat(10_000_000));
  clearInterval(writing);
  expect(answer).toMatchObject({ success: false, error: expect.stringContaining('was changed') });
  expect(await open(api)).toMatchObject({ files: [] });
});

test('says what a vault lacks whose key file was moved away, and adds nothing that nobody could open', async () => {
  const api = start();
  const made = await api.zavuVaultInitialize({ ...place, password });
  if (!made.success) throw new Error(made.error);
  // A vault just made holds nothing but its key file, so the first object is that one. Its bytes
  // are kept to be put back at the end.
  const [keyFile = ''] = await listed();
  const key = await read(keyFile);
  const remove = () => aws.client().send(new DeleteObjectCommand({ Bucket: bucketName, Key: keyFile }));
  // At the last moment: then the program still has it.
  aws.fault('PutObject', { times: 1, meanwhile: remove });
  expect(await add(api, made.vaultId, 'text')).toMatchObject({ success: true });
  // Opening needs a key file from the bucket, so this passes only if the add has put it back.
  expect((await open(api)).files).toHaveLength(1);

  // This time the key is missing before the add begins, so the add must be refused. So must a new
  // set-up, whose new key could not open the file that is already there.
  await remove();
  const missing = { code: 'KeyMissing', error: expect.stringContaining('its 1 file.') };
  expect(await add(api, made.vaultId, 'more')).toMatchObject(missing);
  expect(await api.zavuVaultOpen({ ...place, password })).toMatchObject(missing);
  expect(await api.zavuVaultInitialize({ ...place, password })).toMatchObject(missing);
  // What remains is the file from the first add: neither the refused add nor the refused set-up
  // has written anything.
  expect(await listed()).toHaveLength(1);
  await aws.client().send(new PutObjectCommand({ Bucket: bucketName, Key: keyFile, Body: key }));
  expect((await open(api)).files).toMatchObject([{ size: 4 }]);
});

test('two computers that set up and fill a vault at once lose nothing', async () => {
  const one = start();
  const first = session;
  const other = start();
  const made = await Promise.all(
    [one, other].map((api, index) => api.zavuVaultInitialize({ ...place, password: `${password} ${index}` })),
  );
  // One or both may succeed in the race. The index is kept because it picks both the program and
  // the password that belong to a vault.
  const winners = made.flatMap((vault, index) => (vault.success ? [{ ...vault, index }] : []));
  expect(winners.length).toBeGreaterThan(0);
  for (const { vaultId, index } of winners)
    expect(await add([one, other][index]!, vaultId, `text ${index}`)).toMatchObject({ success: true });
  // 'text 0' and 'text 1' have 6 bytes each. `toMatchObject` wants arrays of equal length, so a
  // password must show exactly one file, the one added with it.
  for (const { index } of winners)
    expect((await open(other, `${password} ${index}`)).files).toMatchObject([{ size: 6 }]);
  first[Symbol.dispose]();
});

test('a vault opens though the key of somebody who was slower goes away meanwhile', async () => {
  const api = start();
  await api.zavuVaultInitialize({ ...place, password });
  const Key = `${place.prefix}vault-key-slower.age`;
  await aws.client().send(new PutObjectCommand({ Bucket: bucketName, Key, Body: 'key' }));
  // The listing still shows this key file, but fetching it answers 404, as if it had been deleted
  // between the two requests. The vault's own key has to be enough.
  aws.fault({ operation: 'GetObject', key: Key }, { status: 404, code: 'NoSuchKey' });
  expect(await open(api)).toMatchObject({ files: [] });
});

test('a file that was changed on the server is not saved, nor is any part of it', async () => {
  const api = start();
  const made = await api.zavuVaultInitialize({ ...place, password });
  if (!made.success) throw new Error(made.error);
  await add(api, made.vaultId, 'x'.repeat(200_000));
  const key = (await listed()).find((each) => !each.includes('vault-key-'))!;
  // 200,000 bytes make four chunks. The cut keeps the 184 bytes of the header, the first sealed
  // chunk of 65,552 bytes and 34,264 bytes of the second, so decryption starts well and fails only
  // after good content has come out.
  const cut = (await read(key)).subarray(0, 100_000);
  await aws.client().send(new PutObjectCommand({ Bucket: bucketName, Key: key, Body: cut }));
  // Plays the file that the user already has at that path, which must survive a failed download.
  writeFileSync(join(folder, 'saved.txt'), 'older');
  const vault = await open(api);
  expect(await api.zavuVaultDownloadFile({ vaultId: vault.vaultId, key, runId: 'run' })).toMatchObject({
    success: false,
  });
  expect(readFileSync(join(folder, 'saved.txt'), 'utf8')).toBe('older');
  // No partly written file may be left beside it either.
  expect(readdirSync(folder).sort()).toEqual(['Taxes 2026 ü.txt', 'saved.txt']);
});

test('a read-only profile adds nothing, and another sign-in has no key', async () => {
  const api = start();
  const made = await api.zavuVaultInitialize({ ...place, password });
  if (!made.success) throw new Error(made.error);
  api.workbench.profiles.setReadOnly('work', true);
  // Choosing a file still works for a read-only profile; the refusal comes from `change`, before
  // the vault is asked for anything.
  expect(await add(api, made.vaultId, 'text')).toMatchObject({ code: 'READ_ONLY_PROFILE' });
  api.workbench.profiles.setReadOnly('work', false);
  // The vault was opened under the first sign-in, so its id must stop working now, although the
  // profile may write again.
  session.signIn({ accessKeyId: 'AKIAOTHER', secretAccessKey: 'secret' });
  expect(await add(api, made.vaultId, 'text')).toMatchObject({ code: 'VaultClosed' });
  expect(existsSync(join(folder, 'saved.txt'))).toBe(false);
});
