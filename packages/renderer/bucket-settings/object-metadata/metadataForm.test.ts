/*
 * Checks the rules of the form as plain functions, without a dialog. Most cases begin with
 * `found`, let `edit` build a form that differs from it in a few places, and look at what would be
 * saved, refused, carried over or overruled.
 */
import type { ObjectMetadata } from '@corvane/bridge/bucket-settings/objectMetadata.ts';
import type { Pair } from '@corvane/bridge/bucket-settings/pairs.ts';
import { expect, test } from 'vitest';
import { carryOver, changeOf, faultsOf, type MetadataForm, overruled, toForm } from './metadataForm.ts';

const found: ObjectMetadata = {
  eTag: '"1"',
  contentType: 'text/plain',
  cacheControl: 'no-cache',
  userMetadata: { by: 'Ada', for: 'Max' },
};
/**
 * Without arguments the form equals the object, so whatever a test passes is the whole difference.
 */
const edit = (headers: Partial<MetadataForm['headers']>, pairs = toForm(found).pairs) => ({
  found,
  form: { headers: { ...toForm(found).headers, ...headers }, pairs },
});
const pairsOf = (userMetadata: Record<string, string>): Pair[] =>
  Object.entries(userMetadata).map(([key, value]) => ({ key, value }));

test('saves only what was changed', () => {
  expect(changeOf(edit({}))).toBeUndefined();
  // Case, blanks around a key, the order of rows and an empty row make no difference: “ BY ”
  // becomes “by”, and the row without a key is dropped.
  expect(changeOf(edit({}, pairsOf({ For: 'Max', ' BY ': 'Ada', '': '' })))).toBeUndefined();
  // A cleared header is sent as an empty text, since leaving it out would mean that it stays. “ de
  // ” is trimmed first.
  expect(changeOf(edit({ cacheControl: '', contentLanguage: ' de ' }))).toEqual({
    cacheControl: '',
    contentLanguage: 'de',
  });
  // “for” is removed just by its absence from the map, which is sent whole.
  expect(changeOf(edit({}, pairsOf({ By: 'Eve' })))).toEqual({ userMetadata: { by: 'Eve' } });
});

test.each<[string, Pair[], (string | undefined)[]]>([
  ['an empty row', [{ key: ' ', value: '' }], [undefined]],
  ['a value without a key', [{ key: ' ', value: 'x' }], ['no key']],
  ['a blank in a key', [{ key: 'my key', value: 'x' }], ['no blanks']],
  ['a letter that no header has', [{ key: 'größe', value: 'x' }], ['no blanks']],
  ['keys that differ in case only', pairsOf({ by: 'x', By: 'y' }), [undefined, '“by” is there twice']],
])('sees %s', (_, pairs, faults) => {
  const { pairs: seen, isFine } = faultsOf(edit({}, pairs));
  // Faults are compared by position, so an undefined must stand for each good row. Of two equal
  // keys the later one is marked, not the first.
  expect(seen).toEqual(faults.map((fault) => fault && expect.stringContaining(fault)));
  expect(isFine).toBe(!faults.some(Boolean));
});

test('refuses letters that no header can have, but not those that are there already', () => {
  // “Ü” lies outside the printable ASCII range that `headerFault` accepts. Unchanged text is not
  // tested, so such an object can still have its other fields edited; typed anew, the same text is
  // refused.
  const odd = { ...found, contentDisposition: 'inline; filename="Übersicht.pdf"' };
  expect(faultsOf({ found: odd, form: toForm(odd) }).isFine).toBe(true);
  expect(faultsOf({ found, form: toForm(odd) }).isFine).toBe(false);
});

test('carries changes over to an object that others have replaced, field by field and pair by pair', () => {
  // Plain objects inherit something under the name “constructor”, so looking it up in a map
  // without that key does not give undefined. The key is here to show that it comes through all
  // the same.
  const now: ObjectMetadata = {
    eTag: '"2"',
    contentType: 'text/html',
    cacheControl: 'max-age=1',
    userMetadata: { by: 'Eve', constructor: 'new' },
  };
  const mine = edit({ contentType: 'text/csv' }, pairsOf({ by: 'Bob', for: 'Max', city: 'Köln' }));
  const carried = carryOver(mine, now);
  // Measured against `now`, not against the first reading. “for” is gone because the user left it
  // alone and others removed it; “constructor” is there because others added it.
  expect(changeOf(carried)).toEqual({
    contentType: 'text/csv',
    userMetadata: { by: 'Bob', city: 'Köln', constructor: 'new' },
  });
  expect(carried.form.headers.cacheControl).toBe('max-age=1');
  // Lists only what both sides changed to different values. Cache-Control was changed by the
  // others alone and “city” by the user alone, so neither is there.
  expect(overruled(mine, now)).toEqual([
    { key: 'Content-Type', value: 'text/html' },
    { key: 'by', value: 'Eve' },
  ]);

  // Leaving “by” out is a change as well: the removal carries over, and Eve's value is named as
  // what it would cost.
  const removed = edit({}, pairsOf({ for: 'Max' }));
  expect(changeOf(carryOver(removed, now))).toEqual({ userMetadata: { constructor: 'new' } });
  expect(overruled(removed, now)).toEqual([{ key: 'by', value: 'Eve' }]);
});
