/*
 * Checks the three pure functions whose results are shown before any text is read: the choice
 * between text and metadata, the estimated price and the metadata rows. They need neither a
 * browser nor a mock, so plain inputs are compared with whole results, wording included.
 */
import { expect, test } from 'vitest';
import { chooseVersionCompareMode } from './chooseVersionCompareMode.ts';
import { estimateVersionCompareRequests } from './estimateVersionCompareRequests.ts';
import { versionMetadataRows } from './versionMetadataRows.ts';

const MiB = 1024 ** 2;
/**
 * `whose` and `they` carry the singular or plural, so that the whole sentence is checked and not
 * just its start.
 */
const archived = (start: string, whose: string, they: string) => ({
  mode: 'metadata',
  restoreRequired: true,
  reason: `${start}, so S3 can't return ${whose} contents until ${they} restored. Restore this version first, then compare. Until then only metadata is compared.`,
});
const tooLarge = (which: string) => ({
  mode: 'metadata',
  reason: `Text compare reads at most 2 MB per version; ${which} larger, so only metadata is compared.`,
});
const binary = {
  mode: 'metadata',
  reason: 'This object type is binary, so only its metadata is compared.',
};
const text = { mode: 'text' };

// The first three rows pin down what an extension is: `.PNG` counts though nothing precedes its
// dot, a dot in a folder name does not, and a bare `png` has none. Exactly 2 MiB is still a text,
// one byte more is not. With one version archived and the other too large, the archived one is
// reported. A class in lower case is named in capitals, and two equal classes are named once.
test.each([
  ['a/.PNG', {}, {}, binary],
  ['a.png/notes', {}, {}, text],
  ['png', {}, {}, text],
  ['a', { size: 2 * MiB }, { storageClass: 'INTELLIGENT_TIERING' }, text],
  ['a', { size: 2 * MiB + 1 }, { size: 1 }, tooLarge('one version is')],
  ['a', { size: 3 * MiB }, { size: 3 * MiB }, tooLarge('both versions are')],
  [
    'a',
    { storageClass: 'glacier' },
    { size: 3 * MiB },
    archived('One version is archived in GLACIER', 'its', 'it is'),
  ],
  [
    'a',
    { storageClass: 'GLACIER' },
    { storageClass: 'DEEP_ARCHIVE' },
    archived('Both versions are archived in GLACIER and DEEP_ARCHIVE', 'their', 'they are'),
  ],
  [
    'a',
    { storageClass: 'GLACIER' },
    { storageClass: 'GLACIER' },
    archived('Both versions are archived in GLACIER', 'their', 'they are'),
  ],
])('whether %j can be compared as a text, with %j and %j', (key, older, newer, decision) =>
  expect(chooseVersionCompareMode(key, older, newer)).toEqual(decision),
);

test('the estimate counts what the storage classes charge', () => {
  // The second version has no class and is counted as STANDARD, which is why a single class with a
  // retrieval fee is expected.
  const versions = [{ size: MiB, storageClass: 'STANDARD_IA' }, { size: MiB }];
  const estimate = estimateVersionCompareRequests('us-east-1', versions);
  expect(estimate).toMatchObject({
    requests: 2,
    retrievalFeeClasses: ['STANDARD_IA'],
    label: '2 GET requests · est $0.0002',
  });
  // 3.5 GET requests, 1 MiB retrieved, 2 MiB transferred.
  expect(estimate.usd).toBeCloseTo(0.0000014 + 0.01 / 1024 + 0.18 / 1024, 9);
  // Without known prices the requests are still counted; just the amount is replaced.
  expect(estimateVersionCompareRequests('nowhere-1', versions).label).toBe(
    '2 GET requests · est price unavailable',
  );
});

test('the metadata tell what is unknown from what is the same', () => {
  // Neither version has a modification time, so that row is unknown on both sides and counts as
  // unchanged.
  const version = { key: 'a', versionId: '1', isDeleteMarker: false };
  const rows = versionMetadataRows(
    { ...version, size: 1024, eTag: '"1"' },
    { ...version, storageClass: 'STANDARD' },
  );
  // A value against a dash counts as changed, since it cannot be shown to be the same. The quotes
  // around an ETag are not displayed.
  expect(rows).toEqual([
    { field: 'Size', left: '1.00 KB', right: '—', changed: true },
    { field: 'ETag', left: '1', right: '—', changed: true },
    { field: 'Last modified', left: '—', right: '—', changed: false },
    { field: 'Storage class', left: 'STANDARD', right: 'STANDARD', changed: false },
  ]);
});
