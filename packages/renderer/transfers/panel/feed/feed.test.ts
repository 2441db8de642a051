import { expect, test } from 'vitest';
import { journalTransferRows } from '../rows/journalTransferRows.ts';
import { journalEntry } from '../rows/sampleRecords.ts';
import { keepPlaces } from './keepPlaces.ts';
import { updateTransferRates } from './transferRates.ts';
import { countUnlistedUploads } from './unlistedUploads.ts';

test.each([
  ['the first time', undefined, 5000, 2000, 0],
  ['smoothed', { bytes: 0, at: 1000, rate: 1000 }, 2_000_000, 2000, 800_600],
  ['from a standstill', { bytes: 0, at: 1000, rate: 0 }, 3000, 2000, 3000],
  ['begun anew', { bytes: 10, at: 1000, rate: 1000 }, 9, 2000, 0],
  ['read twice at once', { bytes: 10, at: 2000, rate: 1000 }, 20, 2000, 1000],
  ['stuck for long', { bytes: 10, at: 1000, rate: 1.5 }, 10, 2000, 0],
])('the rate: %s', (_, before, transferredBytes, now, rate) => {
  const rows = journalTransferRows([
    journalEntry({ transferredBytes }),
    journalEntry({ id: 'ended', key: 'ended', status: 'failed' }),
  ]);
  expect(updateTransferRates(before ? { 'journal:one': before } : {}, rows, now)).toEqual({
    'journal:one': { bytes: transferredBytes, at: now, rate },
  });
});

test('running transfers keep their places, and new ones come first', () => {
  const rows = (...ids: string[]) =>
    journalTransferRows(
      ids.map((id) => journalEntry({ id, key: id, status: id.startsWith('done') ? 'completed' : 'active' })),
    );
  const now = keepPlaces(rows('a', 'b', 'c', 'done 1'), rows('new', 'c', 'a', 'b', 'done 2', 'done 1'));
  expect(now.map(({ sourceId }) => sourceId)).toEqual(['new', 'a', 'b', 'c', 'done 2', 'done 1']);
});

test('uploads that have no row are counted', () => {
  const journal = [
    journalEntry(),
    journalEntry({ direction: 'download' }),
    journalEntry({ status: 'interrupted', resumable: true }),
    journalEntry({ status: 'failed' }),
  ];
  const counted = (active: number, resumable: number) =>
    countUnlistedUploads({ active, resumable, urlActive: 0 }, journal);
  expect([counted(4, 7), counted(1, 2), counted(0, 0)]).toEqual([
    { running: 3, waiting: 2 },
    { running: 0, waiting: 0 },
    { running: 0, waiting: 0 },
  ]);
});
