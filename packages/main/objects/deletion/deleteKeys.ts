import { setTimeout as wait } from 'node:timers/promises';
import {
  DeleteObjectCommand,
  DeleteObjectsCommand,
  type ObjectIdentifier,
  type S3Client,
} from '@aws-sdk/client-s3';
import type { EmptyingRefusal } from '@corvane/bridge/objects/emptyBucket.ts';
import { failureOf } from '../../answer.ts';
import { isTransientTransferError } from '../../awsErrors.ts';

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

/** In milliseconds, before a busy server is asked again for what it has left. */
const pauses = [200, 1000];

/** Deletes up to 1,000 objects or versions at once. `client` is asked anew before each request. */
export async function deleteKeys(
  client: () => S3Client,
  bucketName: string,
  objects: readonly ObjectIdentifier[],
  { Quiet = true } = {},
): Promise<Deletion> {
  let listed = objects.filter(({ Key = '' }) => !unfitForXml.test(Key));
  const single = objects.filter(({ Key = '' }) => unfitForXml.test(Key));
  const errors: EmptyingRefusal[] = [];
  const hidden: string[] = [];
  for (let tries = 0; listed.length > 0; tries += 1) {
    if (tries > 0) await wait(pauses[tries - 1]);
    const reply = await client().send(
      new DeleteObjectsCommand({ Bucket: bucketName, Delete: { Objects: listed, Quiet } }),
    );
    for (const { Key, VersionId, DeleteMarker } of reply.Deleted ?? []) {
      if (Key && DeleteMarker && !VersionId) hidden.push(Key);
    }
    const refusals = (reply.Errors ?? []).map(
      ({ Key = '', VersionId, Code, Message }): EmptyingRefusal => ({
        key: Key,
        versionId: VersionId || undefined,
        code: Code,
        message: Message,
      }),
    );
    const passing = refusals.filter(({ code }) => isTransientTransferError({ code }));
    const passingKeys = new Set(passing.map(({ key }) => key));
    // Not every server names the version that it has refused, and without one an object would only be hidden.
    listed = tries < pauses.length ? listed.filter(({ Key }) => passingKeys.has(Key)) : [];
    const askedAgain = new Set(listed.map(({ Key }) => Key));
    errors.push(...refusals.filter(({ key }) => !askedAgain.has(key)));
  }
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

/** What XML has no way to write. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: keys may hold them.
const unfitForXml = /[\0-\x08\v\f\x0e-\x1f\ufffe\uffff]/;
