import { keepsNumber } from '@corvane/bridge/wholeJson.ts';
import { NumericValue } from '@smithy/core/serde';

/** JavaScript has this, and TypeScript does not know it yet: it writes a text into JSON as it stands. */
const { rawJSON } = JSON as typeof JSON & { rawJSON(text: string): unknown };

/** The digits of a number that the client keeps in a form of its own, as JavaScript has too few for it. */
function digitsOf(value: unknown): string | undefined {
  if (typeof value === 'bigint') return String(value);
  return value instanceof NumericValue ? value.string : undefined;
}

/** Writes what S3 Vectors has told as JSON, with all digits of its numbers. */
export function stringifyWhole(value: unknown): string {
  return JSON.stringify(value, (_, each) => {
    const digits = digitsOf(each);
    return digits === undefined ? each : rawJSON(digits);
  });
}

/**
 * Whether JavaScript may have read a number of these with fewer digits than it had. Few have any, and a closer look with
 * `parseForClient` takes long.
 */
export function hasLongNumbers(value: unknown): boolean {
  if (typeof value === 'number') return !Number.isSafeInteger(value) && String(value).length > 15;
  return typeof value === 'object' && value !== null && Object.values(value).some(hasLongNumbers);
}

/** Reads JSON for the client, which sends each number with all of its digits. */
export function parseForClient(text: string): unknown {
  const keep = (_: string, value: unknown, { source = '' }: { source?: string } = {}) =>
    typeof value === 'number' && !keepsNumber(source) ? new NumericValue(source, 'bigDecimal') : value;
  return JSON.parse(text, keep as (name: string, value: unknown) => unknown);
}

/** The metadata of a vector for the window. There, long numbers are texts: whoever saved them again would change them. */
export function shownMetadata(metadata: unknown): { metadata?: unknown; hasLongNumbers?: true } {
  if (metadata === undefined) return {};
  let hasLongNumbers = false;
  const text = JSON.stringify(metadata, (_, value) => {
    const digits = digitsOf(value);
    hasLongNumbers ||= digits !== undefined;
    return digits ?? value;
  });
  return hasLongNumbers ? { metadata: JSON.parse(text), hasLongNumbers } : { metadata };
}
