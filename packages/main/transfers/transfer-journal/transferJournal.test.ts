import { mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { storesIn } from '../../testing/testStores.ts';
import { createTransferId } from './transferId.ts';
import { TransferJournal } from './transferJournal.ts';

const start = Date.parse('2026-01-31T12:00:00Z');
let folder: string;
let journal: TransferJournal;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'corvane-transfers-'));
  vi.useFakeTimers({ now: start });
  journal = open();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
  rmSync(folder, { recursive: true });
});

const open = () => new TransferJournal(storesIn(folder));
const later = (milliseconds: number) => vi.advanceTimersByTime(milliseconds);
const settings = () => storesIn(folder).settings('transfer-settings');
const ids = (of = journal) => of.listTransfers().map(({ id }) => id);
const upload = (id: string, more: object = {}) =>
  ({ id, direction: 'upload', status: 'active', bucket: 'b', key: id, totalBytes: 100, ...more }) as const;

it.each([
  ['a b/c.txt', 'upload:my-bucket:a_b_c.txt:1700000000000'],
  ['😀é', 'upload:my-bucket:___:1700000000000'],
  ['x'.repeat(200), `upload:${'x'.repeat(160)}:1700000000000`],
])('names a transfer of %j', (key, id) => {
  expect(createTransferId('upload', 'my-bucket', key, 1_700_000_000_000)).toBe(id);
});

describe('the history', () => {
  it('has the newest transfer first, and keeps what a later record does not mention', () => {
    journal.recordTransfer(upload('a', { error: 'old', region: 'eu-west-1', transferredBytes: Number.NaN }));
    later(1);
    journal.recordTransfer(upload('b', { transferredBytes: -1 }));
    later(1);
    expect(
      journal.updateTransfer('a', { status: 'completed', transferredBytes: 100, error: undefined }),
    ).toEqual({
      ...upload('a', { status: 'completed', region: 'eu-west-1', transferredBytes: 100 }),
      createdAt: '2026-01-31T12:00:00.000Z',
      updatedAt: '2026-01-31T12:00:00.002Z',
    });
    expect(journal.updateTransfer('unknown', { status: 'failed' })).toBeUndefined();
    expect(open().listTransfers()).toEqual(journal.listTransfers());
    expect(ids()).toEqual(['a', 'b']);
  });

  it('takes over what earlier versions kept, but for rows that nobody could show', () => {
    const row = { ...upload('a'), transferredBytes: 0, createdAt: '2026', updatedAt: '2026' };
    const damaged = [
      null,
      { ...row, id: 'b', status: 'new' },
      { ...row, id: 'c', totalBytes: '1' },
      { ...row, id: 'd', key: undefined },
    ];
    const limit = { bandwidthLimitBps: 65_536 };
    settings().set({ ...limit, transferJournal: [...damaged, row, { ...row, id: 'older' }] });
    expect(ids()).toEqual(['a', 'older']);
    expect(ids(open())).toEqual(['a', 'older']);
    expect(settings().all()).toEqual(limit);
    settings().set({ transferJournal: 'none' });
    expect(ids(open())).toEqual(['a', 'older']);
  });

  it('drops the oldest of more than 500', () => {
    for (let count = 0; count <= 500; count++, later(1)) journal.recordTransfer(upload(`${count}`));
    journal.updateTransfer('1', { status: 'completed' });
    journal.recordTransfer(upload('new'));
    expect([ids().length, ids()[1], ids().at(-1)]).toEqual([500, '1', '3']);
    expect(ids(open())).toEqual(ids());
  });

  it('fails no transfer when it cannot be written', () => {
    vi.spyOn(console, 'error').mockReturnValue();
    journal.recordTransfer(upload('a', { status: 'failed' }));
    const path = join(folder, 'transfer-journal.ndjson');
    rmSync(path);
    mkdirSync(path);
    expect(journal.recordTransfer(upload('b'))).toMatchObject({ id: 'b' });
    expect(() => journal.clearFinishedTransferHistory()).toThrow('EISDIR');
    expect(ids()).toEqual(['a']);
  });

  it('forgets what has ended and cannot go on', () => {
    journal.recordTransfer(upload('running'));
    journal.recordTransfer(upload('failed', { status: 'failed', resumable: true }));
    journal.recordTransfer(upload('done', { status: 'completed', resumable: false }));
    expect(journal.clearFinishedTransferHistory()).toBe(1);
    expect(ids()).toEqual(['failed', 'running']);
  });
});

it('takes the progress of a transfer once a second, and its end always', () => {
  const seen = () => journal.listTransfers()[0]?.transferredBytes;
  const report = (bytes: number) => journal.updateActiveTransferProgress('upload', 'b', 'a', bytes, 100);
  journal.recordTransfer(upload('a'));
  journal.recordTransfer(upload('done', { key: 'a', status: 'completed' }));
  for (const [wait, bytes, expected] of [
    [0, 10, 10],
    [500, 20, 10],
    [500, 30, 30],
    [1, 100, 100],
  ] as const) {
    later(wait);
    report(bytes);
    expect(seen()).toBe(expected);
  }
  expect(open().listTransfers()).toEqual(journal.listTransfers());
});

it('knows the same object at two servers apart', () => {
  journal.recordTransfer(upload('here', { key: 'a', endpoint: 'aws' }));
  journal.recordTransfer(upload('there', { key: 'a', endpoint: 'https://storage.test' }));
  journal.updateActiveTransferProgress('upload', 'b', 'a', 10, 100, 'aws');
  const seen = journal.listTransfers().map(({ id, transferredBytes }) => [id, transferredBytes]);
  expect(Object.fromEntries(seen)).toEqual({ here: 10, there: 0 });
});

it('marks what an earlier run has left unfinished, and nothing that runs', () => {
  const edit = { origin: 'edit-in-place', editSessionId: 's' };
  const cases = {
    'can go on': [{}, true, 'Interrupted; upload can resume'],
    'is lost': [{}, false, 'Interrupted before completion'],
    download: [{ direction: 'download', status: 'queued' }, false, 'Interrupted before completion'],
    save: [edit, false, 'Interrupted; the edit session kept your save. Resume the session to upload it.'],
    opening: [{ ...edit, direction: 'download' }, false, 'Interrupted while opening the object for editing.'],
  } as const;
  for (const [id, [more]] of Object.entries(cases)) journal.recordTransfer(upload(id, more));
  journal.recordTransfer(upload('done', { status: 'completed' }));

  const next = open();
  next.recordTransfer(upload('running'));
  later(1);
  const resumable = new Set(['b:can go on', 'b:download', 'b:save', 'b:running']);
  expect(next.reconcileInterruptedTransfers(resumable)).toBe(5);
  expect(next.reconcileInterruptedTransfers(resumable)).toBe(0);
  const rows = next.listTransfers();
  expect(rows.map(({ id, status }) => [id, status]).slice(5)).toEqual([
    ['running', 'active'],
    ['done', 'completed'],
  ]);
  for (const [id, [, isResumable, error]] of Object.entries(cases)) {
    expect(rows.find((row) => row.id === id)).toMatchObject({
      status: 'interrupted',
      resumable: isResumable,
      error,
    });
  }
});

it('keeps only the part of a web address that may be shown, also of rows of earlier versions', () => {
  const stored = (id: string, localPath: string) => ({
    ...upload(id, { localPath }),
    transferredBytes: 0,
    createdAt: '2026',
    updatedAt: '2026',
  });
  const damaged = { id: 'damaged', localPath: 'https://secret@example.com/' };
  const rows = [damaged, stored('old', 'https://example.com/film?key=secret')];
  storesIn(folder).records('transfer-journal').save(rows);
  settings().set({ transferJournal: [stored('older', 'https://ann:secret@example.com/film')] });
  journal.recordTransfer(upload('new', { localPath: 'https://example.com/book?secret' }));

  expect(
    new Set(
      open()
        .listTransfers()
        .map((row) => row.localPath),
    ),
  ).toEqual(
    new Set(['https://example.com/book?…', 'https://example.com/film?…', 'https://…@example.com/film']),
  );
  const files = readdirSync(folder).map((name) => readFileSync(join(folder, name), 'utf8'));
  expect(files.join()).not.toContain('secret');
});

it('knows the destinations that the user has chosen for a download', () => {
  const download = { direction: 'download', localPath: '/a/b/../c/file' };
  journal.recordTransfer(upload('chosen', { ...download, saveDialogDestination: true }));
  journal.recordTransfer(upload('old', download));
  journal.recordTransfer(upload('edited', { ...download, origin: 'edit-in-place' }));
  const asks = (key: string, path: string, isAllowed?: boolean) =>
    journal.isRecordedDownloadDestination(
      'b',
      key,
      path,
      isAllowed === undefined ? undefined : () => isAllowed,
    );
  expect([asks('chosen', '/a/c/file'), asks('old', '/a/c/file', true)]).toEqual([true, true]);
  expect([
    asks('chosen', ''),
    asks('chosen', '/a/b/file'),
    asks('old', '/a/c/file'),
    asks('old', '/a/c/file', false),
    asks('edited', '/a/c/file', true),
  ]).not.toContain(true);
});

it.each([
  [200_000, 100_000, 100_000],
  [0, 100_000, 100_000],
  [100_000, undefined, 100_000],
  [100_000, -5, 100_000],
  [0, 0, 0],
])('limits a transfer with %d for all and %d for itself to %d', (all, own, limit) => {
  journal.setGlobalBandwidthLimit(all);
  expect(open().effectiveBandwidthLimit(own)).toBe(limit);
});

describe('the restores', () => {
  const restore = { bucket: 'b', key: 'a', tier: 'Bulk', status: 'initiated' } as const;
  const keys = (of = journal) => of.listRestores().map(({ key }) => key);

  it('have the newest first, and of each object only that', () => {
    journal.recordRestoreQueue({ ...restore, status: 'already-restored' });
    journal.recordRestoreQueue({ ...restore, region: 'eu-west-1' });
    later(1);
    journal.recordRestoreQueue({ ...restore, status: 'failed', error: 'no' });
    expect(open().listRestores()).toEqual([
      { ...restore, id: ':b:a', status: 'failed', error: 'no', updatedAt: '2026-01-31T12:00:00.001Z' },
      { ...restore, id: 'eu-west-1:b:a', region: 'eu-west-1', updatedAt: '2026-01-31T12:00:00.000Z' },
    ]);
  });

  it('show no failure of an object that S3 restores, or that needs it no more', () => {
    const news = {
      running: ['initiated', 'failed'],
      back: ['failed', 'settled'],
      warm: ['settled'],
    } as const;
    for (const [key, statuses] of Object.entries(news))
      for (const status of statuses) journal.recordRestoreQueue({ ...restore, key, status });
    expect(journal.listRestores()).toMatchObject([{ key: 'running', status: 'initiated' }]);
    later(48 * 3_600_000);
    journal.recordRestoreQueue({ ...restore, key: 'running', status: 'failed' });
    expect(journal.listRestores()).toMatchObject([{ key: 'running', status: 'failed' }]);
  });

  it('go on from those of earlier versions, and drop the oldest of more than 500', () => {
    const row = { ...restore, updatedAt: '2026' };
    settings().set({
      restoreQueue: [
        { ...row, id: ':b:new', key: 'new' },
        { ...row, id: ':b:old', key: 'old' },
      ],
    });
    expect(keys()).toEqual(['new', 'old']);
    for (let count = 1; count < 500; count++) journal.recordRestoreQueue({ ...restore, key: `${count}` });
    expect([keys().length, keys()[0], keys().at(-1)]).toEqual([500, '499', 'new']);
    expect(keys(open())).toEqual(keys());
  });

  it('can be cleared when they are over, of which S3 tells nobody', () => {
    const statuses = {
      old: 'initiated',
      failed: 'failed',
      back: 'already-restored',
      new: 'initiated',
    } as const;
    for (const [key, status] of Object.entries(statuses)) {
      journal.recordRestoreQueue({ ...restore, key, status });
      if (key === 'old') later(48 * 3_600_000);
    }
    expect(journal.clearFinishedTransferHistory()).toBe(3);
    expect(keys(open())).toEqual(['new']);
  });

  it('fail no restore when they cannot be written, and hide no transfer when they cannot be read', () => {
    vi.spyOn(console, 'error').mockReturnValue();
    mkdirSync(join(folder, 'restore-queue.ndjson'));
    journal.recordRestoreQueue(restore);
    expect(console.error).toHaveBeenCalledOnce();
    expect(journal.listRestores()).toEqual([]);
    journal.recordTransfer(upload('done', { status: 'completed' }));
    expect(journal.clearFinishedTransferHistory()).toBe(1);
  });
});
