/*
 * Checks how readForm reads the metadata tab: what becomes a change, what is a gap and what is a
 * fault. Each row lays a few fields over initialForm, whose tab is metadata, and gives the whole
 * reading expected.
 */
import { expect, test } from 'vitest';
import { initialForm, readForm } from './governanceForm.ts';

// Two rows depend on exact sizes and digits. 1024 times "é" is 2048 bytes in UTF-8, and the key
// makes it 2049, though it is far fewer characters. And 1.0 parses to 1, so only its source text
// can give "1.0".
test.each<[Partial<typeof initialForm>, object]>([
  [{}, { gap: expect.stringContaining('Nothing to change') }],
  [
    { metadataMode: 'replace' },
    { change: { kind: 'metadata', patch: { mode: 'replace', userMetadata: {} } } },
  ],
  [
    { contentType: ' text/plain ', cacheControl: ' ', metadata: '{"Team": 7}' },
    {
      change: {
        kind: 'metadata',
        patch: { mode: 'merge', userMetadata: { team: '7' }, contentType: 'text/plain' },
      },
    },
  ],
  [
    { metadata: '{"order": 1745678901234567890, "version": 1.0}' },
    {
      change: {
        kind: 'metadata',
        patch: { mode: 'merge', userMetadata: { order: '1745678901234567890', version: '1.0' } },
      },
    },
  ],
  [
    { metadata: '{' },
    { faults: { metadata: expect.stringMatching(/^Invalid metadata JSON: .*position 1/) } },
  ],
  [{ metadata: '["a"]' }, { faults: { metadata: expect.stringContaining('must be an object') } }],
  [{ metadata: `{"a": "${'é'.repeat(1024)}"}` }, { faults: { metadata: expect.stringContaining('2 KB') } }],
  [{ cacheControl: 'für immer' }, { faults: { cacheControl: expect.stringContaining('no accents') } }],
])('reads metadata filled in as %j', (form, reading) => {
  // The whole reading is compared, so a change that came along with a fault would fail the row.
  expect(readForm({ ...initialForm, ...form })).toEqual(reading);
});
