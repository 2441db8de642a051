import Papa from 'papaparse';
import type { SampledFile } from './sampleFolder.ts';

/** How many rows of a file are looked at. */
const sampledRows = 100;

/** The text of a sampled file, up to the last line that is all there. */
export function textOf({ start, isWhole }: Pick<SampledFile, 'start' | 'isWhole'>): string {
  const text = new TextDecoder().decode(start);
  return isWhole ? text : text.slice(0, text.lastIndexOf('\n') + 1);
}

interface DelimitedRows {
  delimiter: string;
  rows: string[][];
  /** Values stand in quotes. */
  isQuoted: boolean;
}

/** The first rows of a CSV file, and what stands between their values. */
export function readDelimited(text: string): DelimitedRows {
  const { data, meta } = Papa.parse<string[]>(text, {
    preview: sampledRows + 1,
    skipEmptyLines: true,
    delimitersToGuess: [',', '\t', ';', '|'],
  });
  const { delimiter } = meta;
  const isQuoted = text.split('\n').some((line) => line.startsWith('"') || line.includes(`${delimiter}"`));
  return { delimiter, rows: data, isQuoted };
}

/**
 * The first objects of a file that has one a line, by the names in them. A number is its digits as they were written, and what
 * is no simple value stands for a text, as which Athena reads it.
 */
export function readJsonLines(text: string): Map<string, string>[] {
  const lines = text.split('\n').filter((line) => line.trim());
  return lines.slice(0, sampledRows).map((line) => {
    const cells = new Map<string, string>();
    const written = JSON.parse(line, keepDigits as (key: string, value: unknown) => unknown);
    for (const [name, value] of Object.entries(Object(written))) cells.set(name.toLowerCase(), cellOf(value));
    return cells;
  });
}

class Digits {
  readonly text: string;
  constructor(text: string) {
    this.text = text;
  }
}

const keepDigits = (_: string, value: unknown, { source }: { source?: string }) =>
  typeof value === 'number' ? new Digits(source ?? String(value)) : value;

function cellOf(value: unknown): string {
  if (value === null) return '';
  if (value instanceof Digits) return value.text;
  return typeof value === 'boolean' ? String(value) : 'text';
}
