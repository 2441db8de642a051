import { requireInput } from '../../requests/inputs.ts';

/** What S3 asks of the name of a new bucket, each with what to say when it does not hold. */
const rules: readonly [(name: string) => boolean, string][] = [
  [({ length }) => length >= 3 && length <= 63, 'Bucket name must be between 3 and 63 characters.'],
  [
    (name) => name.length < 2 || /^[a-z0-9][a-z0-9.-]*[a-z0-9]$/.test(name),
    'Bucket name must start and end with a lowercase letter or number.',
  ],
  [
    (name) => /^[a-z0-9.-]*$/.test(name),
    'Bucket name can only contain lowercase letters, numbers, hyphens, and dots.',
  ],
  [(name) => !name.includes('..'), 'Bucket name must not contain consecutive dots.'],
  [(name) => !/^-|-$/.test(name), 'Bucket name cannot start or end with a hyphen.'],
  [(name) => !/^\d+(\.\d+){3}$/.test(name), 'Bucket name cannot be formatted as an IP address.'],
];

/** Fails with all that speaks against a name for a new bucket. */
export function checkNewName(name: string): void {
  requireInput(name, 'Bucket name is required.', 'InvalidParameter_BucketName');
  const faults = rules.filter(([holds]) => !holds(name)).map(([, fault]) => fault);
  requireInput(faults.length === 0, faults.join(' '), 'InvalidBucketName');
}
