import { addAbortSignal, type Readable } from 'node:stream';
import { GetObjectCommand, type S3Client } from '@aws-sdk/client-s3';
import { withTransientRetry } from '../../async/transientRetry.ts';
import { readStart } from '../../s3/readStart.ts';
import { isScannableObject } from '../detectors/isScannableObject.ts';

interface Sample {
  bucket: string;
  key: string;
  /** How many bytes are wanted of its start. */
  length: number;
  signal: AbortSignal;
}

/** The start of an object; nothing when its type says that it is no text. A connection that breaks off is made anew. */
export async function readSample(
  client: S3Client,
  { bucket, key, length, signal }: Sample,
): Promise<Uint8Array | undefined> {
  const read = async () => {
    const { Body, ContentType } = await client.send(
      new GetObjectCommand({ Bucket: bucket, Key: key, Range: `bytes=0-${length - 1}` }),
    );
    if (!Body) throw new Error(`Object content unavailable for ${key}`);
    const body = addAbortSignal(signal, Body as Readable);
    if (isScannableObject(key, ContentType)) return await readStart(body, length);
    body.on('error', () => {}).destroy();
    return undefined;
  };
  return await withTransientRetry(read, { signal, onOffline() {} });
}
