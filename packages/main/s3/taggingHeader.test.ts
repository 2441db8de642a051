/*
 * Checks that keys and values are percent-encoded, that a tag without a value keeps its equals
 * sign, and that no tags give undefined.
 */
import { expect, it } from 'vitest';
import { tagsToTaggingHeader } from './taggingHeader.ts';

it.each([
  [undefined, undefined],
  [[], undefined],
  [
    [
      { Key: 'env', Value: 'prod' },
      { Key: 'a b', Value: 'x&y' },
    ],
    'env=prod&a%20b=x%26y',
  ],
  [[{ Key: 'k' }], 'k='],
])('turns %j into %s', (tags, header) => {
  expect(tagsToTaggingHeader(tags)).toBe(header);
});
