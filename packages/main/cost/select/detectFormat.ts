/*
 * Guesses format and compression from name and headers alone. A doubly ended name settles both;
 * otherwise formatOf judges, and the encoding may add a hint.
 */
import type { QueriedObject } from '@corvane/bridge/cost/queries.ts';

type Detected = Pick<QueriedObject, 'detectedFormat' | 'compressionHint'>;

/** A compressed file's name says more than its type, which may be that of either. */
export function detectFormat(key: string, contentType: string, contentEncoding: string): Detected {
  const name = key.toLowerCase();
  // data.tsv.gz gives "tsv" and "gz", but the lookahead keeps data.tsv.bz2 from matching.
  const [, packed, packing] = /\.(csv|tsv(?=\.gz)|jsonl?|ndjson)\.(gz|bz2)$/.exec(name) ?? [];
  if (packed)
    return {
      detectedFormat: packed.includes('json') ? 'JSON' : 'CSV',
      compressionHint: packing === 'gz' ? 'GZIP' : 'BZIP2',
    };
  const detectedFormat = formatOf(name, contentType);
  // A search, because the header can list several encodings, as in "aws-chunked,GZIP".
  const isPacked = /gzip/i.test(contentEncoding) && detectedFormat !== 'PARQUET';
  return { detectedFormat, ...(isPacked && { compressionHint: 'GZIP' }) };
}

function formatOf(name: string, contentType: string): Detected['detectedFormat'] {
  if (contentType.includes('csv') || /\.[ct]sv$/.test(name)) return 'CSV';
  if (contentType.includes('json') || /\.(jsonl?|ndjson)$/.test(name)) return 'JSON';
  return name.endsWith('.parquet') ? 'PARQUET' : null;
}
