/*
 * Checks a bucket name and a folder key, then writes an empty object whose key ends in "/", on the
 * condition that the key is free. If it is taken, a look at the object decides: an empty one
 * counts as the folder being there already, one with content is refused.
 */
import { PutObjectCommand, type S3Client } from '@aws-sdk/client-s3';
import type { CodedFailure } from '@corvane/bridge/failure.ts';
import type { SessionClients } from '../../connections/index.ts';
import { isFailedCondition } from '../../errors/awsErrors.ts';
import { failureOf, refuse } from '../../requests/answer.ts';
import { isFilled } from '../../requests/inputs.ts';
import { findObject } from '../../s3/findObject.ts';
import { writeIfFree } from '../../s3/writeIfFree.ts';

const longestKey = 1024;

/** Makes a folder visible by an empty object of its name, its marker. Never replaces an object. */
export async function createFolder(
  clients: SessionClients,
  { bucketName, folderKey }: { bucketName: string; folderKey: string },
): Promise<{ success: true } | CodedFailure> {
  if (!isFilled(bucketName)) return refuse('Bucket name is required.', 'InvalidParameter_BucketName');
  const fault = faultOfFolderKey(folderKey);
  if (fault) return refuse(fault, 'InvalidParameter_FolderKey');
  // The bucket name is trimmed below but the key is not, since spaces belong to a key: " a"
  // becomes " a/".
  const marker = folderKey.endsWith('/') ? folderKey : `${folderKey}/`;
  try {
    // The `await` matters: without it a rejection would leave the function past the `catch`.
    return await writeMarker(clients.getClient(), bucketName.trim(), marker);
  } catch (error) {
    return failureOf(error, 'Unknown error creating folder.');
  }
}

/** What is wrong with the key of a new folder. */
export function faultOfFolderKey(key: unknown): string | undefined {
  // The first check that fails gives the message, so "/a//b" is told about its leading slash.
  if (!isFilled(key)) return 'Folder key is required.';
  if (key.startsWith('/')) return "Folder key must not start with '/'.";
  if (key.includes('//')) return "Folder key must not contain consecutive slashes '//'.";
  if (Buffer.byteLength(key) > longestKey) return 'Folder key must not exceed 1024 bytes (UTF-8).';
  // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what it looks for.
  if (/[\0-\x1f\x7f]/.test(key)) return 'Folder key must not contain control characters.';
  return undefined;
}

async function writeMarker(client: S3Client, bucketName: string, marker: string) {
  try {
    await writeIfFree(client, bucketName, marker, (condition) =>
      client.send(
        new PutObjectCommand({ Bucket: bucketName, Key: marker, Body: '', ContentLength: 0, ...condition }),
      ),
    );
    return { success: true as const };
  } catch (error) {
    // Other errors go on to `createFolder`, which turns them into a failure.
    if (!isFailedCondition(error)) throw error;
    // Who may write may not always look.
    const found = await findObject(client, bucketName, marker).catch(() => undefined);
    // An object that could not be looked at is not taken for a marker and falls through to the
    // refusal.
    if (found?.ContentLength === 0) return { success: true as const };
    return refuse(
      `There is already an object named "${marker}". Choose another name for the folder.`,
      'DestinationExists',
    );
  }
}
