/*
 * Lists, reads, writes and deletes the annotations of an S3 object or of one of its versions.
 * Reading is also the proof for the other two: when the outcome of a change is unknown,
 * `sendOrFind` has the annotation read back to decide whether it took effect. Changes take a
 * function for the client, not a client, so each attempt and each reading back asks for the
 * current one.
 */
import { isUtf8 } from 'node:buffer';
import type { Readable } from 'node:stream';
import {
  DeleteObjectAnnotationCommand,
  GetObjectAnnotationCommand,
  type GetObjectAnnotationCommandOutput,
  PutObjectAnnotationCommand,
  type S3Client,
} from '@aws-sdk/client-s3';
import { ANNOTATION_MAX_BYTES, type AnnotationEntry } from '@corvane/bridge/bucket-settings/annotations.ts';
import { hasCode } from '../../errors/awsErrors.ts';
import { codedError } from '../../errors/codedError.ts';
import { isKey } from '../../requests/inputs.ts';
import { listAnnotationEntries } from '../../s3/listing/listAnnotationEntries.ts';
import { sendOrFind } from '../../s3/settings/sendOrFind.ts';
import type { AnnotationTarget } from './inputs.ts';

interface NamedTarget extends AnnotationTarget {
  AnnotationName: string;
  /** Holds for changes only. */
  ObjectIfMatch?: string;
}

/** The annotations of an object, or of its version, by name; `client` is asked anew for each page. */
export async function listAnnotations(client: () => S3Client, target: AnnotationTarget, prefix?: string) {
  // The prefix goes along only when `isKey` accepts it; otherwise the field is left out
  // altogether.
  const { entries, ObjectVersionId, isTruncated } = await listAnnotationEntries(client, {
    ...target,
    ...(isKey(prefix) && { AnnotationPrefix: prefix }),
  });
  const annotations = entries.map(
    (entry): AnnotationEntry => ({
      name: entry.AnnotationName,
      size: entry.Size ?? 0,
      lastModified: entry.LastModified?.toISOString(),
      eTag: entry.ETag,
      checksumAlgorithms: entry.ChecksumAlgorithm,
      replicationStatus: entry.ReplicationStatus,
    }),
  );
  // Sorted once all pages are together, since a page on its own cannot know what comes later.
  annotations.sort((a, b) => a.name.localeCompare(b.name));
  return { annotations, objectVersionId: ObjectVersionId, truncated: isTruncated };
}

/** An annotation with its text. One that is no text fails: shown damaged, it could be saved so. */
export async function readAnnotation(client: S3Client, target: NamedTarget) {
  // With the checksum mode on, S3 sends its checksum along and the SDK compares it with the
  // content.
  const found = await client.send(new GetObjectAnnotationCommand({ ...target, ChecksumMode: 'ENABLED' }));
  const payload = await contentOf(found);
  // `toString` would quietly put replacement characters in place of bad bytes: `61 ff` would
  // become an `a` and a U+FFFD.
  if (!isUtf8(payload)) {
    throw codedError(
      'NotText',
      'The content of this annotation is not valid UTF-8 text and cannot be shown.',
    );
  }
  return {
    name: target.AnnotationName,
    payload: payload.toString(),
    size: payload.length,
    eTag: found.ETag,
    lastModified: found.LastModified?.toISOString(),
    objectVersionId: found.ObjectVersionId,
  };
}

async function contentOf({
  AnnotationPayload: content,
  ContentLength = 0,
}: GetObjectAnnotationCommandOutput) {
  if (ContentLength > ANNOTATION_MAX_BYTES) {
    // An unread body would keep its connection occupied, so the stream is closed before failing.
    (content as Readable).destroy();
    const reason = 'The annotation is larger than the documented 1 MiB limit and was not loaded.';
    throw codedError('PayloadTooLarge', reason);
  }
  // A reply without content gives an empty buffer, which counts as valid text of size 0.
  return Buffer.from((await content?.transformToByteArray()) ?? []);
}

/** Writes an annotation, in place of one of that name. */
export async function writeAnnotation(client: () => S3Client, target: NamedTarget, payload: Buffer) {
  const command = new PutObjectAnnotationCommand({ ...target, AnnotationPayload: payload });
  // An annotation of this name may have been there before, so only equal text shows that this
  // write arrived.
  const reply = await sendOrFind(
    () => client().send(command),
    async () => (await readAnnotation(client(), target)).payload === payload.toString(),
  );
  // After a write that was only found to be done there is no reply: the name then comes from the
  // target, and the tag and version stay undefined.
  return {
    name: reply?.AnnotationName ?? target.AnnotationName,
    eTag: reply?.ETag,
    objectVersionId: reply?.ObjectVersionId,
    size: payload.length,
  };
}

/** Deletes an annotation for good. */
export async function deleteAnnotation(client: () => S3Client, target: NamedTarget): Promise<void> {
  // Only `NoSuchAnnotation` proves the deletion. An annotation that fails to read as text still
  // exists, and its `NotText` rightly counts as not deleted.
  await sendOrFind(
    () => client().send(new DeleteObjectAnnotationCommand(target)),
    () =>
      readAnnotation(client(), target).then(
        () => false,
        (error) => hasCode(error, 'NoSuchAnnotation'),
      ),
  );
}
