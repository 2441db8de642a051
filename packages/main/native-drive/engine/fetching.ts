import { createWriteStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import type { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { GetObjectCommand } from '@aws-sdk/client-s3';
import { isSameETag } from '../../s3/eTags.ts';
import { isObjectArchived } from '../../s3/restoreHeader.ts';
import type { DriveItem } from '../items/item.ts';
import { DriveError } from './driveError.ts';
import type { OpenDrive } from './openDrive.ts';
import { head, itemFromHead, parseFile } from './reading.ts';
import type { SharedFetcher } from './sharedFetcher.ts';
import { requireSpace, stage } from './stagingFolder.ts';

/** In bytes. */
const longestRange = 256 * 1024 * 1024;

/** Brings a file to the staging folder, as it is now. */
export async function fetchFile(
  drive: OpenDrive,
  fetcher: SharedFetcher,
  { id, expectedEtag }: { id: string; expectedEtag?: string | null | undefined },
): Promise<{ path: string; item: DriveItem }> {
  drive.checkIdentity();
  const relativeKey = parseFile(id);
  const found = await head(drive, drive.client(), relativeKey);
  if (!found) throw new DriveError('NOT_FOUND', 'The file no longer exists on S3.');
  if (isObjectArchived(found)) {
    throw new DriveError(
      'ARCHIVED',
      'This file is archived in Glacier. Restore it in Corvane (Inspector → Restore) before opening it.',
    );
  }
  const { ContentLength: size = 0, ETag: eTag } = found;
  const { bucketName: bucket, key } = drive.placeOf(relativeKey);
  const item = itemFromHead(id, found);
  const file = await stage(drive.services, drive.config.id, async (finalPath, free) => {
    requireSpace(size, free);
    drive.counters.getRequests++;
    await fetcher.use((open) => open.fetch({ bucket, key, size, eTag, finalPath, mode: 0o600 }));
    drive.counters.bytesDownloaded += size;
    return { item };
  });
  // The operating system has asked for an older content.
  if (expectedEtag && eTag && !isSameETag(expectedEtag, eTag)) drive.noteUpdate(item);
  return file;
}

export interface FileRange {
  id: string;
  offset: number;
  length: number;
  expectedEtag?: string | null | undefined;
}

/** Brings a part of a file to the staging folder, of the content that is expected. */
export async function fetchRange(
  drive: OpenDrive,
  { id, offset, length, expectedEtag }: FileRange,
): Promise<{ path: string; bytes: number; totalSize: number; etag: string | null }> {
  drive.checkIdentity();
  const relativeKey = parseFile(id);
  const isRange = Number.isSafeInteger(offset) && offset >= 0 && Number.isInteger(length);
  if (!isRange || length < 1 || length > longestRange)
    throw new DriveError('BAD_REQUEST', 'Invalid byte range.');
  const client = drive.client();
  const { bucketName: Bucket, key: Key } = drive.placeOf(relativeKey);
  return await stage(drive.services, drive.config.id, async (path, free) => {
    if (free !== undefined && free < length)
      throw new DriveError('NO_SPACE', 'Not enough free disk space to download this file.');
    const Range = `bytes=${offset}-${offset + length - 1}`;
    const command = new GetObjectCommand({ Bucket, Key, Range, IfMatch: expectedEtag ?? undefined });
    const { Body, ContentRange, ETag } = await client.send(command, { abortSignal: drive.signal });
    if (!Body) throw new DriveError('INTERNAL', 'S3 returned no content.');
    await pipeline(Body as Readable, createWriteStream(path, { flags: 'wx', mode: 0o600 }));
    const { size: bytes } = await stat(path);
    const totalSize = Number(/\/(\d+)$/.exec(ContentRange ?? '')?.[1] ?? offset + bytes);
    const expected = Math.min(length, Math.max(0, totalSize - offset));
    if (bytes !== expected)
      throw new DriveError('INTERNAL', `Download was incomplete (${bytes} of ${expected} bytes).`);
    // What does not fit is refused at once, and not after most of it has come.
    if (offset === 0) requireSpace(totalSize, free);
    drive.counters.bytesDownloaded += bytes;
    return { bytes, totalSize, etag: ETag ?? null };
  });
}
