import { failedCondition } from '../aws/missing/conditions.ts';
import { escapeXml } from '../aws/xml.ts';
import { makeObject, type StoredObject } from './bucket.ts';
import { type Content, cutOut } from './content.ts';
import { S3Error } from './s3Error.ts';

type Headers = Record<string, string>;

/** An object or a part of it, as its reader gets it. */
export interface Reading {
  status: number;
  headers: Headers;
  body: Content;
}

/** Reads an object under the conditions and in the range that the request's headers name. */
export function readObject(object: StoredObject, request: Headers, query: Record<string, string>): Reading {
  const failed = findFailed(request, 'if-', object);
  if (failed === 'if-none-match' || failed === 'if-modified-since')
    return { status: 304, headers: { etag: object.etag }, body: Buffer.alloc(0) };
  if (failed) throw conditionFailed(failed);

  const { body, etag, lastModified } = object;
  // A presigned link may say how a browser is to take it.
  const overrides = Object.entries(query).filter(([name]) => name.startsWith('response-'));
  const headers = {
    etag,
    'last-modified': lastModified.toUTCString(),
    'accept-ranges': 'bytes',
    ...object.headers,
    ...Object.fromEntries(overrides.map(([name, value]) => [name.replace('response-', ''), value])),
  };
  const [, first, last] = /^bytes=(?=.*\d)(\d*)-(\d*)$/.exec(request.range ?? '') ?? [];
  if (first === undefined) return { status: 200, headers, body };
  const from = first ? Number(first) : Math.max(0, body.length - Number(last));
  const to = first && last ? Math.min(Number(last), body.length - 1) : body.length - 1;
  if (from > to) throw new S3Error(416, 'InvalidRange', 'The requested range is not satisfiable');
  const range = `bytes ${from}-${to}/${body.length}`;
  return {
    status: 206,
    headers: { ...headers, 'content-range': range },
    body: cutOut(body, from, to + 1),
  };
}

/** An object with what the headers of an upload say of it. */
export function describedObject(body: Content, request: Headers, etag?: string): StoredObject {
  const kept = /^(x-amz-meta-.+|content-(type|encoding|language|disposition)|cache-control|expires)$/;
  const headers = Object.entries(request).filter(([name]) => kept.test(name));
  return { ...makeObject(body, Object.fromEntries(headers), etag), tags: tagsIn(request) };
}

/** The tags that the headers of an upload name, as XML. */
export function tagsIn(request: Headers): string {
  const tags = Array.from(new URLSearchParams(request['x-amz-tagging']), ([key, value]) => {
    return `<Tag><Key>${escapeXml(key)}</Key><Value>${escapeXml(value)}</Value></Tag>`;
  });
  return tags.join('');
}

/** Throws when a condition on an object, or on the place where it would be, does not hold. */
export function checkConditions(request: Headers, prefix: string, object: StoredObject | undefined): void {
  if (!object && request[`${prefix}match`]) throw noSuchKey();
  const failed = object && findFailed(request, prefix, object);
  if (failed) throw conditionFailed(failed);
}

export const noSuchKey = () => new S3Error(404, 'NoSuchKey', 'The specified key does not exist.');

function findFailed(request: Headers, prefix: string, object: StoredObject): string | undefined {
  return failedCondition({ ETag: object.etag, LastModified: object.lastModified }, request, prefix);
}

const conditionFailed = (Condition: string) =>
  new S3Error(412, 'PreconditionFailed', 'At least one of the pre-conditions you specified did not hold', {
    Condition,
  });
