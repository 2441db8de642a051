import { setTimeout as wait } from 'node:timers/promises';
import {
  DeleteObjectCommand,
  DeleteObjectsCommand,
  type DeleteObjectsCommandOutput,
  type ObjectIdentifier,
  type S3Client,
} from '@aws-sdk/client-s3';
import type { EmptyingRefusal } from '@corvane/bridge/objects/emptyBucket.ts';
import { isTransientTransferError } from '../errors/awsErrors.ts';
import { failureOf } from '../requests/answer.ts';

/** How many objects S3 takes in one request. */
export const MAX_KEYS_PER_DELETE = 1000;

interface Refusals {
  /** Of what S3 refused to delete. */
  errors: EmptyingRefusal[];
  /** The keys of objects that the bucket keeps as earlier versions; told when the request is not `Quiet`. */
  hidden: string[];
}

interface Deletion extends Refusals {
  /** How many objects were deleted or only hidden. */
  deleted: number;
}

/** Deletes up to 1,000 objects or versions at once. `client` is asked anew before each request. */
export async function deleteKeys(
  client: () => S3Client,
  bucketName: string,
  objects: readonly ObjectIdentifier[],
  { Quiet = true } = {},
): Promise<Deletion> {
  const listed = objects.filter(({ Key = '' }) => !unfitForXml.test(Key));
  const single = objects.filter(({ Key = '' }) => unfitForXml.test(Key));
  const { errors, hidden } = await deleteListed(listed, async (Objects) => {
    const command = new DeleteObjectsCommand({ Bucket: bucketName, Delete: { Objects, Quiet } });
    return await client().send(command);
  });
  for (const { Key = '', VersionId } of single) {
    try {
      const { DeleteMarker } = await client().send(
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

/** In milliseconds, before a busy server is asked again for what it has left. */
const pauses = [200, 1000];

/** Deletes what one request can name, and what the server had no time for once more. */
async function deleteListed(
  objects: ObjectIdentifier[],
  send: (objects: ObjectIdentifier[]) => Promise<DeleteObjectsCommandOutput>,
  [pause, ...laterPauses] = pauses,
): Promise<Refusals> {
  if (objects.length === 0) return { errors: [], hidden: [] };
  const { Deleted = [], Errors = [] } = await send(objects);
  const hidden = Deleted.flatMap(({ Key, VersionId, DeleteMarker }) =>
    Key && DeleteMarker && !VersionId ? Key : [],
  );
  const errors = Errors.map(({ Key = '', VersionId, Code, Message }) => {
    return { key: Key, versionId: VersionId || undefined, code: Code, message: Message };
  });
  const passing = new Set(errors.flatMap(({ key, code }) => (isTransientTransferError({ code }) ? key : [])));
  // Not every server names the version that it has refused, and without one an object would only be hidden.
  const left = objects.filter(({ Key = '' }) => passing.has(Key));
  if (!pause || !left.length) return { errors, hidden };
  await wait(pause);
  const later = await deleteListed(left, send, laterPauses).catch(() => undefined);
  // What was done before a failure still counts.
  if (!later) return { errors, hidden };
  const leftKeys = new Set(left.map(({ Key }) => Key));
  return {
    errors: [...errors.filter(({ key }) => !leftKeys.has(key)), ...later.errors],
    hidden: [...hidden, ...later.hidden],
  };
}

/** What XML has no way to write. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: keys may hold them.
const unfitForXml = /[\0-\x08\v\f\x0e-\x1f\ufffe\uffff]/;
