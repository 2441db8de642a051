/*
 * Runs the scan database on a file in a temporary folder, where each test begins with two running
 * scans of one bucket, "before" and "now". Findings come from a builder that takes ids and
 * creation times from one counter, so the expected order can be read off the ids. The tests cover
 * scans left running, paging and counting, batches that fail, and the comparison of two scans.
 */
import type { PiiFinding } from '@corvane/bridge/security-scan/findings.ts';
import { beforeEach, expect, test } from 'vitest';
import { temporaryFolder } from '../../../../test/support/temporaryFolder.ts';
import { DEFAULT_SCAN_OPTIONS } from '../scan/scanOptions.ts';
import { PiiScannerDb } from './piiScannerDb.ts';

let folder: string;
let db: PiiScannerDb;
let count: number;

beforeEach(() => {
  folder = temporaryFolder();
  db = new PiiScannerDb(folder);
  count = 0;
  // Both may start within the same millisecond; the rowid then puts "now" first in the list.
  for (const id of ['before', 'now'])
    db.startScan({ id, server: 'aws', bucket: 'photos', region: 'us-east-1', options: DEFAULT_SCAN_OPTIONS });
  return () => db.close();
});

const finding = (more: Partial<PiiFinding>): PiiFinding => ({
  id: `f${++count}`,
  runId: 'now',
  bucket: 'photos',
  key: '',
  versionId: '',
  severity: 'high',
  category: 'public_object_acl',
  detector: 'Public object ACL grant',
  status: 'open',
  createdAt: count,
  ...more,
});

test('a scan that ended with the program has failed', () => {
  db.bulkInsertFindings([finding({})]);
  db.finishScan('before', 'success', { totalObjectsScanned: 3, totalFindings: 0, totalBytesSampled: 5 });
  // Stands for the end of the program: the next call opens the file again, and that fails the scan
  // still marked as running.
  db.close();
  expect(db.listScans('aws', 'photos')).toMatchObject([
    { id: 'now', status: 'failed', error: 'Process exited before completion', totalFindings: 1 },
    { id: 'before', status: 'success', totalObjectsScanned: 3, totalBytesSampled: 5 },
  ]);
});

test('lists findings by severity, page by page, and counts the open ones', () => {
  const severities = ['low', 'high', 'medium', 'high'] as const;
  db.bulkInsertFindings(severities.map((severity) => finding({ severity })));
  db.bulkInsertFindings([finding({ category: 'pii_email', severity: 'low', status: 'dismissed' })]);
  const idsOf = (query: object) => db.listFindings({ runId: 'now', ...query }).rows.map(({ id }) => id);
  // f2 and f4 are high, f3 is medium, f1 and f5 are low; within a severity the earlier one leads.
  expect(idsOf({})).toEqual(['f2', 'f4', 'f3', 'f1', 'f5']);
  // The limit is raised to 1 and the offset to 0, so just the first row comes back.
  expect(idsOf({ limit: 0, offset: -3 })).toEqual(['f2']);
  expect(idsOf({ limit: 2, offset: 1 })).toEqual(['f4', 'f3']);
  expect(idsOf({ severity: 'low', statusFilter: 'open' })).toEqual(['f1']);
  expect(idsOf({ category: 'pii_email', statusFilter: 'all' })).toEqual(['f5']);
  expect(db.listFindings({ runId: 'now', severity: 'high', limit: 1 }).totalMatched).toBe(2);
  expect(db.getFindingCounts('now')).toEqual({
    total: 4,
    high: 2,
    medium: 1,
    low: 1,
    byCategory: [{ category: 'public_object_acl', count: 4 }],
  });
});

test('stores all findings of a batch or none', () => {
  // Both rows have the same primary key: the second insert throws, and the first has to be undone
  // with it.
  const same = finding({});
  expect(() => db.bulkInsertFindings([same, same])).toThrow(/UNIQUE/);
  expect(db.listFindings({ runId: 'now' }).totalMatched).toBe(0);
});

test('tells what has become public since an earlier scan', () => {
  const policy = { category: 'public_bucket_policy', detector: 'Public bucket policy' };
  db.bulkInsertFindings([
    finding({ runId: 'before', key: 'both' }),
    finding({ runId: 'before', key: 'closed' }),
    finding({ runId: 'before', key: 'dismissed', status: 'dismissed' }),
    finding({ key: 'new' }),
    finding({ key: 'both' }),
    finding({ key: 'dismissed' }),
    finding(policy),
    finding({ key: 'a secret', category: 'secret_jwt' }),
  ]);
  // The key "dismissed" counts as new because its earlier finding was not open. "closed" is the
  // one resolved, and the token is left out, as its category is not a public one.
  expect(db.comparePublicRuns('now', 'before')).toEqual({
    newlyPublic: 3,
    resolvedPublic: 1,
    sampleKeys: ['[bucket] Public bucket policy', 'dismissed', 'new'],
  });
  expect(db.comparePublicRuns('now', 'now')).toEqual({ newlyPublic: 0, resolvedPublic: 0, sampleKeys: [] });
});
