/*
 * Checks resolveCapabilityGate with one table of capabilities, each tried with a profile and
 * without one. The table pairs each status with and without a note where that changes the reason.
 */
import type { CompatibleProfile } from '@corvane/bridge/connections/compatibleEndpoints.ts';
import { expect, test } from 'vitest';
import { type CapabilityName, resolveCapabilityGate } from './capabilityGate.ts';

/**
 * Holds only what the gate reads, hence the cast by way of Partial.
 */
const profile = {
  label: 'Garage',
  capabilities: {
    versioning: { status: 'supported' },
    multipart: { status: 'supported', note: 'Up to 10,000 parts.' },
    lifecycle: { status: 'partial', note: 'Only Expiration.' },
    website: { status: 'partial' },
    acl: { status: 'unsupported' },
    cors: { status: 'unsupported', note: 'Always on.' },
    objectLock: { status: 'unknown' },
  },
} as Partial<CompatibleProfile> as CompatibleProfile;

const untested = 'Untested with Garage: the provider does not document this feature, so requests may fail.';

test.each<[CapabilityName, state: string, reason?: string]>([
  ['versioning', 'available'],
  ['multipart', 'available', 'Up to 10,000 parts.'],
  ['lifecycle', 'partial', 'Partially supported by Garage: Only Expiration.'],
  ['website', 'partial', 'Partially supported by Garage.'],
  ['acl', 'blocked', 'Not supported by Garage.'],
  ['cors', 'blocked', 'Not supported by Garage. Always on.'],
  ['objectLock', 'untested', untested],
  // Nothing is said of these two.
  ['tagging', 'untested', untested],
  ['costs', 'blocked', 'Not supported by Garage. Requires AWS-only services.'],
])('on an S3-compatible server %s is %s', (capability, state, reason) => {
  // A row without a reason expects none in the answer: 'versioning' gives just the state and the
  // label.
  expect(resolveCapabilityGate(profile, capability)).toEqual({
    state,
    providerLabel: 'Garage',
    ...(reason && { reason }),
  });
  // Without a profile even 'costs', which needs AWS itself, is available, and no provider is
  // named.
  expect(resolveCapabilityGate(null, capability)).toEqual({ state: 'available' });
});
