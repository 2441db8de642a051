import Papa from 'papaparse';

/** A browser draws no table that is much longer. */
export const MOST_ROWS = 1_000_000;

/** The rows of a result, and how many columns they need. S3 Select sends no names of columns: the first line is data. */
export function parseCsvPreview(records: string, isCut = false): { rows: string[][]; columnCount: number } {
  const { data: rows, errors } = Papa.parse<string[]>(records.replace(/\n$/, ''), {
    delimiter: ',',
    newline: '\n',
    preview: MOST_ROWS,
  });
  // A result can be cut at a line break within a cell.
  if (isCut && errors.some(({ code }) => code === 'MissingQuotes')) rows.pop();
  return { rows, columnCount: rows.reduce((most, { length }) => Math.max(most, length), 0) };
}
