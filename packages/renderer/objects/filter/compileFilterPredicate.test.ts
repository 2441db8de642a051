/*
 * Checks the filter language from typed text to chosen items, using a small fixed list of folders
 * and files. One table pairs valid filters with the names they must let through, another pairs
 * faulty filters with the exact message. The remaining tests cover the examples from the help,
 * oversized input and patterns with many wildcards. Expected names are taken from the list itself
 * by position, so the list and the destructured names below it must change together.
 */
import { expect, test } from 'vitest';
import type { ObjectListItem } from '../../window/index.ts';
import { compileFilterPredicate } from './compileFilterPredicate.ts';
import { filterExpressionExamples } from './filterExpressionExamples.ts';

/**
 * Counted from when the module loads, while an age in a filter is counted from when it is compiled
 * a little later. The ages used here therefore stay days away from the limits: 40 lies between 30
 * and 50, and 3 is well under a week.
 */
const daysAgo = (days: number) => new Date(Date.now() - days * 24 * 60 * 60 * 1000);
/**
 * The same factor as in `readSize`, so "1.5KB" is 1.5 * 1024 = 1536 bytes and equals the size of
 * `a(b).csv` exactly.
 */
const kb = 1024;
/**
 * Two files sit on either side of a local midnight, the last millisecond of January 31 and the
 * first of February 1, to test where a day ends. One size is 0 and another is undefined, since
 * `size != 0` must reject both for different reasons.
 */
const items = [
  folder('logs/'),
  folder('year=2026/'),
  file('old.log', 2 * kb * kb, daysAgo(40), 'STANDARD_IA'),
  file('New Report.JSON', 200 * kb * kb, daysAgo(3)),
  file('salt and pepper.tmp', 0, new Date(2026, 0, 31, 23, 59, 59, 999)),
  file('a(b).csv', 1536, new Date(2026, 1, 1)),
  { ...file('🌍 "x"*.txt', undefined, undefined), storageClass: undefined },
];

function folder(displayName: string): ObjectListItem {
  // The prefix is in the key but not in the displayed name, which is why `key = old.log` finds
  // nothing while `key:WORK/old` finds the file.
  const key = `work/${displayName}`;
  // The size of 0 must not count: `sizeOf` gives undefined for folders, so `size<=1.5 kb` leaves
  // them out.
  return { key, displayName, isFolder: true, size: 0, lastModified: undefined, storageClass: undefined };
}

/**
 * Passing undefined as the storage class yields 'STANDARD', as for any default parameter. The item
 * without a class therefore overrides the property after the call.
 */
function file(
  displayName: string,
  size: number | undefined,
  lastModified: Date | undefined,
  storageClass: string | undefined = 'STANDARD',
): ObjectListItem {
  return { key: `work/${displayName}`, displayName, isFolder: false, size, lastModified, storageClass };
}

const [logs, year, oldLog, report, pepper, csv, globe] = items.map(({ displayName }) => displayName);
const all = items.map(({ displayName }) => displayName);
/**
 * Keeps the order of the list, which matters because `toEqual` compares arrays in order.
 */
const without = (...names: (string | undefined)[]) => all.filter((name) => !names.includes(name));

// AND binds tighter than OR, so `type = folder or *.log and size > 1 mb` keeps both folders and,
// of the logs, those over 1 MB. An age points back in time: `modified < 30d` means before that
// moment, hence older. Items without a field fail even `!=`, so `class != STANDARD_IA` omits
// folders and the file without a class.
test.each([
  ['', all],
  ['  ', all],
  // Bare text.
  ['REPORT', [report]],
  ['new report', [report]],
  ['salt and', [pepper]],
  ['"salt and" AND pepper', [pepper]],
  ['*.log', [oldLog]],
  ['*O*.*', [oldLog, report]],
  ['?*.txt', [globe]],
  ['year=2026', [year]],
  ['a!', []],
  ['"a(b)"', [csv]],
  ['"a(', [csv]],
  // Fields.
  ['name = logs', [logs]],
  ['name:logs/', [logs]],
  ['name = log', []],
  ['key:WORK/old', [oldLog]],
  ['key = old.log', []],
  ['type = folder', [logs, year]],
  ['type != Folder', without(logs, year)],
  ['class = standard_ia', [oldLog]],
  ['class != STANDARD_IA', [report, pepper, csv]],
  ['size > 1MB', [oldLog, report]],
  ['size<=1.5 kb', [pepper, csv]],
  ['size = 1.5KB', [csv]],
  ['size != 0', [oldLog, report, csv]],
  ['modified < 30d AND modified > 50d', [oldLog]],
  ['modified > 1w', [report]],
  ['modified = 2026-01-31', [pepper]],
  ['modified:2026-02-01', [csv]],
  ['modified >= 2026-01-31 AND modified <= 2026-01-31', [pepper]],
  ['modified > 2026-01-31 and modified < 2026-02-02', [csv]],
  // Joined.
  ['type = folder OR size > 100MB', [logs, year, report]],
  ['type = folder or *.log and size > 1 mb', [logs, year, oldLog]],
  ['(type = folder OR *.log) AND NOT name:log', [year]],
  ['NOT NOT *.log', [oldLog]],
  ['not (type = folder)', without(logs, year)],
])('%s', (text, expected) => {
  const filter = compileFilterPredicate(text);
  // Comes first so that a filter refused by mistake shows its error object in the failure, not
  // just `false`.
  expect(filter).toHaveProperty('predicate');
  expect(filter.ok && items.filter(filter.predicate).map(({ displayName }) => displayName)).toEqual(expected);
});

// A day that does not exist is caught by its month: `2026-02-30` rolls over into March. After a
// field only one word is the value, so `name:annual report` stops at `report`.
test.each([
  ['()', 'Empty expression'],
  [')', 'Unexpected token: )'],
  ['AND *.log', 'Unexpected token: AND'],
  ['> 5MB', 'Unexpected token: > 5MB'],
  ['size > 1MB AND <5MB', 'Unexpected token: <5MB'],
  ['report size > 1MB', 'Unexpected token: size'],
  ['"a" b', 'Unexpected token: b'],
  ['(a', 'Missing closing parenthesis'],
  ['(a "b")', 'Unexpected token: "b"'],
  ['size', "Expected operator after 'size'"],
  ['size ! 5', "Expected operator after 'size'"],
  ['size >', "Expected value after 'size >'"],
  ['(size >) 5', "Expected value after 'size >'"],
  ['a OR', 'Unexpected end of expression'],
  ['NOT', 'Unexpected end of expression'],
  ['size > big', "'big' is not a size such as 100MB"],
  ['name:annual report', 'Unexpected token: report'],
  ['size >!', "'!' is not a size such as 100MB"],
  ['type = link', "'link' is not a type: file or folder"],
  ['name > a', 'Text can be compared with : and = and !=, not with >'],
  ['modified = 30d', 'An age such as 30d needs < or >'],
  ['modified < 2026-02-30', "'2026-02-30' is neither a date such as 2026-07-31 nor an age such as 30d"],
  ['modified < 2026-13-01', "'2026-13-01' is neither a date such as 2026-07-31 nor an age such as 30d"],
])('%s is refused', (text, error) => {
  expect(compileFilterPredicate(text)).toEqual({ ok: false, error });
});

// The expression is also passed as the message, so a failure names the example that broke.
test('the examples of the help work', () => {
  for (const { expression } of filterExpressionExamples)
    expect(compileFilterPredicate(expression), expression).toHaveProperty('predicate');
});

// Each text yields at least 10,000 tokens, far above the limit of 500. The count is checked before
// parsing, so deep nesting gives this error and does not overflow the stack.
test('nothing that is pasted is too much', () => {
  for (const text of ['(', 'NOT ', 'a AND ', '"" '])
    expect(compileFilterPredicate(text.repeat(10_000))).toEqual({
      ok: false,
      error: 'The filter is too long',
    });
});

// The name holds no "b", so the first filter must fail; a matcher that backtracks would try a vast
// number of ways to share 1000 letters among 400 wildcards. The second drops the "b" and must
// match, which shows that the length of the pattern is not what refuses the name.
test('many wildcards end as soon as few', () => {
  const name = 'a'.repeat(1000);
  const filter = compileFilterPredicate(`${'*a'.repeat(400)}*b`);
  expect(filter.ok && filter.predicate(file(name, 1, undefined))).toBe(false);
  const sameEnd = compileFilterPredicate(`${'*a'.repeat(400)}*`);
  expect(sameEnd.ok && sameEnd.predicate(file(name, 1, undefined))).toBe(true);
});
