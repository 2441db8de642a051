/*
 * Carries out S3's multipart calls on uploads that are kept in memory with their bucket. Beginning
 * one stores the key and the headers under a new id, parts gather there by number, and completion
 * checks the chosen ones, joins them into an object and drops the upload. Calls that name an
 * upload look it up by id and key together, and fail alike once it is completed or given up. The
 * two listings sort on each request, so their markers are plain numbers, keys and ids with no
 * state behind them.
 */
import { createHash, randomBytes } from 'node:crypto';
import { escapeXml, textOf } from '../aws/xml.ts';
import type { MultipartUpload } from './bucket.ts';
import { bucketOf, bucketToChange, type Call, type Operations } from './call.ts';
import { join, md5Of } from './content.ts';
import { encodeAs } from './listing.ts';
import { checkConditions, describedObject } from './objects.ts';
import { notImplemented, S3Error } from './s3Error.ts';

/** No part but the last may be smaller. */
const smallestPart = 5 * 1024 * 1024;

/** Uploads that come in parts. */
export const multipartOperations: Operations = {
  CreateMultipartUpload(call) {
    const { uploads } = bucketToChange(call);
    const id = makeId();
    // The headers wait here until completion, which describes the finished object by them and not
    // by those of its own request.
    uploads.set(id, { id, key: call.key, headers: call.headers, initiated: new Date(), parts: new Map() });
    return { body: `<InitiateMultipartUploadResult>${place(call, id)}</InitiateMultipartUploadResult>` };
  },
  UploadPart(call) {
    const { parts } = uploadOf(call);
    const number = Number(call.query.partNumber);
    // A missing or unreadable number becomes NaN and is refused here as well.
    if (!(Number.isInteger(number) && number >= 1 && number <= 10_000))
      throw new S3Error(400, 'InvalidArgument', 'Part number must be an integer between 1 and 10000');
    const etag = `"${md5Of(call.body)}"`;
    // A part sent again under the same number replaces the earlier one.
    parts.set(number, { body: call.body, etag, lastModified: new Date() });
    return { headers: { etag } };
  },
  ListParts(call) {
    const { id, parts } = uploadOf(call);
    const { 'part-number-marker': marker = '0', 'max-parts': wanted = '1000' } = call.query;
    const maxParts = Math.min(Number(wanted), 1000);
    // The map keeps the order of arrival, so the parts are sorted as numbers, 2 before 10. The
    // marker itself is left out.
    const rest = [...parts].sort(([a], [b]) => a - b).filter(([number]) => number > Number(marker));
    const page = rest.slice(0, maxParts);
    const list = page.map(
      ([number, { body, etag, lastModified }]) =>
        `<Part><PartNumber>${number}</PartNumber><LastModified>${lastModified.toISOString()}</LastModified>` +
        `<ETag>${escapeXml(etag)}</ETag><Size>${body.length}</Size></Part>`,
    );
    return {
      body:
        `<ListPartsResult>${place(call, id)}<PartNumberMarker>${marker}</PartNumberMarker>` +
        `<NextPartNumberMarker>${page.at(-1)?.[0] ?? 0}</NextPartNumberMarker><MaxParts>${maxParts}</MaxParts>` +
        `<IsTruncated>${page.length < rest.length}</IsTruncated>${list.join('')}</ListPartsResult>`,
    };
  },
  ListMultipartUploads(call) {
    const { uploads } = bucketOf(call);
    const { prefix = '', 'key-marker': keyMarker = '', 'upload-id-marker': idMarker, delimiter } = call.query;
    const { 'encoding-type': encoding, 'max-uploads': wanted = '1000' } = call.query;
    if (delimiter) throw notImplemented('folders of uploads');
    const maxUploads = Math.min(Number(wanted), 1000);
    const encode = encodeAs(encoding);
    const rest = [...uploads.values()]
      .filter(({ key }) => key.startsWith(prefix))
      .sort((a, b) => compare(a.key, b.key) || compare(a.id, b.id))
      .filter(({ key, id }) => {
        const order = compare(key, keyMarker);
        // With a key marker alone, every upload of that key is skipped. With an id marker too,
        // those of the same key with a later id still come. An empty key marker lets all other
        // keys pass.
        return order > 0 || (order === 0 && !!idMarker && id > idMarker);
      });
    const page = rest.slice(0, maxUploads);
    const isTruncated = page.length < rest.length;
    const list = page.map(
      ({ key, id, initiated }) =>
        `<Upload><Key>${encode(key)}</Key><UploadId>${id}</UploadId>` +
        `<Initiated>${initiated.toISOString()}</Initiated></Upload>`,
    );
    // The markers name the last upload shown, and the next page begins behind it.
    const last = isTruncated && page.at(-1);
    const next =
      last &&
      `<NextKeyMarker>${encode(last.key)}</NextKeyMarker><NextUploadIdMarker>${last.id}</NextUploadIdMarker>`;
    return {
      body:
        `<ListMultipartUploadsResult><Bucket>${call.bucketName}</Bucket><Prefix>${encode(prefix)}</Prefix>` +
        `${encoding ? `<EncodingType>${encoding}</EncodingType>` : ''}${next || ''}` +
        `<MaxUploads>${maxUploads}</MaxUploads><IsTruncated>${isTruncated}</IsTruncated>` +
        `${list.join('')}</ListMultipartUploadsResult>`,
    };
  },
  CompleteMultipartUpload(call) {
    const bucket = bucketToChange(call);
    const upload = uploadOf(call);
    // Whatever may be refused comes before the object is put, so a failed completion changes
    // nothing and can be tried again with the same upload.
    const parts = chosenParts(upload, call.body.toString());
    checkConditions(call.headers, 'if-', bucket.get(call.key));
    const digests = createHash('md5');
    // The digests go in as raw bytes, not as text: three parts give 48 bytes, whose MD5 is
    // followed by "-3". This is the form S3 uses for joined objects, and the quotes have to go
    // before decoding.
    for (const { etag } of parts) digests.update(etag.replaceAll('"', ''), 'hex');
    const etag = `"${digests.digest('hex')}-${parts.length}"`;
    const body = join(parts.map((part) => part.body));
    bucket.put(call.key, describedObject(body, upload.headers, etag));
    // Must come last, since the parts are read from the upload until here.
    bucket.uploads.delete(upload.id);
    return {
      body:
        `<CompleteMultipartUploadResult>${place(call)}<ETag>${escapeXml(etag)}</ETag>` +
        '</CompleteMultipartUploadResult>',
    };
  },
  AbortMultipartUpload(call) {
    // The lookup runs before the deletion and throws for an unknown upload, so giving one up twice
    // fails the second time.
    bucketOf(call).uploads.delete(uploadOf(call).id);
    return { status: 204 };
  },
};

function uploadOf(call: Call): MultipartUpload {
  const upload = bucketOf(call).uploads.get(call.query.uploadId ?? '');
  // An id that belongs to another key is treated like an unknown one.
  if (upload?.key === call.key) return upload;
  throw new S3Error(
    404,
    'NoSuchUpload',
    'The specified upload does not exist. The upload ID may be invalid, or the upload may have been aborted or completed.',
  );
}

/** The parts that a completion lists, if they are there and may be joined. */
function chosenParts({ parts }: MultipartUpload, list: string) {
  // The lazy match ends at the nearest closing tag, which keeps neighbouring parts apart, and the
  // s flag lets a part span several lines.
  const chosen = [...list.matchAll(/<Part>(.*?)<\/Part>/gs)].map(([, text = '']) => {
    return {
      number: Number(textOf(text, 'PartNumber')),
      etag: (textOf(text, 'ETag') ?? '').replaceAll('"', ''),
    };
  });
  if (!chosen.length)
    throw new S3Error(400, 'MalformedXML', 'The XML you provided was not well-formed or did not validate');
  // A repeated number is refused too, as 2 after 2 does not ascend. Gaps such as 1, 2, 7 are
  // allowed.
  if (chosen.some(({ number }, index) => index > 0 && number <= chosen[index - 1]!.number))
    throw new S3Error(400, 'InvalidPartOrder', 'The list of parts was not in ascending order.');
  const found = chosen.map(({ number, etag }) => {
    const part = parts.get(number);
    // Quotes are taken off both sides, so a client may send the ETag with or without them.
    if (part?.etag.replaceAll('"', '') === etag) return part;
    throw new S3Error(400, 'InvalidPart', 'One or more of the specified parts could not be found.');
  });
  // The last part of the list is exempt, not the last one uploaded, so a list of one part passes
  // at any size.
  if (found.slice(0, -1).some(({ body }) => body.length < smallestPart))
    throw new S3Error(400, 'EntityTooSmall', 'Your proposed upload is smaller than the minimum allowed size');
  return found;
}

/**
 * The completion passes no id, and its answer then names just the bucket and the key.
 */
function place({ bucketName, key }: Call, id?: string): string {
  const upload = id ? `<UploadId>${id}</UploadId>` : '';
  return `<Bucket>${bucketName}</Bucket><Key>${escapeXml(key)}</Key>${upload}`;
}

/** Later ones come later in the order of texts, also those of a server that was started anew. */
const makeId = () =>
  `${process.hrtime.bigint().toString(16).padStart(16, '0')}-${randomBytes(6).toString('hex')}`;

/**
 * S3 orders keys by their UTF-8 bytes. JavaScript compares UTF-16 units, which would put an emoji
 * (D83D…) before U+FF5E, while in bytes F0 comes after EF.
 */
const compare = (a: string, b: string) => Buffer.compare(Buffer.from(a), Buffer.from(b));
