/*
 * Checks the texts for amounts, pace and time left, together with the percentage behind them. A
 * single row from the journal serves as the base, and each case puts its own amounts into it.
 */
import { expect, test } from 'vitest';
import { formatTimeLeft, formatTransferBytes } from '../formatTransfer.ts';
import { journalTransferRows } from './rows/journalTransferRows.ts';
import { journalEntry } from './rows/sampleRecords.ts';
import { transferPercent } from './rows/transferFigures.ts';
import type { TransferRow } from './rows/transferRow.ts';
import { describeAmounts, describePace } from './transferAmounts.ts';

test('bytes and times take few digits', () => {
  // PB is the largest unit, so 1024 ** 6 bytes stay "1024 PB".
  expect([undefined, 0, 512, 1536, 120 * 1024 ** 2, 1024 ** 6].map(formatTransferBytes)).toEqual([
    '—',
    '0 B',
    '512 B',
    '1.5 KB',
    '120 MB',
    '1024 PB',
  ]);
  // Minutes are made whole before hours are split off: 7199 seconds become 120 minutes and so "2 h
  // 0 min", not "1 h 60 min".
  expect([undefined, 59, 60, 3599, 3600, 7199, 90_060].map(formatTimeLeft)).toEqual([
    undefined,
    '59s left',
    '1 min left',
    '60 min left',
    '1 h 0 min left',
    '2 h 0 min left',
    '25 h 1 min left',
  ]);
});

const MB = 1024 ** 2;
// In the first case 3 MB are left, which at 812 B/s takes 3875 seconds, or 65 minutes. With 5 of 4
// MB the percentage stops at 100.
test.each<[Partial<TransferRow>, number, number | undefined, string, string]>([
  [{ transferredBytes: MB, totalBytes: 4 * MB }, 812, 25, '1.0 MB of 4.0 MB', '812 B/s · 1 h 5 min left'],
  [{ transferredBytes: MB, totalBytes: 4 * MB, group: 'paused' }, 812, 25, '1.0 MB of 4.0 MB', ''],
  [{ transferredBytes: MB, error: 'Waiting for you to sign in again…' }, 812, undefined, '1.0 MB', ''],
  [{ transferredBytes: 5 * MB, totalBytes: 4 * MB }, 0, 100, '5.0 MB of 4.0 MB', ''],
  [{ transferredBytes: MB }, MB, undefined, '1.0 MB', '1.0 MB/s'],
  [{ transferredBytes: 0, objectsDone: 300, objectsTotal: 1200 }, 0, 25, '300 / 1,200 objects', ''],
  [{ transferredBytes: 0, totalBytes: 0, objectsTotal: 0 }, 0, undefined, '0 B · 0 objects', ''],
  [{ objectsDone: 7 }, 0, undefined, '7 objects', ''],
  [{}, 0, undefined, '', ''],
])('how far it is: %j', (changes, rate, percent, amounts, pace) => {
  const [row] = journalTransferRows([journalEntry()]);
  // The sample's own amounts are cleared first, otherwise they would show in cases that give none.
  const it = { ...row!, transferredBytes: undefined, totalBytes: undefined, ...changes };
  expect([transferPercent(it), describeAmounts(it), describePace(it, rate)]).toEqual([
    percent,
    amounts,
    pace,
  ]);
});
