/*
 * Feeds sample records of each source through its row function and compares the rows with what the
 * list should show. Most cases squeeze a row into one text of label, group and buttons, so a whole
 * table of statuses can be read at a glance. The last test joins all sources through
 * buildTransferRows and looks at the order alone. The clock is fixed for each test, because the
 * rows of restores depend on how old a request is.
 */
import { sampleTransferJob } from '@corvane/bridge/cross-profile/sampleTransferJob.ts';
import { nothingCounted } from '@corvane/bridge/objects/folderMoveJob.ts';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { buildTransferRows } from './buildTransferRows.ts';
import { crossBucketTransferRows } from './crossBucketTransferRows.ts';
import { journalTransferRows, type TransferNews } from './journalTransferRows.ts';
import { multiDownloadTransferRows } from './multiDownloadTransferRows.ts';
import { prefixMoveTransferRows } from './prefixMoveTransferRows.ts';
import { restoreTransferRows } from './restoreTransferRows.ts';
import { downloadJob, journalEntry, moveJob, owner, restoreRequest } from './sampleRecords.ts';
import type { TransferRow } from './transferRow.ts';

// This is 26 hours after the samples' updatedAt, and exactly 48 hours after the oldest restore
// request below.
beforeEach(() => vi.useFakeTimers({ now: Date.parse('2026-03-02T12:00:00Z') }));
// Without this the fixed clock would stay in place after the test that set it.
afterEach(() => vi.useRealTimers());

/**
 * A row without buttons ends in " | " with nothing after it, so the blank at the end of the
 * expected texts counts.
 */
const standing = ({ statusLabel, group, actions }: TransferRow) =>
  [statusLabel, group, actions.join()].join(' | ');

test('a journal entry becomes a row', () => {
  // A total of 0 means unknown and becomes undefined, and the session id is dropped because the
  // entry has no edit-in-place origin. toEqual treats undefined fields as absent, so neither they
  // nor error and note are listed.
  expect(journalTransferRows([journalEntry({ totalBytes: 0, editSessionId: 'stale' })])).toEqual([
    {
      id: 'journal:one',
      sourceId: 'one',
      kind: 'upload',
      title: 'Upload to s3://photos/trip/beach.jpg',
      detail: '/home/ana/beach.jpg',
      status: 'active',
      statusLabel: 'Uploading',
      group: 'active',
      transferredBytes: 1024,
      updatedAt: '2026-03-01T10:00:00.000Z',
      actions: ['cancel'],
      bucket: 'photos',
      key: 'trip/beach.jpg',
      localPath: '/home/ana/beach.jpg',
      owner,
    },
  ]);
});

/**
 * Both fields are needed for a retry: the origin selects the actions and notes of an edit, and the
 * session id allows edit-retry or resolve-conflict.
 */
const edit = { origin: 'edit-in-place', editSessionId: 'session' } as const;
const web = 'https://example.com/a.jpg?…';
// Each case gives the changes to an active upload, its standing and its note; a case without a
// note expects undefined. A completed transfer has no "Resumable" note even when the record says
// so. A failed upload from the web can be discarded without being resumable, but a canceled one
// cannot.
test.each<[Partial<TransferNews>, string, string?]>([
  [{ status: 'queued' }, 'Queued | active | cancel'],
  [{ direction: 'download' }, 'Downloading | active | cancel'],
  [{ status: 'completed', checksumVerified: true }, 'Completed | done | ', 'Checksum verified'],
  [{ status: 'completed', resumable: true }, 'Completed | done | '],
  [{ status: 'failed', resumable: true }, 'Failed | attention | retry,discard', 'Resumable'],
  [{ status: 'failed', localPath: '' }, 'Failed | attention | '],
  [{ status: 'canceled' }, 'Canceled | done | retry'],
  [{ status: 'canceled', resumable: true }, 'Canceled | paused | retry,discard', 'Resumable'],
  [
    { status: 'interrupted', resumable: true, direction: 'download' },
    'Interrupted | paused | retry',
    'Resumable',
  ],
  [{ status: 'interrupted' }, 'Interrupted | paused | retry'],
  [{ localPath: web, step: 'Downloading…' }, 'Uploading | active | cancel', 'Downloading…'],
  // What has come of the source is kept, also when its server refuses the rest.
  [{ localPath: web, status: 'failed' }, 'Failed | attention | retry,discard'],
  [{ localPath: web, status: 'canceled' }, 'Canceled | done | retry'],
  [edit, 'Uploading | active | cancel', 'Edit in place save'],
  [{ ...edit, direction: 'download' }, 'Downloading | active | ', 'For editing in place'],
  [{ ...edit, status: 'interrupted' }, 'Interrupted | paused | edit-retry', 'Edit in place save'],
  [{ ...edit, editSessionId: undefined, status: 'failed' }, 'Failed | attention | ', 'Edit in place save'],
  [
    { ...edit, status: 'failed', preconditionFailed: true },
    'Failed | attention | resolve-conflict',
    'Edit in place: the object changed on S3; nothing was overwritten.',
  ],
])('an upload or a download: %j', (changes, expected, note) => {
  // Each entry carries an error, to show that only a completed transfer hides it. The changes come
  // last and could replace it.
  const [row] = journalTransferRows([journalEntry({ error: 'Why', ...changes })]);
  expect([standing(row!), row!.note, row!.error]).toEqual([
    expected,
    note,
    changes.status === 'completed' ? undefined : 'Why',
  ]);
});

test('of several tries of one transfer the last one shows', () => {
  // All but "first" have the same time, and only a strictly later entry replaces a known one, so
  // "second" stays ahead of "same time". "first" is one millisecond older and loses as well.
  // Direction, path and endpoint each make a transfer of their own, whereas the two web links
  // count as one source, of which the one given first stays.
  const rows = journalTransferRows([
    journalEntry({ id: 'second' }),
    journalEntry({ id: 'same time' }),
    journalEntry({ id: 'first', updatedAt: '2026-03-01T09:59:59.999Z' }),
    journalEntry({ id: 'other way', direction: 'download' }),
    journalEntry({ id: 'other file', localPath: undefined }),
    journalEntry({ id: 'other server', endpoint: 'https://storage.test' }),
    journalEntry({ id: 'new link', localPath: 'https://example.com/b' }),
    journalEntry({ id: 'old link', localPath: 'https://example.com/a?…' }),
  ]);
  // The rows keep the order in which each transfer was first met; sorting is not done at this
  // step.
  expect(rows.map(({ sourceId }) => sourceId)).toEqual([
    'second',
    'other way',
    'other file',
    'other server',
    'new link',
  ]);
});

test('restore requests', () => {
  // The second request has an empty tier, which leaves out the detail instead of giving "
  // retrieval". The last one is exactly 48 hours old and already counts as long ago: its label
  // stays, but it moves from active to done.
  const rows = restoreTransferRows([
    restoreRequest(),
    restoreRequest({ status: 'already-restored', tier: '' }),
    restoreRequest({ status: 'failed', error: 'Denied' }),
    restoreRequest({ updatedAt: '2026-02-28T12:00:00.000Z' }),
  ]);
  expect(rows.map((row) => [standing(row), row.detail, row.note, row.error])).toEqual([
    [
      'Restore requested | active | ',
      'Bulk retrieval',
      'S3 completes restores in minutes to hours depending on the tier.',
      undefined,
    ],
    ['Restored | done | ', undefined, undefined, undefined],
    ['Failed | attention | ', 'Bulk retrieval', undefined, 'Denied'],
    [
      'Restore requested | done | ',
      'Bulk retrieval',
      'This was more than 48 hours ago. S3 has usually finished by then.',
      undefined,
    ],
  ]);
});

test('cross-bucket jobs', () => {
  const states = [
    'queued',
    'preflighting',
    'running',
    'pausing',
    'canceling',
    'paused',
    'interrupted',
    'completed-with-errors',
    'failed',
    'completed',
    'canceled',
  ] as const;
  const rows = crossBucketTransferRows(states.map((status) => sampleTransferJob({ status })));
  // While a job is pausing or canceling it has no buttons, though it still counts as active.
  expect(rows.map(standing)).toEqual([
    'Queued | active | pause,cancel',
    'Preflighting | active | pause,cancel',
    'Running | active | pause,cancel',
    'Pausing | active | ',
    'Canceling | active | ',
    'Paused | paused | resume,cancel',
    'Interrupted | paused | resume,cancel',
    'Completed with errors | attention | retry-failures',
    'Failed | attention | resume',
    'Completed | done | ',
    'Canceled | done | ',
  ]);
  // What is left of large copies costs money until somebody gives them up.
  const left = { failedObjects: 2, hasUnfinishedUploads: true };
  // The same statuses as above, now with failed objects and unfinished uploads.
  const ended = (['running', 'completed-with-errors', 'failed', 'canceled'] as const).map((status) =>
    sampleTransferJob({ status, ...left }),
  );
  // Compared with the list above, the three that have ended gain cancel, and the failed one also
  // gains retry-failures. The running job keeps the buttons it had.
  expect(crossBucketTransferRows(ended).map(({ actions }) => actions.join())).toEqual([
    'pause,cancel',
    'retry-failures,cancel',
    'resume,retry-failures,cancel',
    'cancel',
  ]);
  // The job's own error goes before the count of failed objects: the first job has only the count,
  // the second has both and shows "Denied".
  const [moved, failed] = crossBucketTransferRows([
    sampleTransferJob({ operation: 'move', failedObjects: 1234 }),
    sampleTransferJob({ operation: 'migrate-bucket', failedObjects: 1, error: 'Denied' }),
  ]);
  expect([moved!.title, moved!.error]).toEqual([
    'Move s3://photos/trip/ → s3://backup/',
    '1,234 object(s) failed',
  ]);
  expect([failed!.title, failed!.error]).toEqual(['Migrate s3://photos/trip/ → s3://backup/', 'Denied']);

  // More objects are processed than the total says, 7 against 3. The total is shown all the same,
  // until the version mode is "all"; then it is left out.
  const chosen = sampleTransferJob({ processedObjects: 7, totalObjects: 3 });
  // Of these, each version is counted.
  const histories = { ...chosen, options: { ...chosen.options, versionMode: 'all' as const } };
  const rowsOfChosen = crossBucketTransferRows([chosen, histories]);
  expect(rowsOfChosen.map(({ objectsTotal }) => objectsTotal)).toEqual([3, undefined]);
  expect(rowsOfChosen[0]!.note).toBe('Selected objects only · Profiles: deleted profile → deleted profile');
});

test('downloads of many objects', () => {
  const states = ['queued', 'running', 'packaging', 'paused', 'interrupted', 'failed', 'completed'] as const;
  // All jobs get packedBytes, so that the checks below can tell in which status it is used.
  const rows = multiDownloadTransferRows(states.map((status) => downloadJob({ status, packedBytes: 512 })));
  expect(rows.map(standing)).toEqual([
    'Queued | active | pause',
    'Downloading | active | pause',
    'Writing ZIP | active | pause',
    'Paused | paused | resume,discard',
    'Interrupted | paused | resume,discard',
    'Needs attention | attention | resume,discard',
    'Completed | done | ',
  ]);
  // The completed job shows its total of 8192, although the sample has transferred only 2048.
  expect(rows.at(-1)).toMatchObject({
    kind: 'zip-download',
    title: 'ZIP download from s3://photos/',
    transferredBytes: 8192,
    note: '1,100 of 1,200 objects MD5-verified; the rest size-verified',
  });
  // Third in the list is packaging, the one status that shows the 512 packed bytes.
  expect(rows[2]).toMatchObject({ transferredBytes: 512 });
  expect(rows[0]).toMatchObject({ transferredBytes: 2048, note: 'Resumable — verified objects are kept' });
  // The type does not know this status, hence the cast. It stands for the fallback, where the raw
  // word becomes the label and the row counts as done.
  const [later] = multiDownloadTransferRows([
    downloadJob({ output: 'folder', status: 'verifying' as never }),
  ]);
  expect([later!.title, standing(later!)]).toEqual([
    'Folder download from s3://photos/',
    'verifying | done | ',
  ]);
});

test('folder moves', () => {
  const states = [
    'running',
    'paused',
    'interrupted',
    'completed-with-errors',
    'failed',
    'completed',
  ] as const;
  expect(prefixMoveTransferRows(states.map((status) => moveJob({ status }))).map(standing)).toEqual([
    'Moving | active | pause',
    'Paused | paused | resume,discard',
    'Interrupted | paused | resume,discard',
    'Completed with errors | attention | retry-failures,discard',
    'Failed | attention | resume,discard',
    'Completed | done | ',
  ]);
  // Processed is more than deleted, so the amounts (9) and the note (6 moved) cannot be mixed up
  // unnoticed.
  const counters = {
    ...nothingCounted,
    processed: 9,
    deleted: 6,
    verifiedChecksum: 1,
    verifiedEtag: 2,
    bytesMoved: 70,
  };
  const failures = [{ key: 'trip/beach.jpg', error: 'It is archived.' }];
  expect(prefixMoveTransferRows([moveJob({ status: 'interrupted', goesOn: true })]).map(standing)).toEqual([
    'Waiting | paused | resume,discard',
  ]);
  // In turn: an estimate that is not exact gives no totals, an exact one does, and a completed job
  // drops them again. The last job has something to say in each part of the note. The first has
  // processed nothing and so has no note.
  const rows = prefixMoveTransferRows([
    moveJob({ estimateExact: false }),
    moveJob({ counters }),
    moveJob({ counters, status: 'completed' }),
    moveJob({ counters: { ...counters, verifiedSize: 3, skipped: 2, failed: 1000 }, failures }),
  ]);
  // The number of failures comes from the counters, not from the list, which here holds one entry
  // against 1000.
  expect(rows[3]).toMatchObject({ failures, failedCount: 1000 });
  expect(
    rows.map((row) => [row.transferredBytes, row.totalBytes, row.objectsDone, row.objectsTotal, row.note]),
  ).toEqual([
    [0, undefined, 0, undefined, undefined],
    [70, 4096, 9, 40, '6 moved · 3 checksum/ETag-verified'],
    [70, undefined, 9, undefined, '6 moved · 3 checksum/ETag-verified'],
    [
      70,
      4096,
      9,
      40,
      '6 moved · 3 checksum/ETag-verified · 3 size-verified · 2 needed no move · 1,000 left in place',
    ],
  ]);
  expect(rows[0]!.title).toBe('Move s3://photos/trip/ → s3://photos/trips/2026/');
});

test('all transfers stand in one list, by group and the last changed first', () => {
  const later = '2026-03-02T00:00:00.000Z';
  // The different keys matter: with the same key these would be tries of one transfer, and only
  // the latest would be left.
  const rows = buildTransferRows({
    journal: [
      journalEntry({ id: 'done', key: 'a', status: 'completed', updatedAt: later }),
      journalEntry({ id: 'running' }),
      journalEntry({ id: 'failed', key: 'b', status: 'failed' }),
    ],
    restores: [restoreRequest({ id: 'asked' }), restoreRequest({ id: 'new', updatedAt: later })],
    crossProfile: [sampleTransferJob({ status: 'paused' })],
    multiDownloads: [downloadJob()],
    prefixMoves: [moveJob({ status: 'failed', updatedAt: later })],
  });
  // The group goes before the time: the completed upload is among the last changed and still
  // stands at the end. Within a group the later one leads, as with the failed move before the
  // failed upload. The three active rows of equal time do not follow the order of the properties
  // above.
  expect(rows.map(({ id }) => id)).toEqual([
    'restore:new',
    'journal:running',
    'mdl:one',
    'restore:asked',
    'move:one',
    'journal:failed',
    'cross:xfer_one',
    'journal:done',
  ]);
  // Each source may be left out.
  expect(buildTransferRows({})).toEqual([]);
});
