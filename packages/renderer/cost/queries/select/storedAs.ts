import type { SelectCompression, SelectInputFormat } from '@corvane/bridge/cost/queries.ts';

const endingOf = (key: string) => /[^.]*$/.exec(key.toLowerCase().replace(/\.(gz|gzip|bz2)$/, ''))![0];

/** How an object is to be read, by its name, or else by its type. */
export function detectSelectInputFormat(key: string, type = ''): SelectInputFormat {
  const ending = endingOf(key);
  if (ending === 'parquet') return 'PARQUET';
  if (/^(jsonl?|ndjson)$/.test(ending)) return 'JSON';
  if (/^[ct]sv$/.test(ending)) return 'CSV';
  if (type.includes('json')) return 'JSON';
  return type.includes('parquet') ? 'PARQUET' : 'CSV';
}

/** Whether each line of a JSON file is a value of its own. */
export function hasJsonLines(key: string): boolean {
  return /^(jsonl|ndjson)$/.test(endingOf(key));
}

export function compressionForKey(key: string): SelectCompression {
  if (/\.(gz|gzip)$/i.test(key)) return 'GZIP';
  return /\.bz2$/i.test(key) ? 'BZIP2' : 'NONE';
}

const COMPRESSION_EXTENSIONS = { GZIP: '.gz or .gzip', BZIP2: '.bz2' };

interface Stored {
  key: string;
  /** What the object's headers say; undefined as long as they could not be read. */
  info: { compressionHint?: SelectCompression | undefined } | undefined;
}

/** Says what speaks against the chosen compression. */
export function compressionMismatchWarning(
  { key, info }: Stored,
  selected: SelectCompression,
): string | undefined {
  const byKey = compressionForKey(key);
  const expected = info?.compressionHint ?? byKey;
  if (selected === expected) return undefined;
  const consequence = "S3 Select fails if the compression doesn't match the stored bytes.";
  if (expected === 'NONE' && selected !== 'NONE') {
    const encoding = info ? ` and its metadata reports no ${selected} encoding` : '';
    return `This object doesn't look ${selected}-compressed: its key has no ${COMPRESSION_EXTENSIONS[selected]} suffix${encoding}. ${consequence}`;
  }
  const reason =
    byKey === expected ? `its key ends in ${/\.[^.]*$/.exec(key)}` : 'its Content-Encoding says so';
  return `This object looks ${expected}-compressed (${reason}), but ${selected === 'NONE' ? 'None' : selected} is selected. ${consequence}`;
}
