import { HeadObjectCommand, PutObjectCommand, type S3Client } from '@aws-sdk/client-s3';
import { putInParts } from './putInParts.ts';

interface Saved {
  Bucket: string;
  Key: string;
  Body: string;
}

/** Saves an object as mount programs do: all that was noted about its former content stays. */
export async function saveThroughMount(client: S3Client, saved: Saved, isInParts = false): Promise<void> {
  const { Bucket, Key } = saved;
  const found = await client.send(new HeadObjectCommand({ Bucket, Key }));
  const { Metadata, ContentType, ServerSideEncryption } = found;
  const object = { ...saved, Metadata, ContentType, ServerSideEncryption };
  if (isInParts) await putInParts(client, object);
  else await client.send(new PutObjectCommand(object));
}
