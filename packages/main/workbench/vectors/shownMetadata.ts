import { NumericValue } from '@smithy/core/serde';

/** Whether the client keeps a number in a form of its own, as JavaScript has too few digits for it. */
export const isLongNumber = (value: unknown): value is bigint | NumericValue =>
  typeof value === 'bigint' || value instanceof NumericValue;

/** A long number as it was written. */
export const digitsOf = (value: bigint | NumericValue) =>
  typeof value === 'bigint' ? String(value) : value.string;

/** The metadata of a vector for the window. There, long numbers are texts: whoever saved them again would change them. */
export function shownMetadata(metadata: unknown): { metadata?: unknown; hasLongNumbers?: true } {
  if (metadata === undefined) return {};
  let hasLongNumbers = false;
  const text = JSON.stringify(metadata, (_, value) => {
    if (!isLongNumber(value)) return value;
    hasLongNumbers = true;
    return digitsOf(value);
  });
  return hasLongNumbers ? { metadata: JSON.parse(text), hasLongNumbers } : { metadata };
}
