/*
 * Checks that vectors come out of a page as they were written, and the token with them.
 */
import { expect, test } from 'vitest';
import { splitPage } from './splitPage.ts';

test('keeps each vector as it is written', () => {
  const vectors = [
    '{"key":"a\\"}{\\\\","data":{"float32":[0.10000000149011612]}}',
    '{"key":"b","metadata":{"id":1234567890123456789,"deep":{"a":{}}}}',
  ];
  // The braces inside the key and the token must not count as depth.
  expect(splitPage(`{"nextToken":"x{","vectors":[${vectors.join(',\n')}]}`)).toEqual({
    lines: vectors,
    nextToken: 'x{',
  });
  expect(splitPage('{"vectors":[{\r\n  "key": "a"\n}], "nextToken": "y"}')).toEqual({
    lines: ['{  "key": "a"}'],
    nextToken: 'y',
  });
  // Without vectors nothing is cut out.
  expect(splitPage('{"vectors":[]}')).toEqual({ lines: [], nextToken: undefined });
});
