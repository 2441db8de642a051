/*
 * Reads the first 64 KiB of the local file and of the object in a recorded conflict, and turns
 * each into text or marks it as binary. The local side comes first, so a failure there ends the
 * preview before S3 is asked. Both readers answer a `Sample`, in which a side that does not exist
 * is simply empty.
 */
import { open } from 'node:fs/promises';
import type { Readable } from 'node:stream';
import { GetObjectCommand, type S3Client } from '@aws-sdk/client-s3';
import type { ConflictPreview, SyncConflict } from '@corvane/bridge/folder-sync/conflicts.ts';
import type { FolderSyncProfile } from '@corvane/bridge/folder-sync/profile.ts';
import { holdClient } from '../../connections/index.ts';
import { hasCode, isPreconditionFailedError } from '../../errors/awsErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import { LocalPathPresence } from '../scan/localPathPresence.ts';
import { LocalPlaces } from '../steps/localPlaces.ts';
import type { PullScope } from '../steps/pullScope.ts';
import { keyOf } from '../steps/step.ts';
import type { ActionParts } from './folderAction.ts';
import { wording } from './refusals.ts';

/** How much of each side is read, in bytes. */
const limit = 64 * 1024;

/** The beginning of one side. */
interface Sample {
  bytes: Buffer;
  isCut: boolean;
}

/**
 * Stands for a missing side, which is therefore shown as empty text and neither as binary nor as
 * cut.
 */
const nothing: Sample = { bytes: Buffer.alloc(0), isCut: false };

/** Reads how both sides of a conflict begin. Changes nothing, and fails when one cannot be read. */
export async function previewConflict(
  { services, store }: Pick<ActionParts, 'services' | 'store'>,
  profile: FolderSyncProfile,
  relPath: string,
): Promise<ConflictPreview> {
  const conflict = store.conflicts.getConflict(profile.id, relPath);
  if (!conflict) throw new Error('Conflict not found');
  const presence = new LocalPathPresence(profile.localPath, () => store.hashCaches.getDrives(profile.id));
  const local = await readLocal(new LocalPlaces(profile, presence), relPath);
  const remote =
    conflict.kind === 'remote-deleted'
      ? nothing
      : await readRemote(
          holdClient(services)(),
          { profile, oddKeys: store.hashCaches.getOddKeys(profile.id) },
          conflict,
        );
  const [localText, remoteText] = [textOf(local), textOf(remote)];
  // The text of a binary side is left out instead of being empty, which keeps it apart from an
  // empty file.
  return {
    ok: true,
    relPath,
    localBinary: localText === undefined,
    remoteBinary: remoteText === undefined,
    truncated: local.isCut || remote.isCut,
    ...(localText !== undefined && { localText }),
    ...(remoteText !== undefined && { remoteText }),
  };
}

async function readLocal(places: LocalPlaces, relPath: string): Promise<Sample> {
  const explain = (error: unknown) => {
    throw new Error(`Could not read local file: ${messageOf(error)}`, { cause: error });
  };
  const place = await places.find(relPath).catch(explain);
  if (place.kind === 'refused') throw new Error(`${wording.unsafe}: ${place.reason}`);
  // A free place, a folder or another obstacle all count as no local file; only a refused place is
  // an error.
  return place.kind === 'file' ? await readStart(place.path).catch(explain) : nothing;
}

async function readStart(path: string): Promise<Sample> {
  await using file = await open(path);
  const { size } = await file.stat();
  // The file can shrink after `stat`. If 100 bytes were expected and 40 are read, the other 60 are
  // zeros, and keeping them would make `textOf` take the file for binary.
  const { buffer, bytesRead } = await file.read(Buffer.alloc(Math.min(limit, size)), 0, null, 0);
  return { bytes: buffer.subarray(0, bytesRead), isCut: size > limit };
}

/** Reads the very revision that the user was told of. */
async function readRemote(
  client: S3Client,
  place: Pick<PullScope, 'profile' | 'oddKeys'>,
  { relPath, remoteEtag }: SyncConflict,
): Promise<Sample> {
  try {
    // The end of a range is inclusive, so the limit of 65,536 asks for bytes 0 to 65535. Where no
    // ETag was recorded, the request carries no condition.
    const { Body, ContentLength } = await client.send(
      new GetObjectCommand({
        Bucket: place.profile.bucketName,
        Key: keyOf(place, relPath),
        Range: `bytes=0-${limit - 1}`,
        ...(remoteEtag && { IfMatch: remoteEtag }),
      }),
    );
    if (!Body) throw new Error('S3 returned no body');
    const bytes = await readStreamPrefix(Body as Readable, limit);
    // The length is that of the answered range and not of the whole object: one of 65,537 bytes
    // answers 65,536 and counts as cut, one of 10 bytes does not.
    return { bytes, isCut: (ContentLength ?? bytes.length) >= limit };
  } catch (error) {
    // An empty object has no first byte.
    if (hasCode(error, 'InvalidRange')) return nothing;
    const reason = isPreconditionFailedError(error)
      ? 'it has changed after this conflict was detected. Sync again, then compare.'
      : messageOf(error);
    throw new Error(`Could not read S3 version: ${reason}`, { cause: error });
  }
}

/** Leaves the rest of the stream. */
async function readStreamPrefix(stream: Readable, length: number): Promise<Buffer> {
  const chunks: Buffer[] = [];
  let missing = length;
  for await (const chunk of stream) {
    // Trims the chunk that passes the limit: of two chunks of 40,000 bytes, the second gives only
    // 25,536.
    const bytes = Buffer.from(chunk).subarray(0, missing);
    chunks.push(bytes);
    missing -= bytes.length;
    // Leaving the loop also destroys the stream, so the rest is not read.
    if (missing === 0) break;
  }
  return Buffer.concat(chunks);
}

/** Nothing for what is no text. */
function textOf({ bytes }: Sample): string | undefined {
  // A NUL byte is the only sign of binary content. A character that the limit has split does not
  // fail; it decodes to a replacement character.
  return bytes.includes(0) ? undefined : bytes.toString('utf8');
}
