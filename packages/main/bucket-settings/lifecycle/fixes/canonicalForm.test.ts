/*
 * Checks that a fingerprint depends on what a configuration says, not on how its members are
 * ordered.
 */
import type { LifecycleRule } from '@aws-sdk/client-s3';
import { expect, it } from 'vitest';
import { lifecycleFingerprint } from './canonicalForm.ts';

const once: LifecycleRule = { ID: 'once', Status: 'Enabled', Expiration: { Date: new Date('2030-01-02') } };

it('knows a configuration again, whatever the order of members', () => {
  const other: LifecycleRule = { ...once, ID: 'other' };
  const fingerprint = lifecycleFingerprint([once, other]);
  expect(fingerprint).toMatch(/^[0-9a-f]{64}$/);
  // Gives Expiration, Status, ID. The undefined Prefix added below must not count either.
  const reordered = Object.fromEntries(Object.entries(once).reverse()) as unknown as LifecycleRule;
  expect(lifecycleFingerprint([{ ...reordered, Prefix: undefined }, other])).toBe(fingerprint);
  const changed = [
    lifecycleFingerprint([other, once]),
    lifecycleFingerprint([{ ...once, ...{ NotKnownYet: 1 } }, other]),
    lifecycleFingerprint([once, other], 'varies_by_storage_class'),
  ];
  // The order of rules, an unknown member and the default size each give a fingerprint of their
  // own.
  expect(new Set([fingerprint, ...changed]).size).toBe(4);
});
