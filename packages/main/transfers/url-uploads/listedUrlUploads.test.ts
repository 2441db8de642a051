/*
 * Checks that the transfer list and the kept records of uploads from the web stay in step, in both
 * directions. correctUrlTransfers takes the offer to resume from rows without a usable record, and
 * removeUnlistedUrlUploads removes records that no row can ask for. Both work on a journal and
 * records in a folder made anew for each test.
 */
import { existsSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import type { TransferJournalEntry } from '@corvane/bridge/transfers/transferList.ts';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { storesIn, TestKeyring } from '../../testing/testStores.ts';
import { TransferJournal } from '../transfer-journal/transferJournal.ts';
import { correctUrlTransfers, removeUnlistedUrlUploads } from './listedUrlUploads.ts';
import type { UrlSpoolStatus } from './spoolRecord.ts';
import { ann, openTestRecords, testRecord } from './testRecords.ts';

let folder: string;
let keyring: TestKeyring;
let journal: TransferJournal;
/**
 * Opened anew for each use, so that a test sees what was saved before and can change the keyring
 * in between.
 */
const openRecords = () => openTestRecords(folder, keyring);

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'listed-url-uploads-'));
  keyring = new TestKeyring();
  journal = new TransferJournal(storesIn(folder));
});
afterEach(() => rmSync(folder, { recursive: true }));

const list = (key: string, more: Partial<TransferJournalEntry> = {}) =>
  journal.recordTransfer({
    ...ann,
    id: key,
    direction: 'upload',
    status: 'failed',
    bucket: 'films',
    key,
    localPath: 'https://…@example.com/film?…',
    resumable: true,
    ...more,
  });
const keep = (id: string, status: UrlSpoolStatus) => openRecords().save(testRecord(id, { status }));

it('offers to go on only with uploads whose source is still known and has not refused', () => {
  for (const status of ['downloading', 'paused', 'staged', 'source-error', 'canceled'] as const) {
    list(status);
    keep(status, status);
  }
  // None of these rows has a record of its own. Two borrow the key `paused`, but differ in owner
  // or address, so that record must not count for them.
  list('lost');
  list('about to begin', { status: 'active' });
  list('other owner', { id: 'other owner', key: 'paused', identity: 'bob' });
  list('other address', { key: 'paused', localPath: 'https://example.com/book' });
  list('file', { localPath: '/home/ann/film' });
  const before = journal.listTransfers();

  // While the keyring is locked nobody knows which records exist, and no row may lose its offer
  // for that.
  keyring.isOpen = false;
  correctUrlTransfers(journal, openRecords());
  expect(journal.listTransfers()).toEqual(before);

  keyring.isOpen = true;
  correctUrlTransfers(journal, openRecords());
  // `about to begin` stays because active rows are passed over, and `file` because it is not from
  // the web.
  const stay = ['downloading', 'paused', 'staged', 'about to begin', 'file'];
  expect(journal.listTransfers()).toEqual(
    before.map((row) => ({ ...row, resumable: stay.includes(row.id) })),
  );
});

it('keeps nothing for a retry that is no longer offered', () => {
  list('listed');
  keep('listed', 'source-error');
  keep('cleared', 'source-error');
  keep('forgotten', 'paused');
  // Has no row either, but its status does not wait for the user, so it is kept.
  keep('goes on by itself', 'downloading');
  const records = openRecords();
  removeUnlistedUrlUploads(journal, records);
  expect(records.list().map(({ id }) => id)).toEqual(['listed', 'goes on by itself']);
});

it('offers and keeps nothing that the keyring has lost the key for, once the list is cleared', async () => {
  list('lost');
  keep('lost', 'paused');
  const path = openRecords().spoolPathOf('lost');
  mkdirSync(dirname(path));
  writeFileSync(path, '');
  keyring.key = 'another';
  const records = openRecords();
  correctUrlTransfers(journal, records);
  expect([journal.listTransfers()[0]?.resumable, records.isSpoolPath(path)]).toEqual([false, true]);
  removeUnlistedUrlUploads(journal, records);
  // The call returns nothing to wait for, so the file is polled for.
  await expect.poll(() => existsSync(path)).toBe(false);
  // With the first key back, an empty list shows that the record is gone and not merely
  // unreadable.
  keyring.key = 'key';
  expect([openRecords().list(), records.isSpoolPath(path)]).toEqual([[], false]);
});
