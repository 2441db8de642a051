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
