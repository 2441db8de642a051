/*
 * Checks how two listed objects are judged, one pair for each row of a table. A row gives the left
 * and the right object, either of which may be absent, then the expected status and checksum. Each
 * pair runs under the key "a" below different prefixes, so the pairing by relative key is tested
 * along with the judgement.
 */
import type { ComparedObject } from '@corvane/bridge/two-panes/comparePrefixes.ts';
import { expect, test } from 'vitest';
import { comparePrefixObjects } from './comparePrefixObjects.ts';

/**
 * One millisecond apart: for listings, the smallest difference in time already makes one side
 * newer.
 */
const early = '2026-01-02T03:04:05.000Z';
const late = '2026-01-02T03:04:05.001Z';
const object = (eTag?: string, lastModified?: string, size = 1): Omit<ComparedObject, 'key'> => ({
  size,
  lastModified,
  eTag,
});

test.each([
  [undefined, object(), 'right-only', 'unavailable'],
  [object(), undefined, 'left-only', 'unavailable'],
  [object('"AB"', early), object('ab', late), 'match', 'metadata-only'],
  [object('"a"', late), object('"a"', early, 2), 'left-newer', 'different'],
  [object('"a"', early), object('"b"', late), 'right-newer', 'different'],
  [object('"a"', early), object('"b"', early), 'different', 'different'],
  [object('"a"', early), object(undefined, early), 'different', 'unavailable'],
  [object('""', early), object('""', late), 'right-newer', 'unavailable'],
  [object(undefined, late), object('', early), 'left-newer', 'unavailable'],
  [object('"a"', early), object('"b"'), 'different', 'different'],
])('%j beside %j: %s, %s', (left, right, status, checksum) => {
  // Without its prefix "from/", the left key becomes "a" and meets the right one, whose prefix is
  // empty.
  const lefts = left ? [{ key: 'from/a', ...left }] : [];
  const rights = right ? [{ key: 'a', ...right }] : [];
  const [row, ...others] = comparePrefixObjects(lefts, rights, 'from/', '');
  expect(row).toEqual({ relativeKey: 'a', status, checksum, left: lefts[0], right: rights[0] });
  expect(others).toEqual([]);
});
