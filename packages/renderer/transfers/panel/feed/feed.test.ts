/*
 * Checks the pure steps that the feed runs on each reading: measuring rates, keeping rows in
 * place, and merging the upload list with the journal. Rows are built from journal entries by the
 * real row builder, so its grouping by status is exercised as well.
 */
import type { TransferJournalEntry } from '@corvane/bridge/transfers/transferList.ts';
import { expect, test } from 'vitest';
import { journalTransferRows } from '../rows/journalTransferRows.ts';
import { journalEntry } from '../rows/sampleRecords.ts';
import { keepPlaces } from './keepPlaces.ts';
import { withListedUploads } from './listedUploads.ts';
import { updateTransferRates } from './transferRates.ts';

// The smoothed case: 2,000,000 bytes in one second, weighed 0.4 against the old 1000 at 0.6, give
// 800,000 + 600. The stuck one falls to 0.6 × 1.5 = 0.9, which is below 1 and so becomes 0.
test.each([
  ['the first time', undefined, 5000, 2000, 0],
  ['smoothed', { bytes: 0, at: 1000, rate: 1000 }, 2_000_000, 2000, 800_600],
  ['from a standstill', { bytes: 0, at: 1000, rate: 0 }, 3000, 2000, 3000],
  ['begun anew', { bytes: 10, at: 1000, rate: 1000 }, 9, 2000, 0],
  ['read twice at once', { bytes: 10, at: 2000, rate: 1000 }, 20, 2000, 1000],
  ['stuck for long', { bytes: 10, at: 1000, rate: 1.5 }, 10, 2000, 0],
])('the rate: %s', (_, before, transferredBytes, now, rate) => {
  // The failed entry is not in the active group, so the exact comparison below also proves that it
  // gets no sample.
  const rows = journalTransferRows([
    journalEntry({ transferredBytes }),
    journalEntry({ id: 'ended', key: 'ended', status: 'failed' }),
  ]);
  expect(updateTransferRates(before ? { 'journal:one': before } : {}, rows, now)).toEqual({
    'journal:one': { bytes: transferredBytes, at: now, rate },
  });
});

test('running transfers keep their places, new ones come first, and those that wait stand in their order below', () => {
  const rows = (...ids: string[]) =>
    journalTransferRows(
      ids.map((id) =>
        journalEntry({
          id,
          key: id,
          status: id.startsWith('done') ? 'completed' : id.startsWith('queued') ? 'queued' : 'active',
        }),
      ),
    );
  // The second list is newest first, as the row builder sorts it. Waiting rows are reversed before
  // sorting, so the unknown "queued 3" and "queued 4", which share one place behind the known
  // ones, come out oldest first.
  const now = keepPlaces(
    rows('a', 'b', 'c', 'queued 1', 'queued 2', 'done 1'),
    rows('queued 4', 'queued 3', 'new', 'queued 2', 'c', 'queued 1', 'a', 'b', 'done 2', 'done 1'),
  );
  expect(now.map(({ sourceId }) => sourceId)).toEqual([
    'new',
    'a',
    'b',
    'c',
    'queued 1',
    'queued 2',
    'queued 3',
    'queued 4',
    'done 2',
    'done 1',
  ]);
});

test.each<[string, Partial<TransferJournalEntry>, Partial<TransferJournalEntry>, object]>([
  ['has ended', {}, { status: 'completed' }, { status: 'completed', resumable: true }],
  [
    'has failed',
    {},
    { status: 'failed', error: 'Gone' },
    { status: 'failed', error: 'Gone', resumable: true },
  ],
  ['was begun again', { updatedAt: '2026-03-02' }, { status: 'failed' }, { status: 'active' }],
])(
  'the upload list and the journal: the newer word counts when an upload %s',
  (_, recorded, listed, expected) => {
    // The first two entries are tries of the same upload, the newer one first. Only that one may
    // complete the listed row, and "before" must not remain as a row of its own.
    const journal = [
      journalEntry({ resumable: true, createdAt: 'first', ...recorded }),
      journalEntry({ id: 'before', status: 'failed' }),
      journalEntry({ id: 'other', key: 'other' }),
    ];
    const uploads = {
      entries: [journalEntry({ id: 'listed', ...listed })],
      others: { active: 0, attention: 0, paused: 0, done: 0, canceled: 0 },
    };
    const [upload, ...others] = withListedUploads(journal, uploads);
    // The list's id stays even where the journal's later update wins. Where the list wins,
    // resumable still comes from the journal, as the listed entry is spread over the recorded one.
    expect(upload).toMatchObject({ id: 'listed', ...expected });
    expect(others.map(({ id }) => id)).toEqual(['other']);
  },
);
