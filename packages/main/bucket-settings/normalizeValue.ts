import { isRecord } from '../requests/isRecord.ts';

/**
 * The form in which equal settings are equal as JSON: dates as ISO text, members in order, those without a value left out.
 * Members named in `first` come first, in that order.
 */
export function normalizeValue(value: unknown, first: readonly string[] = []): unknown {
  if (value instanceof Date) return value.toISOString();
  if (Array.isArray(value)) return value.map((each) => normalizeValue(each, first));
  if (!isRecord(value)) return value;
  const rankOf = (name: string) => first.indexOf(name) + 1 || first.length + 1;
  const names = Object.keys(value)
    // What a client tells of its request.
    .filter((name) => name !== '$metadata' && value[name] !== undefined)
    .sort((one, other) => rankOf(one) - rankOf(other) || (one < other ? -1 : 1));
  return Object.fromEntries(names.map((name) => [name, normalizeValue(value[name], first)]));
}

export function areSameSettings(one: unknown, other: unknown): boolean {
  return JSON.stringify(normalizeValue(one)) === JSON.stringify(normalizeValue(other));
}
