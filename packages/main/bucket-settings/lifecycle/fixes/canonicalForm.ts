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
