import {
  DeleteObjectCommand,
  DeleteObjectsCommand,
  type ObjectIdentifier,
  type S3Client,
} from '@aws-sdk/client-s3';
import type { EmptyingRefusal } from '@corvane/bridge/objects/emptyBucket.ts';
import { failureOf } from '../../answer.ts';

/** How many objects S3 takes in one request. */
export const MAX_KEYS_PER_DELETE = 1000;

interface Deletion {
  /** With those that were only hidden. */
  deleted: number;
  /** Of what S3 refused to delete. */
  errors: EmptyingRefusal[];
  /** The keys of objects that the bucket keeps as earlier versions; told when the request is not `Quiet`. */
  hidden: string[];
}

/** Deletes up to 1,000 objects or versions at once. */
export async function deleteKeys(
  client: S3Client,
  bucketName: string,
  objects: readonly ObjectIdentifier[],
  { Quiet = true } = {},
): Promise<Deletion> {
  const listed = objects.filter(({ Key = '' }) => !unfitForXml.test(Key));
  const single = objects.filter(({ Key = '' }) => unfitForXml.test(Key));
  const errors: EmptyingRefusal[] = [];
  const hidden: string[] = [];
  if (listed.length) {
    const reply = await client.send(
      new DeleteObjectsCommand({ Bucket: bucketName, Delete: { Objects: listed, Quiet } }),
    );
    for (const { Key = '', VersionId, Code, Message } of reply.Errors ?? []) {
      errors.push({ key: Key, versionId: VersionId || undefined, code: Code, message: Message });
    }
    for (const { Key, VersionId, DeleteMarker } of reply.Deleted ?? []) {
      if (Key && DeleteMarker && !VersionId) hidden.push(Key);
    }
  }
  for (const { Key = '', VersionId } of single) {
    try {
      const { DeleteMarker } = await client.send(
        new DeleteObjectCommand({ Bucket: bucketName, Key, VersionId }),
      );
      if (DeleteMarker && !VersionId) hidden.push(Key);
    } catch (error) {
      const { code, error: message } = failureOf(error, 'Unknown error deleting objects.');
      errors.push({ key: Key, versionId: VersionId, code, message });
    }
  }
  return { deleted: objects.length - errors.length, errors, hidden };
}

/** What XML has no way to write. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: keys may hold them.
const unfitForXml = /[\0-\x08\v\f\x0e-\x1f\ufffe\uffff]/;
