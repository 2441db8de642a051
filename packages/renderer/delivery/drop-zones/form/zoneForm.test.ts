/*
 * Checks how a typed form becomes a new zone: which values are cleaned, which fields are left out
 * while they hold their defaults, and which file counts are refused.
 */
import { expect, test } from 'vitest';
import { emptyZoneForm, type ZoneForm, zoneOfForm } from './zoneForm.ts';

const bucket = { bucketName: 'inbox', region: 'eu-west-1' };
const zoneOf = (typed: Partial<ZoneForm>) => zoneOfForm({ ...emptyZoneForm(''), ...typed }, bucket);

test('begins in the open folder, and sends only what was chosen', () => {
  expect(emptyZoneForm('2027/').prefix).toBe('2027/');
  expect(zoneOf({ name: ' Invoices ' })).toEqual({
    ...bucket,
    name: 'Invoices',
    prefix: 'incoming/',
    expiresInSeconds: 86_400,
    maxSizeBytes: 104_857_600,
    allowedContentTypes: [],
    maxFiles: null,
    template: 'minimal',
  });
  // Blank entries between commas vanish, '2.5' is cut to 2, and 5120 megabytes become 5120 *
  // 1,048,576 bytes. One switch turned off brings in all three display options.
  const custom = { fileTypes: 'Custom', customTypes: ' image/png, , application/pdf ' } as const;
  expect(zoneOf({ ...custom, maxFiles: '2.5', megabytes: 5120, showTypes: false })).toMatchObject({
    allowedContentTypes: ['image/png', 'application/pdf'],
    maxFiles: 2,
    maxSizeBytes: 5_368_709_120,
    displayOptions: { showLimits: true, showTypes: false, showExpiry: true },
  });
});

// The first two parse but are not above zero; 'abc' parses to NaN.
test.each(['0', '-2', 'abc'])('takes "%s" for no number of files', (maxFiles) => {
  expect(() => zoneOf({ maxFiles })).toThrow('Max files must be a positive integer.');
});
