/*
 * Checks that a stored record of any shape changes only the fields in which it holds something
 * valid.
 */
import { expect, test } from 'vitest';
import { type InterfaceModeRecord, mergeStoredInterfaceMode } from './interfaceModeRecord.ts';

const current: InterfaceModeRecord = {
  mode: 'everything',
  useCases: ['files'],
  alwaysShow: ['ai'],
  firstRunComplete: true,
  origin: 'upgrade',
};

// An array with no known id still replaces the current one, by []. A string is no array, so
// useCases stays ['files']; alwaysShow loses 'core', 7 and the second 'data'.
test.each<[stored: unknown, changes: Partial<InterfaceModeRecord>]>([
  [undefined, {}],
  ['essentials', {}],
  [
    { mode: 'essentials', useCases: ['cooking'] },
    { mode: 'essentials', useCases: [] },
  ],
  [{ useCases: 'data', alwaysShow: ['data', 'core', 'files', 'data', 7] }, { alwaysShow: ['data', 'files'] }],
  [{ mode: 'all', firstRunComplete: 'no', origin: 'elsewhere' }, {}],
  [
    { firstRunComplete: false, origin: 'new-install' },
    { firstRunComplete: false, origin: 'new-install' },
  ],
])('of %j only what is valid counts', (stored, changes) => {
  expect(mergeStoredInterfaceMode(stored, current)).toEqual({ ...current, ...changes });
});
