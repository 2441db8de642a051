/*
 * Computes SHA-256 digests of files and their objects and stores them in the shared items, where
 * the later comparison finds them. A failure to read either side ends the verification instead of
 * leaving a digest out. `hashObject` also serves the comparison without verification, which
 * catches its errors itself.
 */
import { createHash } from 'node:crypto';
import { join } from 'node:path';
import type { Readable } from 'node:stream';
import { GetObjectCommand, type S3Client } from '@aws-sdk/client-s3';
import type { SyncItem } from '@corvane/bridge/two-panes/localSync.ts';
import { inLanes } from '../../../async/inLanes.ts';
import { codedError } from '../../../errors/codedError.ts';
import { requireInput } from '../../../requests/inputs.ts';
import { hashLocalFile } from './hashLocalFile.ts';
import type { SharedItem, SharedPlace } from './sharedItems.ts';

/** Reads what is on both sides whole, unless that would download more bytes than the user has approved. */
export async function verifyContents(
  shared: readonly SharedItem[],
  { root, bucket, client }: SharedPlace,
  mostBytes: number,
): Promise<void> {
  // Only objects count, since files are not downloaded. The sum is checked before anything is
  // read, and one equal to the budget passes.
  const bytes = shared.reduce((sum, { object }) => sum + object.size, 0);
  requireInput(
    bytes <= mostBytes,
    'Checksum verification exceeds the approved byte budget; narrow the folder or approve a larger plan',
  );
  await inLanes(8, shared, async ({ file, object }) => {
    [file.checksumSha256, object.checksumSha256] = await Promise.all([
      hashLocalFile(join(root, file.realName)),
      hashObject(client(), bucket, object),
    ]);
  });
}

/** The SHA-256 of an object's content in Base64. Nothing of it is kept. */
export async function hashObject(
  client: S3Client,
  bucket: string,
  { realName, relativePath, size, eTag }: SyncItem,
): Promise<string> {
  const address = { Bucket: bucket, Key: realName, IfMatch: eTag };
  const { Body } = await client.send(new GetObjectCommand(address));
  const hash = createHash('sha256');
  let received = 0;
  for await (const chunk of Body as Readable) {
    received += chunk.length;
    // Stops a download that outgrows its listed size. With a size of 10 and chunks of 8 and 8, it
    // ends at 16 and fails below, as would an object that is too short.
    if (received > size) break;
    hash.update(chunk);
  }
  if (received !== size) throw codedError('ObjectChanged', `Object changed while hashing: ${relativePath}`);
  return hash.digest('base64');
}
