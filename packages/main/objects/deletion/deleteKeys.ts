import { DeleteObjectCommand, DeleteObjectsCommand, type S3Client } from '@aws-sdk/client-s3';
import type { DeleteError } from '@corvane/bridge/objects/browsing.ts';
import { failureOf } from '../../answer.ts';

/** How many keys S3 takes in one request. */
export const mostKeys = 1000;

interface Deletion {
  deleted: number;
  /** Of the keys that S3 refused to delete. */
  errors: DeleteError[];
}

/** Deletes up to 1,000 keys at once. */
export async function deleteKeys(
  client: S3Client,
  bucketName: string,
  keys: readonly string[],
): Promise<Deletion> {
  const listed = keys.filter((key) => !unfitForXml.test(key));
  const single = keys.filter((key) => unfitForXml.test(key));
  const errors: DeleteError[] = [];
  if (listed.length) {
    const Objects = listed.map((Key) => ({ Key }));
    const reply = await client.send(
      new DeleteObjectsCommand({ Bucket: bucketName, Delete: { Objects, Quiet: true } }),
    );
    for (const { Key = '', Code, Message } of reply.Errors ?? []) {
      errors.push({ key: Key, code: Code, message: Message });
    }
  }
  for (const key of single) {
    try {
      await client.send(new DeleteObjectCommand({ Bucket: bucketName, Key: key }));
    } catch (error) {
      const { code, error: message } = failureOf(error, 'Unknown error deleting objects.');
      errors.push({ key, code, message });
    }
  }
  return { deleted: keys.length - errors.length, errors };
}

/** What XML has no way to write. */
// biome-ignore lint/suspicious/noControlCharactersInRegex: keys may hold them.
const unfitForXml = /[\0-\x08\v\f\x0e-\x1f\ufffe\uffff]/;
