import { Readable } from 'node:stream';
import { constants, createGunzip } from 'node:zlib';
import { GetObjectCommand, type S3Client } from '@aws-sdk/client-s3';
import { listPage } from '../../s3/listing/listPage.ts';
import { readStart } from '../../s3/readStart.ts';
import { holdsData } from '../catalog/compression.ts';

/** The start of one of a folder's files. */
export interface SampledFile {
  key: string;
  size: number;
  isGzip: boolean;
  /** Unpacked. */
  start: Buffer;
  /** It is all that there is. */
  isWhole: boolean;
}

/** How many files are looked at, and how much of each. */
const sampledFiles = 3;
const sampledBytes = 256 * 1024;

/** Looks into some of the files in a folder, from its first to its last as far as one page of its listing goes. */
export async function sampleFolder(
  client: () => S3Client,
  Bucket: string,
  Prefix: string,
): Promise<SampledFile[]> {
  const { Contents = [] } = await listPage(client(), { Bucket, Prefix: Prefix || undefined });
  const files = Contents.filter(({ Key, Size }) => Size && holdsData(Key!));
  const places = new Set([0, Math.floor(files.length / 2), files.length - 1].slice(0, sampledFiles));
  const samples: SampledFile[] = [];
  for (const place of places) {
    const { Key = '', Size = 0 } = files[place] ?? {};
    if (Key) samples.push(await sampleFile(client, Bucket, Key, Size));
  }
  return samples;
}

async function sampleFile(
  client: () => S3Client,
  Bucket: string,
  Key: string,
  size: number,
): Promise<SampledFile> {
  const command = new GetObjectCommand({ Bucket, Key, Range: `bytes=0-${sampledBytes - 1}` });
  const { Body } = await client().send(command);
  const stored = await readStart(Body as Readable, sampledBytes);
  const isGzip = stored[0] === 0x1f && stored[1] === 0x8b;
  const unpack = () =>
    // What was cut off is no fault of the file.
    Readable.from([stored]).pipe(createGunzip({ finishFlush: constants.Z_SYNC_FLUSH }));
  const start = isGzip ? await readStart(unpack(), sampledBytes) : stored;
  return { key: Key, size, isGzip, start, isWhole: size <= sampledBytes && start.length < sampledBytes };
}
