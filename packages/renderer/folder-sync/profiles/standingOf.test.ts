/*
 * Checks which label standingOf picks for a profile, its news and a fixed time. Each row changes
 * only what matters to it, on top of a sample profile and of news that holds nothing. Rows that
 * set two things at once pin the order of the checks, such as a plan before an error and a running
 * sync before a plan.
 */
import type { PendingSync } from '@corvane/bridge/folder-sync/events.ts';
import { expect, test } from 'vitest';
import { sampleProfile } from '../sampleSync.ts';
import { type SyncNews, standingOf } from './standingOf.ts';

const noNews: SyncNews = {
  run: undefined,
  plan: undefined,
  conflicts: [],
  conflictCount: { total: 0, remotelyDeleted: 0 },
  pullProblems: [],
  isPolled: false,
  isUnchecked: false,
  isReadOnly: false,
};
/**
 * An empty object will do, as standingOf asks only whether there is a plan.
 */
const plan = {} as PendingSync;
const run = { waiting: 'Waiting for the network…' } as SyncNews['run'];
/**
 * Months count from zero, so this is 1 March, at noon in local time. Hours from 13 to 12 run
 * through midnight and leave out only 12 to 13, so that row also shows that the end hour itself is
 * outside.
 */
const noon = new Date(2026, 2, 1, 12);

test.each<[label: string, changes: Parameters<typeof sampleProfile>[1], news?: Partial<SyncNews>]>([
  ['Synced', {}],
  ['Synced', { transferWindowStartHour: 8, transferWindowEndHour: 13 }],
  ['Outside its hours', { transferWindowStartHour: 13, transferWindowEndHour: 12 }],
  ['Outside its hours', { transferWindowStartHour: 22, transferWindowEndHour: 6 }],
  ['Auto-sync off', { autoSync: false }],
  ['Read-only', {}, { isReadOnly: true }],
  ['Checking…', {}, { isUnchecked: true }],
  ['Checked every 5 minutes', {}, { isPolled: true }],
  ['Paused', { enabled: false }],
  ['Incomplete', { lastSyncError: '1 file(s) locked (will retry)' }],
  ['Incomplete', {}, { pullProblems: ['The folder is gone.'] }],
  ['1 conflict', {}, { conflictCount: { total: 1, remotelyDeleted: 0 } }],
  ['Awaiting approval', { lastSyncStatus: 'error' }, { plan }],
  ['Error', { lastSyncStatus: 'error' }],
  ['Idle', { lastSyncStatus: 'idle', lastSyncError: 'Sync cancelled' }],
  ['Not started', { firstRunConfirmed: false, lastSyncAt: null, lastSyncStatus: null }],
  ['Syncing', { lastSyncStatus: 'syncing' }, { plan }],
  ['Pulling', {}, { run: { phase: 'downloading' } as SyncNews['run'] }],
  ['Waiting', { lastSyncStatus: 'syncing' }, { run }],
])('a profile is "%s" with %o', (label, changes, news) => {
  const standing = standingOf(sampleProfile('Notes', changes), { ...noNews, ...news }, noon);
  expect(standing.label).toBe(label);
  // Holds for every row: no label but "Synced" may look like success.
  expect(standing.variant === 'success').toBe(label === 'Synced');
});
