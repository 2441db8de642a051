/*
 * Answers the calls of a small S3 server through a table of functions, one for each operation. The
 * readers and writers look up a bucket or an object from the call, test the request's conditions
 * and hand back what differs from a plain answer, such as a status, headers or a body. Refusals
 * are thrown as errors, except when many objects are deleted at once, where they become part of
 * the answer.
 */
import { escapeXml, textOf } from '../aws/xml.ts';
import { selectEvent } from '../support/selectEvents.ts';
import { makeObject } from './bucket.ts';
import { bucketOperations } from './buckets.ts';
import { bucketOf, bucketToChange, type Operations, objectOf, refuseOtherVersion } from './call.ts';
import { isKept } from './content.ts';
import { multipartOperations } from './multipart.ts';
import { checkConditions, describedObject, readObject, tagsIn } from './objects.ts';
import { S3Error } from './s3Error.ts';
import { taggingOperations } from './tagging.ts';

/** All that the server can do. */
export const operations: Operations = {
  ...bucketOperations,
  HeadObject: (call) => readObject(objectOf(call), call.headers, call.query),
  GetObject: (call) => readObject(objectOf(call), call.headers, call.query),
  PutObject(call) {
    const bucket = bucketToChange(call);
    // Must come before the put, as it tests the object that is about to be replaced. With none
    // there, an `if-match` ends in a 404 and the other conditions pass.
    checkConditions(call.headers, 'if-', bucket.get(call.key));
    const object = describedObject(call.body, call.headers);
    bucket.put(call.key, object);
    return { headers: { etag: object.etag } };
  },
  CopyObject(call) {
    const bucket = bucketToChange(call);
    // Takes off one slash at most, so a key's own leading slash stays: `photos/%2Fa` becomes
    // `photos//a`, which names the key `/a`.
    const path = decodeURIComponent(call.headers['x-amz-copy-source']!).replace(/^\//, '');
    // Splits at the first slash only: `photos/a/b` gives `photos` and `a/b`. Without the `s` flag,
    // a key would end at its first line break.
    const [bucketName = '', key = ''] = path.split(/\/(.*)/s);
    const source = objectOf({ ...call, bucketName, key });
    // Two sets of conditions apply: these to the source, the plain `if-` ones to what the copy
    // would replace.
    checkConditions(call.headers, 'x-amz-copy-source-if-', source);
    checkConditions(call.headers, 'if-', bucket.get(call.key));
    const isDescribed = call.headers['x-amz-metadata-directive'] === 'REPLACE';
    const copy = isDescribed
      ? describedObject(source.body, call.headers)
      : makeObject(source.body, source.headers);
    const isTagged = call.headers['x-amz-tagging-directive'] === 'REPLACE';
    // Tags follow a directive of their own, so this also overwrites those that `describedObject`
    // took from the headers.
    copy.tags = isTagged ? tagsIn(call.headers) : source.tags;
    bucket.put(call.key, copy);
    const date = copy.lastModified.toISOString();
    return {
      body: `<CopyObjectResult><LastModified>${date}</LastModified><ETag>${copy.etag}</ETag></CopyObjectResult>`,
    };
  },
  DeleteObject(call) {
    refuseOtherVersion(call.query.versionId);
    const bucket = bucketToChange(call);
    checkConditions(call.headers, 'if-', bucket.get(call.key));
    bucket.delete(call.key);
    return { status: 204 };
  },
  DeleteObjects(call) {
    // An error from here fails the whole request, while one from within the loop below counts for
    // a single key.
    bucketOf(call);
    if (!call.headers['content-md5'])
      throw new S3Error(400, 'InvalidRequest', 'Missing required header for this request: Content-MD5');
    const results = [...call.body.toString().matchAll(/<Object>.*?<\/Object>/gs)].map(([wanted]) => {
      const key = textOf(wanted, 'Key') ?? '';
      const versionId = textOf(wanted, 'VersionId');
      const version = versionId ? `<VersionId>${escapeXml(versionId)}</VersionId>` : '';
      const named = `<Key>${escapeXml(key)}</Key>${version}`;
      // A refusal becomes an `<Error>` beside the keys that were deleted, and the rest go on; an
      // error of another kind still ends the request.
      try {
        refuseOtherVersion(versionId);
        bucketToChange({ ...call, key }).delete(key);
        return `<Deleted>${named}</Deleted>`;
      } catch (error) {
        if (!(error instanceof S3Error)) throw error;
        return `<Error>${named}<Code>${error.code}</Code><Message>${escapeXml(error.message)}</Message></Error>`;
      }
    });
    return { body: `<DeleteResult>${results.join('')}</DeleteResult>` };
  },
  /** Finds all that is in an object, whatever was asked. */
  SelectObjectContent(call) {
    const { body } = objectOf(call);
    // A body that is not kept is replaced by as many zero bytes, so the answer keeps its length.
    const records = isKept(body) ? body : Buffer.alloc(body.length);
    return { body: Buffer.concat([selectEvent('Records', records), selectEvent('End')]) };
  },
  /** Takes an event for a function, and runs none. */
  Invoke: () => ({ status: 202 }),
  ...taggingOperations,
  ...multipartOperations,
};
