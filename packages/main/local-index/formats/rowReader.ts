/*
 * Turns the records of CSV and Parquet reports into rows of one shape, so that whoever stores them
 * need not know the format. The caller gives the column names once; rowReader looks up where the
 * wanted fields stand and returns a function that reads records by those places. Helpers bring
 * values to text before they read numbers and flags from them, and give undefined or a default for
 * what is empty.
 */
import type { InventoryObjectRow } from '@corvane/bridge/local-index/inventory.ts';
import { decodeKey } from '../../s3/listing/decodeKey.ts';

/** CSV and Parquet reports spell the same field in two ways: "LastModifiedDate" and "last_modified_date". */
export const plainName = (field: string) => field.replaceAll(/[^a-z0-9]/gi, '').toLowerCase();

/** What the index takes of a report. */
const known = [
  'key',
  'versionid',
  'size',
  'lastmodifieddate',
  'lastmodified',
  'storageclass',
  'etag',
  'islatest',
  'isdeletemarker',
  'encryptionstatus',
];

export const isReadField = (field: string) => known.includes(plainName(field));

/**
 * Makes rows of records whose values stand in the order of these names. A record without a key gives none. The keys of CSV
 * reports are encoded.
 */
export function rowReader(
  names: readonly string[],
  { areKeysEncoded = false } = {},
): (record: readonly unknown[]) => InventoryObjectRow | undefined {
  const places = new Map(names.map((name, place) => [plainName(name), place]));
  // A missing column gets place -1, where an array holds nothing, so its field reads as undefined,
  // just like an empty cell.
  const placeOf = (name: string) => places.get(name) ?? -1;
  const place = {
    key: placeOf('key'),
    versionId: placeOf('versionid'),
    size: placeOf('size'),
    lastModified: places.get('lastmodifieddate') ?? placeOf('lastmodified'),
    storageClass: placeOf('storageclass'),
    etag: placeOf('etag'),
    isLatest: placeOf('islatest'),
    isDeleteMarker: placeOf('isdeletemarker'),
    encryptionStatus: placeOf('encryptionstatus'),
  };
  return (record) => {
    const key = textOf(record[place.key]);
    if (!key) return undefined;
    return {
      key: areKeysEncoded ? decodeKey(key) : key,
      versionId: textOf(record[place.versionId]) ?? '',
      size: numberOf(textOf(record[place.size])),
      lastModified: timeOf(record[place.lastModified]),
      storageClass: textOf(record[place.storageClass]),
      etag: textOf(record[place.etag]),
      isLatest: flagOf(record[place.isLatest], 1),
      isDeleteMarker: flagOf(record[place.isDeleteMarker], 0),
      encryptionStatus: textOf(record[place.encryptionStatus]),
    };
  };
}

/** Nothing for an empty value. */
function textOf(value: unknown): string | undefined {
  if (typeof value === 'string') return value || undefined;
  if (value == null) return undefined;
  if (value instanceof Uint8Array) return new TextDecoder().decode(value) || undefined;
  return String(value);
}

/**
 * textOf has already made an empty cell undefined, which matters because Number('') would be 0 and
 * not an unknown size. A bigint 12n arrives here as '12'.
 */
function numberOf(text: string | undefined): number | undefined {
  const number = Number(text);
  return text !== undefined && Number.isFinite(number) ? number : undefined;
}

function timeOf(value: unknown): number | undefined {
  const time = value instanceof Date ? value.getTime() : Date.parse(textOf(value) ?? '');
  return Number.isNaN(time) ? undefined : time;
}

/**
 * An absent or empty flag takes the caller's default, so objects of a report without these columns
 * count as latest and not as delete markers.
 */
function flagOf(value: unknown, otherwise: 0 | 1): 0 | 1 {
  const text = textOf(value)?.toLowerCase();
  if (text === undefined) return otherwise;
  return text === 'true' || text === '1' ? 1 : 0;
}
