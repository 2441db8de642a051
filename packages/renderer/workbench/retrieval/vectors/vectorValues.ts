import { formatCount } from '../../../text/formatNumbers.ts';

/** The largest number that an index can hold. */
const MAX_FLOAT32 = 3.4028234663852886e38;

/** Reads a vector as it was typed, with or without brackets; nothing when it is none. */
export function readVectorValues(text: string): number[] | undefined {
  const trimmed = text.trim();
  const values = trimmed.startsWith('[') ? readJson(trimmed) : readNumbers(trimmed);
  return values?.every((value) => Math.abs(value) <= MAX_FLOAT32) ? values : undefined;
}

/** How many values of a vector were typed; -1 when the text is none. */
export function countVectorValues(text: string): number {
  return readVectorValues(text)?.length ?? -1;
}

export const notNumbers = 'Enter a JSON array of numbers or comma-separated numbers.';

/** Says whether so many values are as many as an index wants. */
export function describeCount(count: number, dimension: number): string {
  return count === dimension
    ? `${formatCount(count)} values ready.`
    : `${formatCount(count)} values entered; this index expects ${formatCount(dimension)}.`;
}

/** Why a text is no vector for an index; nothing when it is one. */
export function valuesFault(text: string, dimension: number): string | undefined {
  const count = countVectorValues(text);
  if (count < 0) return notNumbers;
  return count === dimension ? undefined : describeCount(count, dimension);
}

function readJson(text: string): number[] | undefined {
  try {
    const values: unknown = JSON.parse(text);
    const isVector = Array.isArray(values) && values.length > 0;
    return isVector && values.every((value) => typeof value === 'number') ? values : undefined;
  } catch {
    return undefined;
  }
}

const decimal = /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i;

function readNumbers(text: string): number[] | undefined {
  const pieces = text.split(/[\s,]+/).filter(Boolean);
  return pieces.every((piece) => decimal.test(piece)) ? pieces.map(Number) : undefined;
}
