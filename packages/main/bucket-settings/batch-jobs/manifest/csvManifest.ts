/** How many keys of a manifest are shown. */
export const SAMPLE_KEYS = 5;

interface CountedRows {
  rows: number;
  /** The keys of the first objects. */
  sampleKeys: string[];
  /** How long the counted rows are, with their line ends. */
  bytesCounted: number;
  /** The bucket that the first row names; empty without one. */
  sourceBucket: string;
}

/** Counts the objects that a CSV manifest lists. Where its end is missing, the last row that is whole is the last one. */
export function countCsvManifestRows(text: string, isTruncated: boolean): CountedRows {
  const counted = isTruncated ? text.slice(0, text.lastIndexOf('\n') + 1) : text;
  const lines = counted.split(/\r?\n/).filter((line) => line.trim());
  const first = lines.slice(0, SAMPLE_KEYS).map(splitCsvLine);
  return {
    rows: lines.length,
    sampleKeys: first.map(([, key = '']) => decodeKey(key)),
    bytesCounted: Buffer.byteLength(counted),
    sourceBucket: first[0]?.[0]?.trim() ?? '',
  };
}

/** The fields of one line. In quotes, a comma belongs to the field, and two quotes are one. */
export function splitCsvLine(line: string): string[] {
  const fields = [''];
  let isQuoted = false;
  for (let at = 0; at < line.length; at++) {
    const letter = line[at]!;
    if (letter === '"' && isQuoted && line[at + 1] === '"') at++;
    else if (letter === '"') {
      isQuoted = !isQuoted;
      continue;
    } else if (letter === ',' && !isQuoted) {
      fields.push('');
      continue;
    }
    fields[fields.length - 1] += letter;
  }
  return fields;
}

/** Manifests have their keys as they stand in addresses. */
function decodeKey(key: string): string {
  try {
    return decodeURIComponent(key);
  } catch {
    return key;
  }
}
