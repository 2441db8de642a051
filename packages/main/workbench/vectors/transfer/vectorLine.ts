import type { IndexShape } from '@corvane/bridge/workbench/vectors.ts';
import { isKey } from '../../../requests/inputs.ts';
import { isRecord } from '../../../requests/isRecord.ts';
import { hasLongNumbers, parseForClient, stringifyWhole } from '../longNumbers.ts';

/** A vector as S3 Vectors takes it, and as it stands on a line of a file. */
export interface WholeVector {
  key: string;
  data: { float32: number[] };
  metadata?: Record<string, unknown> | undefined;
}

/** In bytes. */
const limits = { filterable: 2 * 1024, all: 40 * 1024 };

/** Reads one line of a file. Fails with the reason why the index would not take it as it stands there. */
export function readVectorLine(line: string, shape: IndexShape): WholeVector {
  const { key, data, metadata } = parseLine(line);
  if (!isKey(key)) throw new Error('It has no "key".');
  if (key.length > 1024) throw new Error('Its key has more than 1,024 characters.');
  const values: unknown = isRecord(data) && data.float32;
  if (!Array.isArray(values)) throw new Error('It has no list of numbers in "data", under "float32".');
  checkValues(values, shape);
  if (metadata === undefined || metadata === null) return { key, data: { float32: values } };
  if (!isRecord(metadata)) throw new Error('Its "metadata" is no JSON object.');
  checkMetadata(metadata, shape);
  return { key, data: { float32: values }, metadata };
}

function parseLine(line: string): Record<string, unknown> {
  let read: unknown;
  try {
    read = JSON.parse(line);
  } catch {
    // This is how other programs write what JSON has no word for.
    throw new Error(/[[,:]\s*-?(NaN|Infinity)\b/.test(line) ? notFinite : 'It is not JSON.');
  }
  if (!isRecord(read)) throw new Error('It is no JSON object.');
  if (!hasLongNumbers(read.metadata)) return read;
  const { metadata } = parseForClient(line) as typeof read;
  return { ...read, metadata };
}

const notFinite = 'One of its values is NaN, infinite or no number.';

function checkValues(values: readonly unknown[], { dimension, distanceMetric }: IndexShape): void {
  if (values.length !== dimension) throw new Error(`It has ${values.length} instead of ${dimension} values.`);
  // As the index keeps them, very large ones are infinite, and very small ones zero.
  const isStored = (value: unknown) => typeof value === 'number' && Number.isFinite(Math.fround(value));
  if (!values.every(isStored)) throw new Error(notFinite);
  if (distanceMetric === 'cosine' && values.every((value) => Math.fround(value as number) === 0))
    throw new Error('It has only zeros, which have no cosine distance to anything.');
}

function checkMetadata(metadata: Record<string, unknown>, { unfilterableKeys }: IndexShape): void {
  const text = stringifyWhole(metadata);
  // Most is so short that nothing has to be counted.
  if (text.length * 3 <= limits.filterable) return;
  const size = Buffer.byteLength(text);
  if (size > limits.all) throw new Error(`Its metadata has ${size} bytes, and may have ${limits.all}.`);
  const filterable = Object.entries(metadata).filter(([name]) => !unfilterableKeys.includes(name));
  const filterableSize = Buffer.byteLength(stringifyWhole(Object.fromEntries(filterable)));
  if (filterableSize > limits.filterable)
    throw new Error(
      `The metadata that filters can ask for has ${filterableSize} bytes, and may have ${limits.filterable}.`,
    );
}
