/*
 * Answers S3's two listing calls with XML text, read from a bucket whose keys are addressed by
 * place. Both exported functions turn the markers of the query into a starting place and hand it
 * to one page reader, which walks forward, folds keys that share a folder into one entry and tells
 * where it stopped. From that they write the head of the answer, so that the next request can go
 * on there. Nothing is kept between requests: a place is worked out anew from the key in the token
 * or marker.
 */
import { escapeXml } from '../aws/xml.ts';
import type { Bucket, StoredObject } from './bucket.ts';
import { historyOf } from './keyHistory.ts';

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
  // The token names the next key itself, so its place is taken as it is. A start-after key has to
  // be left out, and with \0 appended it becomes the smallest text behind it: after "a" reading
  // begins at "a\0", still before "a1". The token wins when both are given.
  if (token) start = bucket.placeOf(readToken(token));
  else if (startAfter) start = bucket.placeOf(`${startAfter}\0`);
  const encode = encodeAs(encoding);
  const page = readPage(bucket, query, start, ({ listed }) => [{ element: 'Contents', listed }]);
  // Spreading undefined, false or an empty text adds nothing, so a field that was not asked for
  // stays out of the XML.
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

/** The answer to a ListObjectVersions. */
export function listVersions(name: string, bucket: Bucket, query: Query): string {
  const {
    delimiter,
    'key-marker': marker = '',
    'version-id-marker': versionMarker,
    'encoding-type': encoding,
  } = query;
  const isFolder = !!delimiter && marker.endsWith(delimiter);
  // A marker that is a folder skips whatever lies in it, or the next page would name the same
  // folder again. An empty marker gets no \0, so that reading begins at the very first key.
  let start = isFolder ? bucket.placeBehind(marker) : bucket.placeOf(marker && `${marker}\0`);
  let seen = 0;
  const marked = versionMarker && !isFolder ? bucket.get(marker) : undefined;
  // The marked key may have further versions to list, so reading goes back to it. If the marker is
  // at index 2 of the history, 3 entries are skipped; if it is not found, -1 makes that 0.
  if (marked) {
    start = bucket.placeOf(marker);
    seen = 1 + historyOf(marked).findIndex(({ versionId }) => versionId === versionMarker);
  }
  const encode = encodeAs(encoding);
  const page = readPage(bucket, query, start, historyOf, seen);
  const head = {
    Name: name,
    Prefix: encode(query.prefix ?? ''),
    KeyMarker: encode(marker),
    ...(versionMarker && { VersionIdMarker: versionMarker }),
    ...(delimiter && { Delimiter: encode(delimiter) }),
    ...(encoding && { EncodingType: encoding }),
    ...(page.isTruncated && { NextKeyMarker: encode(page.last) }),
    ...(page.isTruncated && page.lastVersion && { NextVersionIdMarker: page.lastVersion }),
    IsTruncated: page.isTruncated,
    MaxKeys: page.maxKeys,
  };
  return `<ListVersionsResult>${fields(head)}${page.entries}</ListVersionsResult>`;
}

/** How a listing writes keys when it was asked for this encoding. */
export const encodeAs = (encoding?: string) => (encoding === 'url' ? encodeForUrl : escapeXml);

/** What a listing tells of a key, once or several times. */
interface Entry {
  element: string;
  /** What follows the key. */
  listed: string;
  /**
   * Without one, NextVersionIdMarker is left out, as it is after a folder.
   */
  versionId?: string;
}

/** Reads so many entries and folders as were asked for, from a place on, of whose key so many entries were seen already. */
function readPage(
  bucket: Bucket,
  query: Query,
  start: number,
  entriesOf: (object: StoredObject) => readonly Entry[],
  seen = 0,
) {
  const { prefix = '', delimiter = '', 'max-keys': wanted = '1000' } = query;
  const maxKeys = Math.min(Number(wanted), 1000);
  const encode = encodeAs(query['encoding-type']);
  const behind = bucket.placeBehind(prefix);
  let end = bucket.filledFrom(Math.max(start, bucket.placeOf(prefix)));
  let [objects, folders] = ['', ''];
  let [last, lastVersion] = ['', ''];
  let count = 0;
  // The skipped entries belong to the key at the start. If reading begins at a later place,
  // another key is there and has to be listed in full.
  let next = end === start ? seen : 0;
  while (end < behind && count < maxKeys) {
    const [key, object] = bucket.at(end);
    // The search begins behind the prefix: with prefix "a/" and delimiter "/", the key "a/b/c.txt"
    // is cut at 3 and becomes the folder "a/b/".
    const cut = delimiter ? key.indexOf(delimiter, prefix.length) : -1;
    if (cut < 0) {
      const all = entriesOf(object);
      for (; next < all.length && count < maxKeys; next += 1, count += 1) {
        const { element, listed, versionId = '' } = all[next]!;
        objects += `<${element}><Key>${encode(key)}</Key>${listed}</${element}>`;
        [last, lastVersion] = [key, versionId];
      }
      // The page is full in the midst of a key, so the place stays on it and the listing counts as
      // truncated.
      if (next < all.length) break;
      end = bucket.filledFrom(end + 1);
      next = 0;
    } else {
      last = key.slice(0, cut + delimiter.length);
      lastVersion = '';
      folders += `<CommonPrefixes><Prefix>${encode(last)}</Prefix></CommonPrefixes>`;
      // Jumps over the rest of the folder, which thus counts once towards the maximum however many
      // keys it holds.
      end = bucket.filledFrom(bucket.placeBehind(last));
      count += 1;
    }
  }
  // A page of 0 keys is not called truncated, since it has no last key to go on from.
  const isTruncated = maxKeys > 0 && end < behind;
  return { entries: objects + folders, last, lastVersion, count, maxKeys, end, isTruncated };
}

function fields(values: Record<string, string | number | boolean>): string {
  return Object.entries(values)
    .map(([field, value]) => `<${field}>${value}</${field}>`)
    .join('');
}

/** As S3 does it: a blank is a plus sign, and a slash stays. */
function encodeForUrl(text: string): string {
  if (/^[\w./-]*$/.test(text)) return text;
  // The empty name yields "=a+b%2Fc" for "a b/c"; the equals sign is cut off and the slash put
  // back.
  return new URLSearchParams([['', text]]).toString().slice(1).replaceAll('%2F', '/');
}

/** A token names the key to go on with. */
const makeToken = (key: string) => Buffer.from(key).toString('base64url');
const readToken = (token: string) => Buffer.from(token, 'base64url').toString();
