import { ANNOTATION_MAX_BYTES } from '@corvane/bridge/bucket-settings/annotations.ts';
import type { VersionedAddress } from '@corvane/bridge/objects/browsing.ts';
import { bucketNameFault, isFilled, isKey, requireInput } from '../../requests/inputs.ts';

/** How S3 is told of an object, or of one version of it. */
export interface AnnotationTarget {
  Bucket: string;
  Key: string;
  VersionId?: string;
}

/** The object that a request names. Like the others here, it refuses what S3 would refuse, or take for something else. */
export function targetOf({ bucketName, key, versionId }: VersionedAddress): AnnotationTarget {
  const bucket = isFilled(bucketName) ? bucketName.trim() : '';
  requireInput(!bucketNameFault(bucket), 'A valid bucket name is required');
  requireInput(isKey(key), 'An object key is required');
  requireInput(Buffer.byteLength(key) <= 1024, 'Object keys are limited to 1,024 bytes');
  const version = isFilled(versionId) ? versionId.trim() : '';
  requireInput(version.length <= 1024, 'Version ID is too long');
  return { Bucket: bucket, Key: key, ...(version && { VersionId: version }) };
}

/** The name of an annotation that may be there: also one that is refused for new ones. */
export function nameOf({ name }: { name: unknown }): string {
  requireInput(isKey(name), 'Annotation name is required');
  requireInput(name.isWellFormed(), 'Annotation name is not valid UTF-8');
  requireInput(Buffer.byteLength(name) <= 512, 'Annotation names are limited to 512 bytes');
  return name;
}

/** The name of an annotation to write. */
export function newNameOf(input: { name: unknown }): string {
  const name = nameOf(input);
  requireInput(name === name.trim(), 'Annotation names cannot start or end with whitespace');
  requireInput(!/^(aws|s3)/i.test(name), 'Annotation names cannot start with "aws" or "s3"');
  // biome-ignore lint/suspicious/noControlCharactersInRegex: nobody could see them, or type them again.
  requireInput(!/[\0-\x1f\x7f]/.test(name), 'Annotation names cannot contain control characters');
  return name;
}

/** The text of an annotation to write, as it is stored. */
export function payloadOf({ payload }: { payload: unknown }): Buffer {
  requireInput(typeof payload === 'string', 'Annotation content must be text');
  requireInput(payload, 'Annotation content cannot be empty');
  requireInput(
    payload.isWellFormed(),
    'Annotation content is not valid UTF-8. Encode binary data as Base64 first.',
  );
  const bytes = Buffer.from(payload);
  const size = bytes.length.toLocaleString('en-US');
  requireInput(
    bytes.length <= ANNOTATION_MAX_BYTES,
    `Annotation content is ${size} bytes; the limit is 1,048,576 bytes (1 MiB) per annotation`,
  );
  return bytes;
}

/** The condition that the object is still the one that the user has seen, if the request says which. */
export function conditionOf({ objectETag }: { objectETag?: unknown }): { ObjectIfMatch?: string } {
  if (!isFilled(objectETag)) return {};
  const eTag = objectETag.trim().replace(/^"|"$/g, '');
  requireInput(/^[a-z\d-]{1,128}$/i.test(eTag), 'Object ETag is not valid');
  return { ObjectIfMatch: `"${eTag}"` };
}
