import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmdirSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join, relative } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { storesIn, TestKeyring } from '../../testing/testStores.ts';
import type { UrlSpoolRecord } from './spoolRecord.ts';
import { ann, openTestRecords, testRecord as record } from './testRecords.ts';
import { UrlSpoolVault } from './urlSpoolVault.ts';

const bob = { ...ann, identity: 'bob' };
const at = (minute: number) => new Date(minute * 60_000).toISOString();

let folder: string;
let keyring: TestKeyring;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'spool-records-'));
  keyring = new TestKeyring();
  for (const method of ['warn', 'error'] as const) vi.spyOn(console, method).mockImplementation(() => {});
});
afterEach(() => {
  vi.restoreAllMocks();
  rmSync(folder, { recursive: true });
});

const startProgram = () => openTestRecords(folder, keyring);
const vault = () => join(folder, 'url-upload-recovery.json');
/** Saves a record as a running upload does, with something in its spool. */
function begin(records: ReturnType<typeof startProgram>, saved: UrlSpoolRecord): string {
  records.save(saved);
  const path = records.spoolPathOf(saved.id);
  mkdirSync(join(folder, 'url-upload-spool'), { recursive: true });
  writeFileSync(path, saved.id);
  return path;
}
const idsOf = (records: ReturnType<typeof startProgram>) => records.list().map(({ id }) => id);
const spools = () => readdirSync(join(folder, 'url-upload-spool')).length;

it('finds an upload after a restart, with its secrets encrypted', () => {
  const first = startProgram();
  const path = begin(first, record('a'));
  begin(first, record('b', { ...bob, s3Key: 'a' }));
  const copy = first.get('a');
  if (copy) copy.status = 'canceled';

  const next = startProgram();
  expect(next.find({ bucketName: 'films', s3Key: 'a' }, ann)).toEqual(record('a'));
  expect(next.find({ bucketName: 'films', s3Key: 'a' }, { ...ann, endpoint: 'https://s3.example' })).toBe(
    undefined,
  );
  expect(readFileSync(vault(), 'utf8')).not.toMatch(/typed|example\.com/);
  expect(next.isSpoolPath(relative(process.cwd(), path))).toBe(true);
  expect(next.isSpoolPath(join(folder, 'url-upload-spool', 'other.spool'))).toBe(false);
});

it('ends an upload: noted first, then without its spool, and in the end without its record', async () => {
  const records = startProgram();
  const path = begin(records, record('a'));
  records.markTerminal('a', 'completed');
  records.markTerminal('unknown', 'completed');
  expect([idsOf(startProgram()), startProgram().get('a')?.status]).toEqual([['a'], 'completed']);

  // As if the file could not be moved.
  mkdirSync(`${path}.removed`);
  expect(() => records.remove('a')).toThrow();
  expect([idsOf(records), existsSync(path)]).toEqual([['a'], true]);
  rmdirSync(`${path}.removed`);
  records.remove('a');
  expect([idsOf(records), idsOf(startProgram()), existsSync(path)]).toEqual([[], [], false]);
  await expect.poll(() => spools()).toBe(0);
});

it('has one upload for each object of an owner', async () => {
  const records = startProgram();
  begin(records, record('old', { s3Key: 'k', updatedAt: at(5) }));
  begin(records, record('new', { s3Key: 'k' }));
  expect(idsOf(records)).toEqual(['new']);
  await expect.poll(() => spools()).toBe(1);
});

it('keeps what was there when a record cannot be written', () => {
  const records = startProgram();
  records.save(record('a'));
  vi.spyOn(keyring, 'encrypt').mockImplementation(() => {
    throw new Error('Full disk');
  });
  expect(() => records.save(record('a', { status: 'staged' }))).toThrow('Full disk');
  expect(() => records.save(record('b'))).toThrow('Full disk');
  expect(records.list()).toEqual([record('a')]);
});

it('waits for a locked keyring with all that it holds', () => {
  begin(startProgram(), record('a'));
  keyring.isOpen = false;
  const records = startProgram();
  expect([records.list(), records.listIfUnlocked()]).toEqual([[], undefined]);
  expect(() => records.save(record('b'))).toThrow('Unlock the system keychain');
  records.markTerminal('a', 'canceled');
  keyring.open();
  expect(records.listIfUnlocked()).toEqual([record('a')]);
  expect(spools()).toBe(1);
});

it('keeps the records of another key beside new ones, and in the end the newer of two', async () => {
  const first = startProgram();
  begin(first, record('a old', { s3Key: 'a' }));
  begin(first, record('b new', { s3Key: 'b', updatedAt: at(2) }));
  keyring.key = 'another';
  const second = startProgram();
  begin(second, record('a new', { s3Key: 'a', updatedAt: at(1) }));
  begin(second, record('b old', { s3Key: 'b', updatedAt: at(1) }));
  expect(idsOf(startProgram())).toEqual(['a new', 'b old']);
  expect(spools()).toBe(4);

  // Both keys are there again.
  const { decrypt } = keyring;
  keyring.decrypt = (bytes) => {
    keyring.key = String(bytes).split(':')[0] ?? '';
    return decrypt(bytes);
  };
  const last = startProgram();
  expect(idsOf(last)).toEqual(['a new', 'b new']);
  await expect.poll(() => spools()).toBe(2);
  last.save(record('c', { updatedAt: at(3) }));
  expect(idsOf(startProgram())).toEqual(['a new', 'b new', 'c']);
  expect(Object.keys(JSON.parse(readFileSync(vault(), 'utf8')))).not.toContain('unread');
});

it.each([
  ['deleted', () => rmSync(vault())],
  ['damaged', () => writeFileSync(vault(), '{"ciphertext')],
])('leaves no spool behind when the vault was %s', async (_, lose) => {
  const path = begin(startProgram(), record('a'));
  lose();
  expect(startProgram().list()).toEqual([]);
  await expect.poll(() => existsSync(path)).toBe(false);
});

it('drops records that were damaged or changed by hand', () => {
  const damaged: Record<string, unknown>[] = [
    { url: 'ftp://example.com/film' },
    { url: 'https://' },
    { url: undefined },
    { flushedBytes: -1 },
    { flushedBytes: 1.5 },
    { expectedBytes: '10' },
    { status: 'toString' },
    { headers: { Cookie: 1 } },
    { headers: ['Cookie'] },
    { sourceError: 404 },
    { etag: {} },
    { identity: undefined },
  ];
  const whole = record('whole', { expectedBytes: 10, sourceError: 'HTTP 404', status: 'source-error' });
  new UrlSpoolVault({ ...storesIn(folder), secureStorage: keyring }).write([
    null,
    ...damaged.map((change, index) => ({ ...record(String(index)), ...change })),
    // The path in a record never counts.
    { ...whole, spoolPath: join(folder, 'mine') },
  ]);
  writeFileSync(join(folder, 'mine'), '');
  const records = startProgram();
  expect(idsOf(records)).toEqual(['whole']);
  records.remove('whole');
  expect(existsSync(join(folder, 'mine'))).toBe(true);
});
