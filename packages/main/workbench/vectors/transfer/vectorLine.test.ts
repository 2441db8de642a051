/*
 * Checks which lines `readVectorLine` takes, and the reason it gives for each refusal. The shared
 * shape is small, so most lines in the table break a single rule.
 */
import { expect, test } from 'vitest';
import { stringifyWhole } from '../longNumbers.ts';
import { readVectorLine } from './vectorLine.ts';

const shape = { dimension: 2, distanceMetric: 'cosine', unfilterableKeys: ['text'] };

test('takes a vector as it stands there, with all digits', () => {
  const metadata =
    '{"id":1234567890123456789,"rate":0.12345678901234567890123,"n":0.1,"deep":[-12345678901234567890]}';
  // Comparing whole texts also fixes the order of the fields: key, data, metadata.
  const line = `{"key":"a","data":{"float32":[0.30000000000000004,1]},"metadata":${metadata}}`;
  expect(stringifyWhole(readVectorLine(line, shape))).toBe(line);
  // As JSON this has 40,020 bytes, within the limit of 40,960. Filters can only ask for `page`,
  // and `{"page":7}` has 10 bytes.
  const long = { text: 'x'.repeat(40_000), page: 7 };
  const vector = { key: 'a', data: { float32: [0, 1] }, metadata: long };
  expect(readVectorLine(JSON.stringify({ ...vector, more: 1 }), shape)).toEqual(vector);
});

/**
 * The values come as text, because `JSON.stringify` would turn NaN into null.
 */
const withValues = (values: string) => `{"key":"a","data":{"float32":${values}}}`;
const withMetadata = (metadata: object) => JSON.stringify({ key: 'a', data: { float32: [1, 2] }, metadata });

// An `ü` has two bytes: 1,020 of them and the 12 bytes of `{"title":""}` make 2,052.
test.each([
  ['{"key": "a"', 'It is not JSON.'],
  ['["a"]', 'It is no JSON object.'],
  ['{"data":{"float32":[1,2]}}', 'It has no "key".'],
  ['{"key":"a","values":[1,2]}', 'It has no list of numbers'],
  [withValues('[1]'), 'It has 1 instead of 2 values.'],
  [withValues('[NaN,1]'), /NaN/],
  [withValues('["NaN",1]'), /NaN/],
  [withValues('[1,3.5e38]'), /infinite/],
  // Zero is all that 32 bits can keep of these.
  [withValues('[0,1e-60]'), 'It has only zeros'],
  [withMetadata({ title: 'ü'.repeat(1020) }), /^The metadata that filters can ask for has 2052 bytes/],
  [withMetadata({ text: 'ü'.repeat(20_480) }), /^Its metadata has 40971 bytes, and may have 40960\.$/],
])('%.60s is refused', (line, reason) => {
  expect(() => readVectorLine(line, shape)).toThrow(reason);
});

// Cosine refuses the same zeros.
test('an index with euclidean distances takes zeros', () => {
  expect(readVectorLine(withValues('[0,0]'), { ...shape, distanceMetric: 'euclidean' }).key).toBe('a');
});
