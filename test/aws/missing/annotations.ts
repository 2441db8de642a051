/*
 * Answers the calls that put, get, list and delete an object's annotations, and carries these
 * along when the object is copied. Each call first asks moto for the object, because annotations
 * are filed under what moto tells of it. A copy needs beginCopy before it is made and endCopy
 * afterwards, both with the same request object, which links the two. All of it stays in memory
 * until forget drops it.
 */
import { createHash } from 'node:crypto';
import type { HeadObjectCommandOutput, S3Client } from '@aws-sdk/client-s3';
import { errorReply } from '../awsError.ts';
import type { AwsRequest } from '../request.ts';
import { escapeXml } from '../xml.ts';
import { copySourceOf, failedCondition } from './conditions.ts';
import { findObject } from './findObject.ts';

/** How many a list gives at once: few, so that tests need not many for a second page. */
const pageSize = 10;

interface Annotation {
  payload: Buffer;
  /** With what S3 tells of it. */
  headers: Record<string, string>;
}

type Place = { bucket: string | undefined; key: string | undefined };

/** The named texts that S3 keeps beside an object or a version of it: moto lacks them. */
export class Annotations {
  #moto: S3Client;
  /** By object, then by name. */
  #kept = new Map<string, Map<string, Annotation>>();
  /** The annotations that copies under way take along. */
  #copied = new WeakMap<AwsRequest, Map<string, Annotation>>();

  constructor(moto: S3Client) {
    this.#moto = moto;
  }

  /** Keeps in mind what a copy is to take along: its source may be gone when it is made. */
  async beginCopy(request: AwsRequest): Promise<undefined> {
    // For any other operation the source is false, so nothing is looked up or noted.
    const source = request.operation === 'CopyObject' && copySourceOf(request);
    const object = source && (await findObject(this.#moto, source, source.versionId));
    // This holds the map itself, so the annotations outlast the source object and even a forget in
    // between.
    if (object) this.#copied.set(request, this.#of(source, object));
  }

  async endCopy(request: AwsRequest): Promise<void> {
    const annotations = this.#copied.get(request);
    // A source without annotations costs no second look at moto. The request's own bucket and key
    // name the target, and without a version the newest one is found, which is the copy.
    const copy = annotations?.size && (await findObject(this.#moto, request));
    // Both objects then share the same annotation values. That works because a later put sets a
    // new value in one map and leaves the shared one as it was.
    if (copy) for (const [name, annotation] of annotations) this.#of(request, copy).set(name, annotation);
  }

  forget(): void {
    this.#kept.clear();
  }

  async answer(request: AwsRequest, payload: Buffer = Buffer.alloc(0)): Promise<Response | undefined> {
    const { operation = '', headers, query } = request;
    if (!/ObjectAnnotations?$/.test(operation)) return undefined;
    const { versionId, annotationName: name = '' } = query;
    const object = await findObject(this.#moto, request, versionId);
    // The object must exist before its conditions can be checked, and both come before anything is
    // read or changed: a failed condition leaves the annotations alone.
    if (!object) return errorReply(request, { status: 404, code: 'NoSuchKey' });
    if (failedCondition(object, headers, 'x-amz-object-if-'))
      return errorReply(request, { status: 412, code: 'PreconditionFailed' });

    const annotations = this.#of(request, object);
    const version = versionHeader(object);
    if (operation === 'ListObjectAnnotations') return list(annotations, query, version);
    if (operation === 'PutObjectAnnotation') {
      const annotation = { payload, headers: describe(payload, headers) };
      annotations.set(name, annotation);
      const xml = `<Result><AnnotationName>${escapeXml(name)}</AnnotationName></Result>`;
      return new Response(xml, { headers: { ...version, etag: annotation.headers.etag! } });
    }
    const found = annotations.get(name);
    // This holds for deletions, too: deleting a name that is not there answers 404, not 204.
    if (!found) return errorReply(request, { status: 404, code: 'NoSuchAnnotation' });
    if (operation === 'GetObjectAnnotation')
      return new Response(new Uint8Array(found.payload), { headers: { ...version, ...found.headers } });
    annotations.delete(name);
    return new Response(null, { status: 204, headers: version });
  }

  #of({ bucket, key }: Place, { VersionId, ETag }: HeadObjectCommandOutput): Map<string, Annotation> {
    // Version and ETag are part of the id, so an object overwritten with other content starts
    // without annotations. A bucket without versions gives null in the third place, as JSON has no
    // undefined.
    const id = JSON.stringify([bucket, key, VersionId, ETag]);
    const annotations = this.#kept.get(id) ?? new Map<string, Annotation>();
    // An empty map is stored as well, so that what the caller sets in it is found the next time.
    this.#kept.set(id, annotations);
    return annotations;
  }
}

function versionHeader({ VersionId }: HeadObjectCommandOutput): Record<string, string> {
  return VersionId ? { 'x-amz-object-version-id': VersionId } : {};
}

function describe(payload: Buffer, sent: Record<string, string>): Record<string, string> {
  // Checksums are handed back as the client sent them; only the MD5 for the ETag is computed here.
  const checksums = Object.entries(sent).filter(([name]) => name.startsWith('x-amz-checksum-'));
  return {
    ...Object.fromEntries(checksums),
    'content-length': String(payload.length),
    etag: `"${createHash('md5').update(payload).digest('hex')}"`,
    'last-modified': new Date().toUTCString(),
  };
}

function list(
  annotations: Map<string, Annotation>,
  { 'annotation-prefix': prefix = '', 'continuation-token': from = '0' }: Record<string, string>,
  version: Record<string, string>,
): Response {
  // The token is an offset into this filtered and sorted list, so the next page must be asked for
  // with the same prefix.
  const names = [...annotations.keys()].filter((name) => name.startsWith(prefix)).sort();
  // With 25 names the first page ends at 10 and gives token 10, the second gives 20, and the third
  // ends at 30, past the last name, and gives none. Exactly 10 names give no token either.
  const end = Number(from) + pageSize;
  const entries = names.slice(Number(from), end).map((name) => {
    const { payload, headers } = annotations.get(name)!;
    const modified = new Date(headers['last-modified']!).toISOString();
    // The header names are joined with commas, at which the match stops: x-amz-checksum-crc32
    // gives CRC32.
    const algorithm = /x-amz-checksum-(\w+)/.exec(Object.keys(headers).join())?.[1]?.toUpperCase();
    return `<AnnotationEntry><AnnotationName>${escapeXml(name)}</AnnotationName>
      <LastModified>${modified}</LastModified><ETag>${escapeXml(headers.etag!)}</ETag><Size>${payload.length}</Size>
      ${algorithm ? `<ChecksumAlgorithm>${algorithm}</ChecksumAlgorithm>` : ''}</AnnotationEntry>`;
  });
  const next = end < names.length ? `<NextContinuationToken>${end}</NextContinuationToken>` : '';
  return new Response(`<Result><Annotations>${entries.join('')}</Annotations>${next}</Result>`, {
    headers: version,
  });
}
