/** S3's limit for all keys and values of an object together, in bytes. */
const mostMetadata = 2048;

/** Custom metadata that a user has written as JSON, in the form that S3 takes. Fails with the reason why S3 would not. */
export function normalizeUserMetadata(given: unknown): Record<string, string> {
  if (typeof given !== 'object' || !given || Array.isArray(given)) {
    throw new Error('Custom metadata must be an object');
  }
  const entries = Object.entries(given).map(([name, value]) => {
    const key = name.trim().toLowerCase();
    if (!/^[a-z0-9][a-z0-9._-]*$/.test(key)) throw new Error(`Invalid custom metadata key: ${name}`);
    return [key, textOfValue(value)] as const;
  });
  if (new TextEncoder().encode(entries.flat().join('')).length > mostMetadata) {
    throw new Error("Custom metadata exceeds S3's 2 KB user-metadata limit");
  }
  return Object.fromEntries(entries);
}

/** A value can be anything that JSON knows. */
export const textOfValue = (value: unknown) =>
  typeof value === 'object' && value ? JSON.stringify(value) : String(value ?? '');
