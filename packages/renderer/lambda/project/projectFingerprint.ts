import { fnv1a } from '../fnv1a.ts';

/** The same text for the same value, whatever the order of its members. */
export function canonicalJson(value: unknown): string {
  if (Array.isArray(value)) return `[${value.map(canonicalJson).join(',')}]`;
  if (typeof value !== 'object' || value === null) return String(JSON.stringify(value));
  const members = value as Record<string, unknown>;
  const written = Object.keys(members)
    .sort()
    .map((key) => `${JSON.stringify(key)}:${canonicalJson(members[key])}`);
  return `{${written.join(',')}}`;
}

/** Tells whether anything has changed since code was last made of a project. */
export function lambdaProjectFingerprint(value: unknown): string {
  return `lambda-project-v1-${fnv1a(canonicalJson(value)).toString(16).padStart(8, '0')}`;
}
