import { createHash } from 'node:crypto';
import type { LifecycleRule } from '@aws-sdk/client-s3';
import { normalizeValue } from '../../normalizeValue.ts';

/** The members of a lifecycle configuration in the order in which people read them. */
const KEY_ORDER = [
  'TransitionDefaultMinimumObjectSize',
  'Rules',
  'ID',
  'Status',
  'Filter',
  'Prefix',
  'Tag',
  'And',
  'ObjectSizeGreaterThan',
  'ObjectSizeLessThan',
  'Expiration',
  'Transitions',
  'NoncurrentVersionTransitions',
  'NoncurrentVersionExpiration',
  'AbortIncompleteMultipartUpload',
];

/** The form in which equal lifecycle settings are equal as JSON, and in which the user reads them. */
export function canonicalForm(value: unknown): unknown {
  return normalizeValue(value, KEY_ORDER);
}

/** A lifecycle configuration as the user reads it. */
export function formatLifecycleConfiguration(
  rules: readonly LifecycleRule[],
  transitionDefaultMinimumObjectSize?: string,
): string {
  const configuration = {
    TransitionDefaultMinimumObjectSize: transitionDefaultMinimumObjectSize || undefined,
    Rules: rules,
  };
  return JSON.stringify(canonicalForm(configuration), null, 2);
}

/** Tells whether a lifecycle configuration is still the one that the user has seen. */
export function lifecycleFingerprint(
  rules: readonly LifecycleRule[],
  transitionDefaultMinimumObjectSize?: string,
): string {
  const configuration = JSON.stringify(
    canonicalForm({ r: rules, t: transitionDefaultMinimumObjectSize ?? null }),
  );
  return createHash('sha256').update(configuration).digest('hex');
}
