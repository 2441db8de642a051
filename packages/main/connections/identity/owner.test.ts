/*
 * Tests whose a record is, and what the user reads when it belongs to somebody else. The owner ada
 * at AWS is the one signed in, unless a test says otherwise.
 */
import type { Owner, RecordedOwner } from '@corvane/bridge/connections/owner.ts';
import { expect, it } from 'vitest';
import { isSameOwner, refuseOtherOwner } from './owner.ts';

const ada: Owner = { identity: 'ada', endpoint: 'aws', profileName: 'work' };
const elsewhere = 'https://storage.example';

// An identity outweighs the profile name, which decides only where the record has none. A
// differing endpoint rules a record out before either is looked at.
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

it.each<[RecordedOwner, string | undefined]>([
  [ada, undefined],
  // Its keys have expired, and others have come in their place.
  [{ ...ada, identity: 'renewed' }, undefined],
  [{ ...ada, identity: 'bob', profileName: 'home' }, '“home” at Amazon S3'],
  [{ ...ada, identity: 'bob', profileName: null }, 'another sign-in at Amazon S3'],
  [{ ...ada, endpoint: elsewhere }, `“work” at ${elsewhere}`],
  [{ profileName: 'home' }, '“home”'],
])('says where to go on with what %j has begun', (record, whose) => {
  // Stays undefined where no refusal is expected, so one exact comparison serves all rows.
  const refusal = whose && `This belongs to ${whose}. Sign in there to go on with it.`;
  expect(refuseOtherOwner(record, ada)).toBe(refusal);
});

it('does not take new keys for the same at a server where these may have buckets of their own', () => {
  // Same server and profile but another identity: the exception for AWS does not apply, and the
  // message speaks of other keys. When nobody is signed in, even an equal record is refused, under
  // the plain profile name.
  const here = { ...ada, endpoint: elsewhere };
  expect(refuseOtherOwner({ ...here, identity: 'renewed' }, here)).toContain('to other keys of “work”');
  expect(refuseOtherOwner(here, undefined)).toContain('to “work”');
});
