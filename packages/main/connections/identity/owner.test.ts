import type { Owner, RecordedOwner } from '@corvane/bridge/connections/owner.ts';
import { expect, it } from 'vitest';
import { isSameOwner } from './owner.ts';

const ada: Owner = { identity: 'ada', endpoint: 'aws', profileName: 'work' };
const elsewhere = 'https://storage.example';

it.each<[string, RecordedOwner, boolean]>([
  ['the same sign-in', { identity: 'ada', endpoint: 'aws', profileName: 'renamed' }, true],
  ['another sign-in of that profile', { identity: 'eve', endpoint: 'aws', profileName: 'work' }, false],
  ['another endpoint', { identity: 'ada', endpoint: elsewhere, profileName: 'work' }, false],
  ['an earlier version, for this profile', { profileName: 'work' }, true],
  ['an earlier version, for another profile', { profileName: 'home' }, false],
  ['an earlier version, for this profile elsewhere', { endpoint: elsewhere, profileName: 'work' }, false],
  ['an earlier version, for none', {}, false],
])('tells whose a record is: of %s', (_, record, isOwn) => {
  expect(isSameOwner(record, ada)).toBe(isOwn);
});
