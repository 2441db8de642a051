import { escapeXml } from '../aws/xml.ts';
import type { Bucket } from './bucket.ts';

/** The answer to a ListObjectsV2. */
export function listObjects(name: string, bucket: Bucket, query: Record<string, string>): string {
  const { prefix = '', delimiter = '', 'start-after': startAfter, 'continuation-token': token } = query;
  const { 'encoding-type': encoding, 'max-keys': wanted = '1000' } = query;
  const maxKeys = Math.min(Number(wanted), 1000);
  const encode = encodeAs(encoding);

  let place = bucket.placeOf(prefix);
  if (token) place = Math.max(place, bucket.placeOf(readToken(token)));
  else if (startAfter) place = Math.max(place, bucket.placeOf(`${startAfter}\0`));
  const end = bucket.placeBehind(prefix);

  let objects = '';
  let folders = '';
  let count = 0;
  for (; place < end && count < maxKeys; count += 1) {
    const [key, { listed }] = bucket.at(place);
    const cut = delimiter ? key.indexOf(delimiter, prefix.length) : -1;
    if (cut < 0) {
      objects += `<Contents><Key>${encode(key)}</Key>${listed}</Contents>`;
      place += 1;
    } else {
      const folder = key.slice(0, cut + delimiter.length);
      folders += `<CommonPrefixes><Prefix>${encode(folder)}</Prefix></CommonPrefixes>`;
      place = bucket.placeBehind(folder);
    }
  }

  const isTruncated = maxKeys > 0 && place < end;
  const head = {
    Name: name,
    Prefix: encode(prefix),
    ...(delimiter && { Delimiter: encode(delimiter) }),
    ...(startAfter && { StartAfter: encode(startAfter) }),
    ...(encoding && { EncodingType: encoding }),
    ...(token && { ContinuationToken: token }),
    ...(isTruncated && { NextContinuationToken: makeToken(bucket.at(place)[0]) }),
    IsTruncated: isTruncated,
    MaxKeys: maxKeys,
    KeyCount: count,
  };
  const fields = Object.entries(head).map(([field, value]) => `<${field}>${value}</${field}>`);
  return `<ListBucketResult>${fields.join('')}${objects}${folders}</ListBucketResult>`;
}

/** How a listing writes keys when it was asked for this encoding. */
export const encodeAs = (encoding?: string) => (encoding === 'url' ? encodeForUrl : escapeXml);

/** As S3 does it: a blank is a plus sign, and a slash stays. */
function encodeForUrl(text: string): string {
  if (/^[\w./-]*$/.test(text)) return text;
  return new URLSearchParams([['', text]]).toString().slice(1).replaceAll('%2F', '/');
}

/** A token names the key to go on with. */
const makeToken = (key: string) => Buffer.from(key).toString('base64url');
const readToken = (token: string) => Buffer.from(token, 'base64url').toString();
