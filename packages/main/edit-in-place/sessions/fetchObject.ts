import { writeFile } from 'node:fs/promises';
import { dirname } from 'node:path';
import { needsMarkOfTheWeb } from '@corvane/bridge/edit-in-place/fileTypes.ts';
import { defaultFreeBytes } from '../../disk/freeBytes.ts';
import { isDiskFull } from '../../errors/diskErrors.ts';
import { messageOf } from '../../errors/messageOf.ts';
import type { ObjectHead } from '../../s3/findObject.ts';
import { tooLittleSpace } from '../../transfers/index.ts';
import type { EditedObject } from './editedObject.ts';
import { unpackCopy } from './packedCopy.ts';

/**
 * Brings an object, as it was looked at, into a new file that only the user may read. One that is stored compressed is unpacked:
 * answers whether it was.
 */
export async function fetchObject(
  { services, signal, record: { bucket, key } }: EditedObject,
  { ContentLength: size = 0, ETag: eTag, ContentEncoding }: ObjectHead,
  path: string,
  onBytes: (length: number) => void = () => {},
): Promise<boolean> {
  const free = await defaultFreeBytes(dirname(path));
  if (free !== undefined && free < size) throw tooLittleSpace(size, free);
  const fetcher = services.transfers.openFetcher(signal);
  try {
    await fetcher.fetch({ bucket, key, size, eTag, finalPath: path, mode: 0o600 }, { onBytes });
  } catch (error) {
    if (!isDiskFull(error)) throw error;
    throw new Error(`The disk with ${dirname(path)} is full. Free some space there, then try again.`);
  } finally {
    await fetcher.close();
  }
  const isUnpacked = await unpackCopy(path, ContentEncoding);
  await writeMarkOfTheWeb(path);
  return isUnpacked;
}

/** Office programs and PDF readers then open the file in a protected mode. Some drives have no place for the mark. */
export async function writeMarkOfTheWeb(path: string, platform: string = process.platform): Promise<boolean> {
  if (platform !== 'win32' || !needsMarkOfTheWeb(path)) return false;
  try {
    await writeFile(`${path}:Zone.Identifier`, '[ZoneTransfer]\r\nZoneId=3\r\n');
    return true;
  } catch (error) {
    console.warn(`[editInPlace] ${path} could not be marked as a file from the internet:`, messageOf(error));
    return false;
  }
}
