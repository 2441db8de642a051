/*
 * Checks which index filter comes out of a text, case by case, and which message a faulty text
 * throws. The table covers bare words, patterns, each kind of field, whole days and nested logic.
 */
import { expect, test } from 'vitest';
import { toInventoryFilter } from './toInventoryFilter.ts';

const condition = (column: string, operator: string, value: unknown) => ({
  kind: 'condition',
  column,
  operator,
  value,
});
/**
 * Months count from zero, so 6 is July. Day 32 rolls over to 1 August, which makes dayOf(32) - 1
 * the last millisecond of 31 July in local time.
 */
const dayOf = (day: number) => new Date(2026, 6, day).getTime();

test.each([
  ['summer party', condition('key', 'contains', 'summer party')],
  ['*.log', condition('key', 'glob', '*.log')],
  ['key = a/b', condition('key', 'equals', 'a/b')],
  ['size > 2KB', condition('size', 'greaterThan', 2048)],
  ['class = GLACIER', condition('storageClass', 'equals', 'GLACIER')],
  ['type != folder', condition('isFolder', 'equals', false)],
  [
    'modified = 2026-07-31',
    {
      kind: 'allOf',
      children: [
        condition('lastModified', 'atLeast', dayOf(31)),
        condition('lastModified', 'atMost', dayOf(32) - 1),
      ],
    },
  ],
  ['modified > 2026-07-31', condition('lastModified', 'greaterThan', dayOf(32) - 1)],
  [
    'a OR NOT (size < 1 AND b)',
    {
      kind: 'anyOf',
      children: [
        condition('key', 'contains', 'a'),
        {
          kind: 'negation',
          child: {
            kind: 'allOf',
            children: [condition('size', 'lessThan', 1), condition('key', 'contains', 'b')],
          },
        },
      ],
    },
  ],
  ['', undefined],
])('asks the index for %s', (text, filter) => {
  expect(toInventoryFilter(text)).toEqual(filter);
});

// Faults are thrown, not returned; useIndexSearch catches them to show the message.
test('says what is wrong with a filter', () => {
  expect(() => toInventoryFilter('size > soon')).toThrow("'soon' is not a size such as 100MB");
  expect(() => toInventoryFilter('(a')).toThrow('Missing closing parenthesis');
});
