import { escapeXml } from '../aws/xml.ts';
import type { Bucket } from './bucket.ts';

type Query = Record<string, string>;

/** The answer to a ListObjectsV2. */
export function listObjects(name: string, bucket: Bucket, query: Query): string {
  const {
    delimiter,
    'start-after': startAfter,
    'continuation-token': token,
    'encoding-type': encoding,
  } = query;
  let start = 0;
  if (token) start = bucket.placeOf(readToken(token));
  else if (startAfter) start = bucket.placeOf(`${startAfter}\0`);
  const encode = encodeAs(encoding);
  const page = readPage(bucket, query, start, (key, listed) => {
    return `<Contents><Key>${encode(key)}</Key>${listed}</Contents>`;
  });
  const head = {
    Name: name,
    Prefix: encode(query.prefix ?? ''),
    ...(delimiter && { Delimiter: encode(delimiter) }),
    ...(startAfter && { StartAfter: encode(startAfter) }),
    ...(encoding && { EncodingType: encoding }),
    ...(token && { ContinuationToken: token }),
    ...(page.isTruncated && { NextContinuationToken: makeToken(bucket.at(page.end)[0]) }),
    IsTruncated: page.isTruncated,
    MaxKeys: page.maxKeys,
    KeyCount: page.count,
  };
  return `<ListBucketResult>${fields(head)}${page.entries}</ListBucketResult>`;
}

/** The answer to a ListObjectVersions, for a bucket that keeps no versions: each object has the one called "null". */
export function listVersions(name: string, bucket: Bucket, query: Query): string {
  const { delimiter, 'key-marker': marker = '', 'encoding-type': encoding } = query;
  const isFolder = !!delimiter && marker.endsWith(delimiter);
  const start = isFolder ? bucket.placeBehind(marker) : bucket.placeOf(marker && `${marker}\0`);
  const encode = encodeAs(encoding);
  const page = readPage(bucket, query, start, (key, listed) => {
    const version = '<VersionId>null</VersionId><IsLatest>true</IsLatest>';
    return `<Version><Key>${encode(key)}</Key>${version}${listed}</Version>`;
  });
  const head = {
    Name: name,
    Prefix: encode(query.prefix ?? ''),
    KeyMarker: encode(marker),
    ...(delimiter && { Delimiter: encode(delimiter) }),
    ...(encoding && { EncodingType: encoding }),
    ...(page.isTruncated && { NextKeyMarker: encode(page.last), NextVersionIdMarker: 'null' }),
    IsTruncated: page.isTruncated,
    MaxKeys: page.maxKeys,
  };
  return `<ListVersionsResult>${fields(head)}${page.entries}</ListVersionsResult>`;
}

/** How a listing writes keys when it was asked for this encoding. */
export const encodeAs = (encoding?: string) => (encoding === 'url' ? encodeForUrl : escapeXml);

/** Reads so many objects and folders as were asked for, from a place on. */
function readPage(
  bucket: Bucket,
  query: Query,
  start: number,
  describe: (key: string, listed: string) => string,
) {
  const { prefix = '', delimiter = '', 'max-keys': wanted = '1000' } = query;
  const maxKeys = Math.min(Number(wanted), 1000);
  const encode = encodeAs(query['encoding-type']);
  const behind = bucket.placeBehind(prefix);
  let end = bucket.filledFrom(Math.max(start, bucket.placeOf(prefix)));
  let objects = '';
  let folders = '';
  let last = '';
  let count = 0;
  for (; end < behind && count < maxKeys; count += 1) {
    const [key, { listed }] = bucket.at(end);
    const cut = delimiter ? key.indexOf(delimiter, prefix.length) : -1;
    if (cut < 0) {
      last = key;
      objects += describe(key, listed);
      end = bucket.filledFrom(end + 1);
    } else {
      last = key.slice(0, cut + delimiter.length);
      folders += `<CommonPrefixes><Prefix>${encode(last)}</Prefix></CommonPrefixes>`;
      end = bucket.filledFrom(bucket.placeBehind(last));
    }
  }
  return { entries: objects + folders, last, count, maxKeys, end, isTruncated: maxKeys > 0 && end < behind };
}

function fields(values: Record<string, string | number | boolean>): string {
  return Object.entries(values)
    .map(([field, value]) => `<${field}>${value}</${field}>`)
    .join('');
}

/** As S3 does it: a blank is a plus sign, and a slash stays. */
function encodeForUrl(text: string): string {
  if (/^[\w./-]*$/.test(text)) return text;
  return new URLSearchParams([['', text]]).toString().slice(1).replaceAll('%2F', '/');
}

/** A token names the key to go on with. */
const makeToken = (key: string) => Buffer.from(key).toString('base64url');
const readToken = (token: string) => Buffer.from(token, 'base64url').toString();
