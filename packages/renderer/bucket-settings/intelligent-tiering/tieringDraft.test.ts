/*
 * Checks how typed days are judged and what configuration a draft becomes. Each case starts from
 * the empty draft, whose days are already 90 and 180, and overrides only what it is about.
 */
import { expect, test } from 'vitest';
import { emptyTieringDraft, findTieringFaults, toTiering } from './tieringDraft.ts';

const archiveFault = 'Archive Access requires a whole number between 90 and 730 days';
const deepFault = 'Deep Archive Access requires a whole number between 180 and 730 days';

// The rows sit on the limits and just outside them. '9e' is no number at all, and '0' with ''
// turns both tiers off.
test.each([
  ['90', '180', {}],
  ['730', '', {}],
  ['89', '', { archiveDays: archiveFault }],
  ['90.5', '179', { archiveDays: archiveFault, deepArchiveDays: deepFault }],
  ['9e', '180', { archiveDays: archiveFault }],
  ['731', '730', { archiveDays: archiveFault }],
  ['0', '', { archiveDays: 'Enable at least one archive access tier' }],
])('%j days until the archive and %j until the deep archive', (archiveDays, deepArchiveDays, faults) => {
  expect(findTieringFaults({ ...emptyTieringDraft, archiveDays, deepArchiveDays })).toEqual(faults);
});

test('a tier without days is left out, and a prefix stays as it is', () => {
  const deep = { accessTier: 'DEEP_ARCHIVE_ACCESS', days: 180 };
  expect(toTiering({ ...emptyTieringDraft, archiveDays: '' })).toEqual({
    status: 'Enabled',
    tierings: [deep],
  });
  // A lone space is a possible prefix of a key, so it must not be trimmed away.
  expect(toTiering({ ...emptyTieringDraft, prefix: ' ' })).toMatchObject({ filter: { prefix: ' ' } });
});
